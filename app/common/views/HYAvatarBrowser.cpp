/*
 * Lays a copy of a picture view over the window on a black ground, and shrinks it back to where it
 * came from on a tap or Escape. One value running between 0 and 1 drives this: paintEvent() takes
 * it as the ground's opacity, and on the way back it also sets the frame of the photo. hideImage()
 * runs the same animation backwards, and its end closes the browser.
 */
#include "app/common/views/HYAvatarBrowser.h"

#include "platform/pictures/PictureEncoding.h"
#include "platform/ui/Theme.h"
#include "platform/ui/Touch.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Window.h"
#include "platform/ui/scrolling/ZoomView.h"

#include <QPainter>

namespace {

constexpr int duration = 300;

// Moves two opposite corners separately, so that place and size change together: halfway, a left
// edge going from 10 to 0 stands at 5.
QRect between(const QRect &from, const QRect &to, double progress)
{
    const auto mix = [progress](QPoint a, QPoint b) { return a + (b - a) * progress; };
    return {mix(from.topLeft(), to.topLeft()), mix(from.bottomRight(), to.bottomRight())};
}

PictureView *copyOf(const PictureView &view)
{
    auto *copy = new PictureView(view.name(), nullptr);
    if (view.name().isEmpty())
        copy->setPicture(QPixmap::fromImage(onWhite(view.picture().toImage())));
    return copy;
}

}

void HYAvatarBrowser::showImage(const PictureView &imageView)
{
    auto *browser = new HYAvatarBrowser(imageView);
    Window::key()->addOverlay(browser, imageView.parent() ? imageView.parent() : Window::key());
    browser->opening.start();
}

HYAvatarBrowser::HYAvatarBrowser(const PictureView &imageView)
    : photo(new ZoomView(copyOf(imageView), this)), source(placeOnPhone(imageView))
{
    place(photo, [this] { return rect(); });
    opening.setStartValue(0.0);
    opening.setEndValue(1.0);
    opening.setDuration(theme::isAnimated() ? duration : 0);
    connect(&opening, &QVariantAnimation::valueChanged, this, qOverload<>(&QWidget::update));
    onTap(this, [this] { hideImage(); });
    onKey(this, Qt::Key_Escape, [this] { hideImage(); });
    for (const auto key : {Qt::Key_Up, Qt::Key_Down, Qt::Key_PageUp, Qt::Key_PageDown})
        onKey(this, key, [=, this] { photo->scrollByKey(key); });
}

void HYAvatarBrowser::hideImage()
{
    // A second tap on the way back would otherwise connect both handlers again.
    if (opening.direction() == QAbstractAnimation::Backward)
        return;
    photo->reset();
    // Connected only now, so the opening fades the ground in without moving the photo.
    connect(&opening, &QVariantAnimation::valueChanged, this,
            [this](const QVariant &progress) { photo->setGeometry(between(source, rect(), progress.toDouble())); });
    connect(&opening, &QVariantAnimation::finished, this, &QWidget::close);
    // If the opening is still running, it turns round where it stands, and start() changes
    // nothing.
    opening.setDirection(QAbstractAnimation::Backward);
    opening.start();
}

void HYAvatarBrowser::paintEvent(QPaintEvent *)
{
    QPainter(this).fillRect(rect(), QColor(0, 0, 0, int(255 * opening.currentValue().toDouble())));
}
