#pragma once

#include "app/chat/location/Coordinate.h"

#include <QUrl>
#include <QWidget>

#include <optional>

/// A map of the square tiles that the configuration's "mapTiles" names, with one pin. A drag moves it; two fingers,
/// the wheel and two buttons zoom around its middle.
class MapView : public QWidget
{
    Q_OBJECT

public:
    MapView(Coordinate centre, QWidget *parent);

    Coordinate centre() const;
    void setCentre(Coordinate centre);
    void zoomBy(int steps);

    /// Without one the pin stays in the middle, and the map moves under it.
    std::optional<Coordinate> pin;

signals:
    /// The student has begun to move it, and has let go. A tap moves the place beneath it under a pin in the middle.
    void moving();
    void rested();

protected:
    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *) override { fetchTiles(); }
    void wheelEvent(QWheelEvent *event) override;

private:
    void followFinger();
    void addZoomButton(const QString &name, int steps, int fromBottom);
    void moveTo(QPointF point);
    double worldSize() const;
    QPoint corner() const;
    QHash<QPoint, QUrl> tilesInView() const;
    void fetchTiles();

    QPointF middle; // on a world that is 1 wide and 1 high
    int zoom = 15;  // a hundredth of a degree, about, across the window
    int wheeled = 0;
    int zoomAtPinch = 0;
    double spreadAtPinch = 1;
    QPoint touchedAt;
    QPointF middleAtTouch;
    QHash<QUrl, QPixmap> tiles; // those in view; null until they have come
};
