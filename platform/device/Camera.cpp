/*
 * Asks the device thread for a camera, and fits each picture to the wanted size before the
 * caller's callback sees it.
 */
#include "platform/device/Camera.h"

#include <QPainter>

namespace device {
namespace {

QImage cropped(const QImage &picture, QSize size)
{
    if (size.isEmpty() || size == picture.size())
        return picture.convertToFormat(QImage::Format_RGB32);
    // The largest centred part with the wanted shape: for 480x480 from 1280x720 it is 720x720,
    // starting at x = 280.
    QRectF middle(QPointF(), QSizeF(size).scaled(picture.size(), Qt::KeepAspectRatio));
    middle.moveCenter(QRectF(picture.rect()).center());
    QImage result(size, QImage::Format_RGB32);
    QPainter painter(&result);
    // The new image is uninitialised, so its pixels must be replaced, not blended with.
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(result.rect(), picture, middle);
    return result;
}

}

Camera::Camera(const CameraOptions &options, Seen seen, Failed failed) : OpenDevice(Kind::camera, std::move(failed))
{
    const Seen sized = [size = options.size, seen = guarded(std::move(seen))](const QImage &picture) {
        seen(cropped(picture, size));
    };
    open([=](Hardware &hardware, Hardware::Lost lost) { return hardware.film(options, sized, std::move(lost)); });
}

void Camera::setTorch(bool on, std::function<void(bool)> answered)
{
    // Without a running camera the work is skipped and `answered` is not called.
    post([on, answered = guarded(std::move(answered))](Hardware::Running &camera) { answered(camera.setTorch(on)); });
}

}
