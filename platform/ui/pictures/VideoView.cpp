#include "platform/ui/pictures/VideoView.h"

#include <QPainter>

#include <mutex>

struct VideoView::Newest {
    std::mutex mutex;
    VideoView *view = nullptr;
    QImage frame;
    bool announced = false; // so that a busy window finds one event waiting, not one for each frame

    void put(QImage next)
    {
        const std::scoped_lock lock(mutex);
        frame.swap(next);
        if (view && !std::exchange(announced, true))
            QMetaObject::invokeMethod(
                view, [this] { arrive(); }, Qt::QueuedConnection);
    }

    void arrive()
    {
        view->update();
        const std::scoped_lock lock(mutex);
        announced = false;
    }
};

VideoView::VideoView(QWidget *parent) : QWidget(parent), newest(std::make_shared<Newest>())
{
    newest->view = this;
    setAttribute(Qt::WA_OpaquePaintEvent);
}

VideoView::~VideoView()
{
    const std::scoped_lock lock(newest->mutex);
    newest->view = nullptr;
}

void VideoView::showFrame(const QImage &frame) { newest->put(frame); }

std::function<void(const QImage &)> VideoView::inlet() const
{
    return [newest = newest](const QImage &frame) { newest->put(frame); };
}

QImage VideoView::picture() const
{
    const std::scoped_lock lock(newest->mutex);
    return newest->frame;
}

QRectF VideoView::placeOf(QSize frame) const
{
    constexpr std::array ratios{Qt::IgnoreAspectRatio, Qt::KeepAspectRatio, Qt::KeepAspectRatioByExpanding};
    QRectF place(QPointF(), QSizeF(frame).scaled(size(), ratios[std::size_t(mode)]));
    place.moveCenter(QRectF(rect()).center());
    return place;
}

void VideoView::setMode(Mode mode)
{
    this->mode = mode;
    update();
}

void VideoView::setMirrored(bool mirrored)
{
    this->mirrored = mirrored;
    update();
}

void VideoView::setBackground(const QColor &colour)
{
    background = colour;
    setAttribute(Qt::WA_OpaquePaintEvent, colour.alpha() == 255);
    update();
}

void VideoView::paintEvent(QPaintEvent *)
{
    const QImage frame = picture();
    const QRect place = frame.isNull() ? QRect() : placeOf(frame.size()).toRect();
    QPainter painter(this);
    for (const QRect &margin : frame.hasAlphaChannel() ? QRegion(rect()) : QRegion(rect()) - place)
        painter.fillRect(margin, background);
    if (mirrored)
        painter.setTransform({-1, 0, 0, 1, double(2 * place.x() + place.width()), 0});
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(place, frame);
}
