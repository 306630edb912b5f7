#include "platform/ui/Pictures.h"

#include "platform/ui/IconFont.h"
#include "platform/ui/PictureLoader.h"
#include "platform/ui/PictureView.h"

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
    for (const QFileInfo &table : QDir(":/pictures").entryInfoList({"*.json"})) {
        QFile file(table.filePath());
        if (!file.open(QIODevice::ReadOnly))
            continue;
        const QJsonObject entries = QJsonDocument::fromJson(file.readAll()).object();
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

QRectF squareIn(const QRectF &area, double share)
{
    const double side = std::min(area.width(), area.height()) * share;
    return {area.center() - QPointF(side, side) / 2, QSizeF(side, side)};
}

void drawFile(QPainter &painter, const QString &name, const QRectF &area)
{
    QSvgRenderer drawing(":/pictures/" + name);
    drawing.setAspectRatioMode(Qt::KeepAspectRatio);
    drawing.render(&painter, area);
}

void draw(QPainter &painter, const QJsonObject &picture, const QRectF &area)
{
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    const bool onGround = picture.contains("ground");
    if (onGround) {
        painter.setBrush(groundOf(picture["ground"], area));
        if (picture["shape"] == "full")
            painter.drawRect(area);
        else
            painter.drawEllipse(squareIn(area, 1));
    }
    if (picture.contains("file"))
        drawFile(painter, picture["file"].toString(), area);
    if (picture.contains("icon")) {
        const QRectF square = squareIn(area, picture["share"].toDouble(onGround ? 0.6 : 1));
        painter.translate(square.topLeft());
        painter.scale(square.width(), square.height());
        painter.setBrush(colorWithHexString(picture["colour"].toString("666666")));
        painter.drawPath(IconFont::instance().glyph(picture["icon"].toString()));
    }
}

}

bool exists(const QString &name) { return table().contains(name); }

QPixmap named(const QString &name, QSize size)
{
    if (name.isEmpty() || size.isEmpty())
        return {};
    const double density = qGuiApp->devicePixelRatio();
    const QString key = QString("%1@%2x%3x%4").arg(name).arg(size.width()).arg(size.height()).arg(density);
    QPixmap pixmap;
    if (QPixmapCache::find(key, &pixmap))
        return pixmap;

    const auto picture = table().find(name);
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

void load(PictureView &view, const QString &address, const QString &placeholder)
{
    const QUrl url(address);
    view.setPicture(placeholder);
    view.setAwaited(url);
    // The view may have been given another picture by the time that this one arrives.
    PictureLoader::instance().fetch(url, &view, [&view, url](const QPixmap &picture) {
        if (!picture.isNull() && view.awaited() == url)
            view.setPicture(picture);
    });
}

}
