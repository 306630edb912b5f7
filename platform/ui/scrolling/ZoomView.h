#pragma once

#include <QPointF>
#include <QWidget>

#include <functional>

/// A view whose content can be looked at more closely: by two fingers, the wheel or a double tap. A finger moves what
/// is larger than the view. The content is given its larger size, so that it can draw itself sharply.
///
/// A content that says how high it wants to be, and would be a strip in the view, is as wide as the view instead, as a
/// screenshot of many pages is to be read: a finger, the wheel and the keys scroll it.
class ZoomView : public QWidget
{
    Q_OBJECT

public:
    explicit ZoomView(QWidget *content, QWidget *parent = nullptr);

    QWidget *content() const { return inner; }

    double zoom() const { return scale; }
    void setLargest(double zoom) { largest = zoom; }
    void setZoomEnabled(bool enabled);

    /// Zooms to a point of the view, which stays where it is.
    void zoomTo(double zoom, QPointF at);
    void reset() { zoomTo(1, {}); }

    /// Whether the content would be a strip in a view of that size.
    bool isLongIn(QSize view) const { return inner->heightForWidth(view.width()) > 2 * view.height(); }

    /// Moves something long as an arrow or a page key says; false when the key is for something else.
    bool scrollByKey(int key);

    /// The part of the view that the enlarged content always covers. Unset: all of it.
    std::function<QRect()> covered;

protected:
    bool event(QEvent *event) override;
    bool eventFilter(QObject *object, QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;

private:
    QSizeF whole() const;
    void moveTo(QPointF corner);

    QWidget *inner;
    double scale = 1;
    double largest = 4;
    bool enabled = true;
    QPointF corner; // of the content, in the view
    QPointF grabbed;
};
