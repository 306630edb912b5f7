#pragma once

#include "platform/ui/Theme.h"

#include <QPixmap>

class PictureView;

/// Pictures by name. The tables are resources/pictures/*.json, one for each area of the application. An entry has one
/// mark, and perhaps a ground under it and a caption below it:
///     "icon": "home"              a glyph of the Material Design Icons font, by its name there
///     "letter": "物"              a short text
///     "file": "name.svg"          a drawing of our own, beside the tables
///     "colour": "f5a000"          of the icon or letter
///     "ground": "f5a000"          a colour, or two that run over from top to bottom
///     "edge": "e0e0e0"            a thin line around a speech bubble
///     "shape": "disc"             of the ground; "round" is a square with round corners, "full" fills the picture,
///                                 "left" and "right" are speech bubbles with their tip on that side
///     "share": 0.6                how much of the picture's shorter side the mark takes
///     "caption": "开始学习"
///     "opacity": 0.5
///     "says": "返回"              what a button with this picture does, for who has the screen read aloud
namespace pictures {

/// The picture fitted into a size, sharp on every screen. A name that no table has gives an empty picture.
QPixmap named(const QString &name, QSize size);
/// Paints it without keeping it, for views that each have a size of their own, as bubbles do.
void paint(QPainter &painter, const QString &name, const QRectF &area);
/// What to fill the area with for a picture that is a full ground and nothing else; for all others no brush.
QBrush ground(const QString &name, const QRectF &area);
bool exists(const QString &name);
/// What a button says that shows nothing but this picture; nothing for a picture that no such button has.
QString words(const QString &name);

/// Shows a picture from the web: the placeholder first, then the picture, kept in memory and on disk.
/// An address that is no web address, or fails, leaves the placeholder.
void load(PictureView &view, const QString &address, const QString &placeholder = {});

}
