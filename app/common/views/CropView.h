#pragma once

#include <QPixmap>
#include <QWidget>

/// A photo under a frame whose lines and corners a finger moves.
class CropView : public QWidget
{
    Q_OBJECT

public:
    explicit CropView(const QImage &photo);

    /// What the frame holds, in parts of the photo's width and height.
    QRectF visibleRect() const { return frame; }

protected:
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QRectF lines() const;
    Qt::Edges linesAt(QPointF at) const;
    void moveLines(QPointF offset);

    QImage photo;
    QPixmap shown; // the photo in the view's size
    QRectF frame;
    QRectF frameBefore; // the drag under way
    Qt::Edges held;
};
