#pragma once

#include <QWidget>

/// One measure of a view's frame, read or changed while the others stay. QWidget has the rest: x(), size(), move().
/// A view that place() keeps in its frame goes back there with the next change of size.
namespace frames {

/// The edges just outside the view, where a neighbour begins; those of QRect lie one point further in.
inline int bottom(const QWidget &view) { return view.y() + view.height(); }
inline int right(const QWidget &view) { return view.x() + view.width(); }
inline int centerX(const QWidget &view) { return view.x() + view.width() / 2; }
inline int centerY(const QWidget &view) { return view.y() + view.height() / 2; }

inline void setX(QWidget &view, int x) { view.move(x, view.y()); }
inline void setY(QWidget &view, int y) { view.move(view.x(), y); }
inline void setWidth(QWidget &view, int width) { view.resize(width, view.height()); }
inline void setHeight(QWidget &view, int height) { view.resize(view.width(), height); }
inline void setBottom(QWidget &view, int bottom) { setY(view, bottom - view.height()); }
inline void setRight(QWidget &view, int right) { setX(view, right - view.width()); }
inline void setCenterX(QWidget &view, int x) { setX(view, x - view.width() / 2); }
inline void setCenterY(QWidget &view, int y) { setY(view, y - view.height() / 2); }

/// Into the middle of its parent.
inline void alignHorizontal(QWidget &view) { setCenterX(view, view.parentWidget()->width() / 2); }
inline void alignVertical(QWidget &view) { setCenterY(view, view.parentWidget()->height() / 2); }

/// They are deleted later: one of them may be the button that asked for it.
inline void removeAllSubviews(QWidget &view)
{
    for (QWidget *subview : view.findChildren<QWidget *>(Qt::FindDirectChildrenOnly)) {
        subview->setParent(nullptr);
        subview->deleteLater();
    }
}

}
