#pragma once

#include <QColor>
#include <QPixmap>

class QLabel;

/// Pictures by name. A name maps to a glyph of the icon font with a colour, or to an SVG in resources/pictures/;
/// the tables are resources/pictures/*.json, one for each area of the application.
namespace pictures {

QPixmap named(const QString &name, QSize size);

/// Shows a picture from the web: the placeholder first, then the picture, kept in memory and on disk.
/// An address that is no web address, or fails, leaves the placeholder.
void load(QLabel &view, const QString &address, const QString &placeholder = {});

}

/// A colour from six hexadecimal digits, with or without "#" or "0x"; transparent when the text is anything else.
QColor colorWithHexString(const QString &text, double alpha = 1);
