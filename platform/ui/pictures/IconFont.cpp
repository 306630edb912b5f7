#include "platform/ui/pictures/IconFont.h"

#include <QStandardPaths>
#include <QtEndian>

namespace {

constexpr double unit = 240; // ten pixels for each step of the font's 24 x 24 grid

/// The font's "post" table, format 2: for each glyph the number of its name, then the names, each after its length.
/// Numbers below 258 are the platform's standard names, which no icon has.
QHash<QString, quint32> readNames(const QByteArray &table)
{
    constexpr int head = 34;
    constexpr int standardNames = 258;
    if (table.size() < head || qFromBigEndian<quint32>(table.constData()) != 0x00020000)
        return {};
    const int count = qFromBigEndian<quint16>(table.constData() + head - 2);
    QStringList names;
    for (int at = head + 2 * count; at < table.size(); at += 1 + quint8(table[at]))
        names.append(QString::fromLatin1(table.mid(at + 1, quint8(table[at]))));

    QHash<QString, quint32> indexes;
    for (int glyph = 0; glyph < count && head + 2 * glyph + 2 <= table.size(); ++glyph) {
        const int name = qFromBigEndian<quint16>(table.constData() + head + 2 * glyph) - standardNames;
        if (name >= 0 && name < names.size())
            indexes.insert(names[name], quint32(glyph));
    }
    return indexes;
}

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
    if (path.isEmpty()) {
        qWarning("The icon font is missing: install fonts-materialdesignicons-webfont");
        return;
    }
    font = QRawFont(path, unit, QFont::PreferNoHinting);
    indexes = readNames(font.fontTable("post"));
}

QPainterPath IconFont::glyph(const QString &name) const
{
    const auto index = indexes.find(name);
    if (index == indexes.end())
        return {};
    const QPainterPath outline = font.pathForGlyph(*index);
    return QTransform::fromScale(1 / unit, 1 / unit).map(outline.translated(0, font.ascent()));
}
