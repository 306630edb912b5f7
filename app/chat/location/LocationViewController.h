#pragma once

#include "app/chat/location/Coordinate.h"
#include "platform/ui/screens/ViewController.h"

class Geocoder;
class Label;
class MapView;

/// A map with a pin: to choose a place and send it, or to look at one that came.
class LocationViewController : public ViewController
{
    Q_OBJECT

public:
    /// For sending: the map follows the machine's position until the student moves it under the pin. A place can be
    /// sent once it has a name. The screen pops itself after sendLocationLatitude().
    LocationViewController();
    /// For showing.
    explicit LocationViewController(Coordinate location, const QString &address = {});

    void viewDidLoad() override;

signals:
    void sendLocationLatitude(double latitude, double longitude, const QString &address);

private:
    void startLocation();
    void stopLocation();
    void setAddress(const QString &address, const QString &otherwise = {});
    void sendLocation();

    std::optional<Coordinate> shown;
    QString addressString;
    MapView *map = nullptr;
    Label *caption = nullptr;
    Geocoder *geocoder = nullptr;
    QPointer<QObject> locator;
};
