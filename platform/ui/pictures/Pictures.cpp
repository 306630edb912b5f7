#include "platform/ui/pictures/Pictures.h"

#include "platform/base/Folders.h"
#include "platform/ui/pictures/IconFont.h"
#include "platform/ui/pictures/PictureLoader.h"
#include "platform/ui/pictures/PictureView.h"

#include <QDir>
#include <QGuiApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLinearGradient>
#include <QPainter>
#include <QPixmapCache>
#include <QSvgRenderer>

namespace pictures {
namespace {

QHash<QString, QJsonObject> readTables()
{
    QHash<QString, QJsonObject> pictures;
    for (const QFileInfo &table : QDir(":/pictures").entryInfoList()) {
        if (table.suffix() != "json")
            continue;
        const QJsonObject entries = QJsonDocument::fromJson(folders::readFile(table.filePath())).object();
        for (auto entry = entries.begin(); entry != entries.end(); ++entry)
            pictures.insert(entry.key(), entry.value().toObject());
    }
    return pictures;
}

const QHash<QString, QJsonObject> &table()
{
    static const QHash<QString, QJsonObject> pictures = readTables();
    return pictures;
}

QBrush groundOf(const QJsonValue &ground, const QRectF &area)
{
    if (!ground.isArray())
        return colorWithHexString(ground.toString());
    QLinearGradient gradient(area.topLeft(), area.bottomLeft());
    gradient.setColorAt(0, colorWithHexString(ground[0].toString()));
    gradient.setColorAt(1, colorWithHexString(ground[1].toString()));
    return gradient;
}

// The tip stands beside the first line of text, however high the bubble is.
void drawBubble(QPainter &painter, const QRectF &area, bool tipRight)
{
    constexpr double tip = 5, tipMiddle = 20, side = 12; // of the square that a corner is a quarter of
    const QRectF body = area.adjusted(tip, 0.5, -0.5, -0.5);
    const auto corner = [side = side](double x, double y) { return QRectF(x, y, side, side); };
    QPainterPath outline(body.topLeft() + QPointF(side / 2, 0));
    outline.arcTo(corner(body.right() - side, body.top()), 90, -90);
    outline.arcTo(corner(body.right() - side, body.bottom() - side), 0, -90);
    outline.arcTo(corner(body.left(), body.bottom() - side), 270, -90);
    for (const QPointF point :
         {QPointF(body.left(), tipMiddle + 5), {area.left(), tipMiddle}, {body.left(), tipMiddle - 5}})
        outline.lineTo(point);
    outline.arcTo(corner(body.left(), body.top()), 180, -90);
    outline.closeSubpath();
    painter.drawPath(tipRight ? QTransform(-1, 0, 0, 1, area.left() + area.right(), 0).map(outline) : outline);
}

void drawGround(QPainter &painter, const QJsonObject &picture, const QRectF &area)
{
    const QString shape = picture["shape"].toString("disc");
    const double side = std::min(area.width(), area.height());
    painter.setBrush(groundOf(picture["ground"], area));
    if (picture.contains("edge"))
        painter.setPen(colorWithHexString(picture["edge"].toString()));
    if (shape == "full")
        painter.drawRect(area);
    else if (shape == "round")
        painter.drawRoundedRect(area, side / 6, side / 6);
    else if (shape == "left" || shape == "right")
        drawBubble(painter, area, shape == "right");
    else
        painter.drawEllipse(area.center(), side / 2, side / 2);
}

// The outline, as large as the place allows, in its middle.
void drawFitted(QPainter &painter, const QPainterPath &outline, const QRectF &bounds, const QRectF &place)
{
    const double scale = std::min(place.width() / bounds.width(), place.height() / bounds.height());
    painter.save();
    painter.translate(place.center());
    painter.scale(scale, scale);
    painter.translate(-bounds.center());
    painter.drawPath(outline);
    painter.restore();
}

void drawLetter(QPainter &painter, const QString &letter, const QRectF &place)
{
    QPainterPath outline;
    outline.addText(0, 0, theme::font(100, true), letter);
    drawFitted(painter, outline, outline.boundingRect(), place);
}

void drawCaption(QPainter &painter, const QString &caption, const QRectF &area)
{
    painter.setFont(theme::font(int(area.width() / 18)));
    painter.setPen(painter.brush().color());
    painter.drawText(area.adjusted(0, area.height() * 0.62, 0, 0), Qt::AlignHCenter | Qt::TextWordWrap, caption);
}

void draw(QPainter &painter, const QJsonObject &picture, const QRectF &area)
{
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setOpacity(picture["opacity"].toDouble(1));
    painter.setPen(Qt::NoPen);
    const bool onGround = picture.contains("ground");
    if (onGround)
        drawGround(painter, picture, area);

    const double margin = (1 - picture["share"].toDouble(onGround ? 0.6 : 1)) / 2;
    const QRectF place =
        area.adjusted(area.width() * margin, area.height() * margin, -area.width() * margin, -area.height() * margin);
    painter.setBrush(colorWithHexString(picture["colour"].toString("666666")));
    if (picture.contains("icon"))
        drawFitted(painter, IconFont::instance().glyph(picture["icon"].toString()), {0, 0, 1, 1}, place);
    if (picture.contains("letter"))
        drawLetter(painter, picture["letter"].toString(), place);
    if (picture.contains("file")) {
        QSvgRenderer drawing(":/pictures/" + picture["file"].toString());
        drawing.setAspectRatioMode(Qt::KeepAspectRatio);
        drawing.render(&painter, area);
    }
    if (picture.contains("caption"))
        drawCaption(painter, picture["caption"].toString(), area);
}

// Some names come with the ending of a file that is not there.
QString plain(const QString &name) { return name.endsWith(".png") ? name.chopped(4) : name; }

}

bool exists(const QString &name) { return table().contains(plain(name)); }

QString words(const QString &name) { return table().value(plain(name))["says"].toString(); }

QPixmap named(const QString &name, QSize size)
{
    if (name.isEmpty() || size.isEmpty())
        return {};
    const double density = qGuiApp->devicePixelRatio();
    const QString key = QString("%1@%2x%3x%4").arg(name).arg(size.width()).arg(size.height()).arg(density);
    QPixmap pixmap;
    if (QPixmapCache::find(key, &pixmap))
        return pixmap;

    const auto picture = table().find(plain(name));
    if (picture == table().end()) {
        qWarning("No picture is named %s", qPrintable(name));
        return {};
    }
    pixmap = QPixmap(size * density);
    pixmap.setDevicePixelRatio(density);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    draw(painter, *picture, QRectF(QPointF(), size));
    painter.end();
    QPixmapCache::insert(key, pixmap);
    return pixmap;
}

void paint(QPainter &painter, const QString &name, const QRectF &area)
{
    painter.save();
    draw(painter, table().value(plain(name)), area);
    painter.restore();
}

QBrush ground(const QString &name, const QRectF &area)
{
    const QJsonObject picture = table().value(plain(name));
    const bool isAll = picture.size() == 2 && picture["shape"] == "full" && picture.contains("ground");
    return isAll ? groundOf(picture["ground"], area) : QBrush();
}

void load(PictureView &view, const QString &address, const QString &placeholder)
{
    const QUrl url(address);
    // A list that is loaded anew asks for what its rows show already.
    if (!url.isEmpty() && view.address() == url && !view.picture().isNull())
        return;
    view.setPicture(placeholder);
    view.setAddress(url);
    // The view may have been given another picture by the time that this one arrives.
    PictureLoader::instance().fetch(url, &view, [&view, url](const QPixmap &picture) {
        if (picture.isNull() || view.address() != url)
            return;
        view.setPicture(picture);
        view.setAddress(url);
    });
}

}
