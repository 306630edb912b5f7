#include "platform/ui/pictures/IconFont.h"

#include <QStandardPaths>
#include <QtEndian>

namespace {

constexpr double unit = 240; // ten pixels for each step of the font's 24 x 24 grid

}

const IconFont &IconFont::instance()
{
    static const IconFont font;
    return font;
}

IconFont::IconFont()
{
    const QString path =
        QStandardPaths::locate(QStandardPaths::GenericDataLocation,
                               "fonts/truetype/materialdesignicons-webfont/materialdesignicons-webfont.ttf");
    file.setFileName(path);
    if (!file.open(QFile::ReadOnly)) {
        qWarning("The icon font is missing: install fonts-materialdesignicons-webfont");
        return;
    }
    // Mapped, only what the icons need is read, not the whole megabyte.
    const auto *bytes = reinterpret_cast<const char *>(file.map(0, file.size()));
    font = QRawFont(QByteArray::fromRawData(bytes, bytes ? file.size() : 0), unit, QFont::PreferNoHinting);
    names = font.fontTable("post");
}

// The font's "post" table, format 2, has for each glyph the number of its name, then the names, each after its length.
// Numbers below 258 are the platform's standard names, which no icon has.
std::optional<quint32> IconFont::indexOf(std::string_view name) const
{
    constexpr int head = 34;
    constexpr int standardNames = 258;
    if (names.size() < head || qFromBigEndian<quint32>(names.constData()) != 0x00020000)
        return {};
    const int count = qFromBigEndian<quint16>(names.constData() + head - 2);
    const std::string_view table(names.constData(), names.size());
    int number = standardNames;
    qsizetype at = head + 2 * count;
    while (at < names.size() && table.substr(at + 1, quint8(names[at])) != name) {
        at += 1 + quint8(names[at]);
        ++number;
    }
    for (int glyph = 0; at < names.size() && glyph < count; ++glyph)
        if (qFromBigEndian<quint16>(names.constData() + head + 2 * glyph) == number)
            return quint32(glyph);
    return {};
}

QPainterPath IconFont::glyph(const QString &name) const
{
    const auto index = indexOf(name.toStdString());
    if (!index)
        return {};
    const QPainterPath outline = font.pathForGlyph(*index);
    return QTransform::fromScale(1 / unit, 1 / unit).map(outline.translated(0, font.ascent()));
}
