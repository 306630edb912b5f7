#pragma once

#include "platform/ui/Theme.h"

#include <QPixmap>

class PictureView;

/// Pictures by name. The tables are resources/pictures/*.json, one for each area of the application; an entry is
///     "name": {"icon": "home", "colour": "f5a000"}                      a glyph of the Material Design Icons font
///     "name": {"icon": "home", "colour": "ffffff", "ground": "f5a000"}  the same on a disc
///     "name": {"ground": ["ffb52e", "f5a000"], "shape": "full"}         a plain ground, or one that runs over
///     "name": {"file": "name.svg"}                                      a drawing of our own beside the tables
namespace pictures {

/// The picture fitted into a size, sharp on every screen. A name that no table has gives an empty picture.
QPixmap named(const QString &name, QSize size);
bool exists(const QString &name);

/// Shows a picture from the web: the placeholder first, then the picture, kept in memory and on disk.
/// An address that is no web address, or fails, leaves the placeholder.
void load(PictureView &view, const QString &address, const QString &placeholder = {});

}
