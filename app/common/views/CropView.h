#pragma once

#include <QPixmap>
#include <QWidget>

enum class CropShape { Free, Square };

/// A photo under a frame whose lines and corners a finger moves.
class CropView : public QWidget
{
    Q_OBJECT

public:
    explicit CropView(const QImage &photo, CropShape shape = CropShape::Free);

    /// What the frame holds, in parts of the photo's width and height.
    QRectF visibleRect() const;

    /// Where a square stands on the view that the photo is moved in.
    QRect square() const;

    /// What is long is scrolled.
    int heightForWidth(int width) const override;

protected:
    void moveEvent(QMoveEvent *) override { update(); }
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QRect area() const;
    QRectF lines() const;
    Qt::Edges linesAt(QPointF at) const;
    void moveLines(QPointF offset);
    void moveSquare(QPointF offset);

    QImage photo;
    CropShape shape;
    QPixmap shown;      // the photo in the view's size
    QRectF frame;       // in parts of the area that it lies on
    QRectF frameBefore; // the drag under way
    Qt::Edges held;
};
