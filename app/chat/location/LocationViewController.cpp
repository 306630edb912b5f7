/*
 * Runs one screen in two ways, depending on whether a location was given. With one it shows a
 * pinned map and the address. Without one it follows the machine's position, asks the geocoder for
 * the name of the map's centre and offers it for sending. A move of the map stops the following,
 * and the name is asked for again once the map rests.
 */
#include "app/chat/location/LocationViewController.h"

#include "app/chat/location/Geocoder.h"
#include "app/chat/location/MapView.h"
#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/device/Locator.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Steps.h"

namespace {

constexpr int captionHeight = 56;

Coordinate homeTown()
{
    const QString centre = configuration::text("mapCentre");
    // "52.5,13.4" gives latitude 52.5 and longitude 13.4. A part that is no number becomes 0.
    return {centre.section(',', 0, 0).toDouble(), centre.section(',', 1).toDouble()};
}

}

LocationViewController::LocationViewController() { setHidesTabBar(true); }

LocationViewController::LocationViewController(Coordinate location, const QString &address) : LocationViewController()
{
    shown = location;
    addressString = address.left(200);
}

void LocationViewController::viewDidLoad()
{
    setTitle(text("location.messageType"));
    // A shown place without an address needs no caption: the map takes the full height and the
    // strip starts at the bottom edge, out of sight.
    const int below = shown && addressString.isEmpty() ? 0 : captionHeight;
    map = new MapView(shown.value_or(homeTown()), this);
    map->pin = shown;
    place(map, [this, below] { return rect().adjusted(0, 0, 0, -below); });

    auto *strip = new Panel({.lineAbove = true}, this);
    place(strip, [this, below] { return QRect(0, height() - below, width(), captionHeight); });
    caption = new Label(addressString, {.lines = 2}, strip);
    place(caption, [strip] { return strip->rect().adjusted(theme::margin, 0, -theme::margin, 0); });
    if (!shown)
        startLocation();
}

void LocationViewController::startLocation()
{
    geocoder = new Geocoder(this);
    connect(geocoder, &Geocoder::named, this,
            [this](const QString &name) { setAddress(name, text("location.unnamed")); });
    connect(map, &MapView::moving, this, [this] {
        stopLocation();
        // A late answer would put the old place's name on the new one and allow it to be sent.
        geocoder->cancel();
        setAddress({}, text("location.ongoning"));
    });
    connect(map, &MapView::rested, this, [this] { geocoder->ask(map->centre()); });

    // setCentre() emits no moving signal, so a found position does not end the following.
    const auto found = [this](double latitude, double longitude) {
        map->setCentre({latitude, longitude});
        setAddress({}, text("location.ongoning"));
        geocoder->ask(map->centre());
    };
    const auto unknown = [this] {
        // A name that was found before the position got lost stays and can still be sent.
        stopLocation();
        if (addressString.isEmpty())
            setAddress({}, text("location.moveMap"));
    };
    setAddress({}, text("location.searching"));
    locator = device::watchPosition(this, found, unknown);
}

void LocationViewController::stopLocation()
{
    if (locator)
        locator->deleteLater();
}

// The second text only fills the caption. Without an address the send item gets no action, so a
// place without a name cannot be sent.
void LocationViewController::setAddress(const QString &address, const QString &otherwise)
{
    addressString = address;
    caption->setStyle({.colour = address.isEmpty() ? theme::faint : theme::title, .lines = 2});
    caption->setText(address.isEmpty() ? otherwise : address);
    BarItem send{.text = text("send"), .isMain = true};
    if (!address.isEmpty())
        send.tapped = [this] { sendLocation(); };
    setRightItem(send);
}

void LocationViewController::sendLocation()
{
    emit sendLocationLatitude(map->centre().latitude, map->centre().longitude, addressString);
    goBack(*this);
}
