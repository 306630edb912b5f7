#pragma once

#include <QFile>
#include <QPainterPath>
#include <QRawFont>

/// The glyphs of the Material Design Icons font by their names, such as "chevron-left".
class IconFont
{
public:
    static const IconFont &instance();

    /// The glyph's outline in a square of side 1; empty when the font has no such glyph.
    QPainterPath glyph(const QString &name) const;

private:
    IconFont();
    std::optional<quint32> indexOf(std::string_view name) const;

    QFile file;
    QRawFont font;
    QByteArray names;
};
