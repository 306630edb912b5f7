#include "platform/ui/pictures/PictureView.h"

#include "platform/ui/pictures/Pictures.h"

#include <QPainter>
#include <QPainterPath>

PictureView::PictureView(QWidget *parent) : QWidget(parent) {}

PictureView::PictureView(const QString &name, QWidget *parent) : QWidget(parent), pictureName(name) {}

void PictureView::setPicture(const QString &name)
{
    pictureName = name;
    pixmap = {};
    source.clear();
    update();
}

void PictureView::setPicture(const QPixmap &picture)
{
    pictureName.clear();
    source.clear();
    pixmap = picture;
    smaller = {};
    updateGeometry();
    update();
}

void PictureView::setFit(Fit wanted)
{
    fit = wanted;
    update();
}

void PictureView::setRadius(int points)
{
    radius = points;
    update();
}

void PictureView::setBorder(const QColor &colour, int width)
{
    borderColour = colour;
    borderWidth = width;
    update();
}

int PictureView::heightForWidth(int width) const
{
    return pixmap.isNull() ? -1 : int(qint64(width) * pixmap.height() / pixmap.width());
}

// The painter looks at four points for each one that it draws, and would leave out most of a large photo.
QPixmap PictureView::reducedFor(double width)
{
    QSize size = pixmap.size();
    while (size.width() > 1 && size.width() >= 2 * width)
        size /= 2;
    if (size == pixmap.size())
        return pixmap;
    if (smaller.size() != size)
        smaller = pixmap.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    return smaller;
}

void PictureView::paintEvent(QPaintEvent *)
{
    if (const QBrush ground = pictures::ground(pictureName, rect()); ground != Qt::NoBrush && radius == 0)
        return QPainter(this).fillRect(rect(), ground);
    QPixmap shown = pictureName.isEmpty() ? pixmap : pictures::named(pictureName, size());
    if (shown.isNull())
        return;
    QSizeF extent = shown.deviceIndependentSize();
    if (fit == Fit::Stretched)
        extent = size();
    else
        extent.scale(size(), fit == Fit::Inside ? Qt::KeepAspectRatio : Qt::KeepAspectRatioByExpanding);
    if (pictureName.isEmpty())
        shown = reducedFor(extent.width() * devicePixelRatioF());
    const QSizeF whole = shown.deviceIndependentSize();
    QRectF target({}, extent);
    target.moveCenter(QRectF(rect()).center());

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    // Where smoothing changes nothing, it would still take Qt several times as long.
    painter.setRenderHint(QPainter::SmoothPixmapTransform, extent != whole);
    if (radius == 0) {
        painter.setClipRect(rect());
        painter.drawPixmap(target, shown, shown.rect());
        return;
    }
    // A brush keeps the rounded edge smooth where a clip would leave steps.
    QBrush brush(shown);
    brush.setTransform(QTransform::fromTranslate(target.x(), target.y())
                           .scale(target.width() / whole.width(), target.height() / whole.height()));
    const double half = borderWidth / 2.0;
    painter.setBrush(brush);
    painter.setPen(borderWidth > 0 ? QPen(borderColour, borderWidth) : QPen(Qt::NoPen));
    painter.drawRoundedRect((target & QRectF(rect())).adjusted(half, half, -half, -half), radius, radius);
}
