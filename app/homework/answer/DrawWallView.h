#pragma once

#include <QEventPoint>
#include <QHash>
#include <QImage>
#include <QPen>
#include <QPolygonF>
#include <QWidget>

#include <vector>

/// A sheet to draw on with a finger, over a picture that is perhaps there already. Whatever lies below shows through.
class DrawWallView : public QWidget
{
    Q_OBJECT

public:
    explicit DrawWallView(QWidget *parent = nullptr);

    /// A drawing that was saved before: its black ground becomes clear again.
    void setPicture(const QImage &drawing);

    /// Whether a picture of unknown origin was made here: most of it is the black ground.
    static bool isDrawing(const QImage &picture);

    /// Of the strokes from now on, by their numbers: 0 to 3 is thin to thick; white, blue, red, black and green.
    void setlineWidth(int width) { this->width = width; }
    void setLineColor(int colour) { this->colour = colour; }

    void revocation();
    void refrom();

    /// Takes everything away, for good.
    void clear();

    bool hasNewStrokes() const { return !strokes.empty() || !current.isEmpty(); }

    /// The drawing on black, with what lies beyond the edge of a window that was made smaller.
    QImage picture() const;

protected:
    bool event(QEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override { mouseMoveEvent(event); }
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *) override { endStroke(); }
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    struct Stroke {
        QPolygonF points;
        QPen pen;
    };

    void follow(const QList<QEventPoint> &fingers);
    bool takesOver(const QEventPoint &point) const;
    void drawTo(QPointF point);
    void endStroke();
    void layBackground();
    QPen pen() const;
    void paint(QPainter &painter) const;

    QImage background;
    QRectF frame; // of the background
    QSize sheet;  // the largest size that the view has had since the first stroke
    std::vector<Stroke> strokes;
    std::vector<Stroke> undone;
    QPolygonF current;
    qsizetype settled = 0;       // how much of it was there when the latest other finger came down
    int finger = 0;              // that draws it, by its number
    QHash<int, QPolygonF> lines; // of that one, and of those that have come since
    int width = 0;
    int colour = 0;
};
