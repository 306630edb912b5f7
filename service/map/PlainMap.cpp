/*
 * Draws and names a town that is stored nowhere: the use of a block is computed from its
 * coordinates alone. Tiles and reverse lookups both ask useOf(), so the name of a place fits what
 * the map shows there. Both lay the same grid over the Mercator square, with blocksAround blocks
 * along each side.
 */
#include "service/map/PlainMap.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QRegularExpression>
#include <QtMath>

namespace service {
namespace {

constexpr int tileSide = 256, nearest = 19;
constexpr int blocksAround = 1 << 17; // the earth; a block is some 250 metres long
constexpr double mostBlocks = 32;     // along a tile; from farther away the town is drawn coarser

// The order matters: the values index the colours in drawBlock() and the names in reverse().
enum class Use { Houses, Park, Lake, School };

Use useOf(QPoint block)
{
    quint32 mixed = quint32(block.x()) * 2654435761u ^ quint32(block.y()) * 2246822519u;
    mixed = (mixed ^ mixed >> 15) * 3266489917u >> 16;
    // Remainders 1, 2 and 3 give park, lake and school; 0 and 4 to 15 give houses, thirteen cases
    // in sixteen.
    return mixed % 16 <= quint32(Use::School) ? Use(mixed % 16) : Use::Houses;
}

void drawBlock(QPainter &painter, QPoint block)
{
    constexpr QRgb grounds[] = {0xf1eee8, 0xcfe8c3, 0xb9dcf2, 0xf8ecc9};
    const Use use = useOf(block);
    painter.setBrush(QColor(grounds[int(use)]));
    painter.drawRoundedRect(QRectF(0.05, 0.05, 0.9, 0.9), 0.06, 0.06);
    painter.setBrush(QColor(0xe2ddd3));
    // Two columns of three, in units of a block: house 3 stands at 0.54 across and 0.42 down.
    for (int house = 0; use == Use::Houses && house < 6; ++house)
        painter.drawRect(QRectF(0.16 + 0.38 * (house % 2), 0.17 + 0.25 * (house / 2), 0.3, 0.15));
    painter.setBrush(QColor(0xfbdc9a));
    // A wide road along every fourth block edge, reaching over both sides of it. The neighbour
    // before it is drawn earlier and so cannot cover it.
    if (block.x() % 4 == 0)
        painter.drawRect(QRectF(-0.06, -0.06, 0.12, 1.12));
    if (block.y() % 4 == 0)
        painter.drawRect(QRectF(-0.06, -0.06, 1.12, 0.12));
}

QImage drawTile(int zoom, QPoint tile)
{
    // At zoom 14 a tile is 131072 / 16384 = 8 blocks wide, or 32 pixels a block. Below zoom 12 the
    // limit of 32 blocks holds.
    const double along = std::min(double(blocksAround) / (1 << zoom), mostBlocks);
    const QPointF corner = QPointF(tile) * along;
    QImage picture(tileSide, tileSide, QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    // The block just past the far edge is included, since its road reaches back into this tile;
    // without it roads would break at the seams.
    for (int y = qFloor(corner.y()); y <= corner.y() + along; ++y) {
        for (int x = qFloor(corner.x()); x <= corner.x() + along; ++x) {
            // Moves first, then scales: at zoom 14 tile 3 begins at block 24, so block 25 lands at
            // pixel 32.
            painter.setTransform(
                QTransform::fromScale(tileSide / along, tileSide / along).translate(x - corner.x(), y - corner.y()));
            drawBlock(painter, {x, y});
        }
    }
    return picture;
}

Response tile(const Request &request)
{
    static const QRegularExpression form(R"(^/map/tiles/(\d{1,2})/(\d{1,6})/(\d{1,6})\.png$)");
    const auto match = form.match(request.path);
    const int zoom = match.captured(1).toInt(), x = match.captured(2).toInt(), y = match.captured(3).toInt();
    // The zoom is checked before the shift, which would be undefined for 99. At zoom 2, x and y go
    // from 0 to 3.
    if (!match.hasMatch() || zoom > nearest || std::max(x, y) >= 1 << zoom)
        return NotFound;
    QBuffer file;
    drawTile(zoom, {x, y}).save(&file, "PNG");
    return {200, file.data(), "image/png"};
}

Response reverse(const Request &request)
{
    static const QStringList streets{"文苑", "学院", "梧桐", "青云", "朝阳", "知春",
                                     "书香", "桃李", "明德", "望湖", "杏坛"};
    bool hasLatitude = false, hasLongitude = false;
    const double latitude = request["lat"].toDouble(&hasLatitude), longitude = request["lon"].toDouble(&hasLongitude);
    if (!hasLatitude || !hasLongitude || !(std::abs(latitude) <= 85 && std::abs(longitude) <= 180))
        return json({{"error", "Unable to geocode"}});
    // Latitude 0 and longitude 0 give the middle, block 65536 both ways.
    const QPointF at = blocksAround
        * QPointF(0.5 + longitude / 360, 0.5 - std::asinh(std::tan(qDegreesToRadians(latitude))) / (2 * M_PI));
    const QPoint block(qFloor(at.x()), qFloor(at.y()));
    const QString street = streets[block.y() % streets.size()];
    // Six numbers to a block, beginning again after 300: at x = 65536 the number is 393216 % 300 +
    // 1 = 217.
    const QString names[] = {QString("%1路 %2 号").arg(street).arg(qFloor(at.x() * 6) % 300 + 1), street + "公园",
                             street + "湖", street + "中学"};
    return json({{"name", names[int(useOf(block))]}});
}

}

void serveMap(HttpServer &server)
{
    server.handlers["/map/tiles/"] = tile;
    server.handlers["/map/reverse"] = reverse;
}

}
