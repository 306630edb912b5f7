#include "platform/multimedia/MachineCamera.h"

#include <QMediaDevices>
#include <QVideoFrame>

#include <libyuv/convert_argb.h>

namespace {

QCameraDevice choose(bool back)
{
    const QList<QCameraDevice> all = QMediaDevices::videoInputs();
    const auto side = back ? QCameraDevice::BackFace : QCameraDevice::FrontFace;
    const auto found = std::ranges::find(all, side, &QCameraDevice::position);
    return found != all.end() ? *found : all.value(back && all.size() > 1 ? 1 : 0);
}

// Fast enough, then large enough, then the smallest; the largest where none is large enough or no size is asked for.
QCameraFormat bestFormat(const QList<QCameraFormat> &formats, const device::CameraOptions &options)
{
    const auto best = std::ranges::max_element(formats, {}, [&](const QCameraFormat &format) {
        const QSize size = format.resolution();
        const bool covers = !options.size.isEmpty() && size.expandedTo(options.size) == size;
        const int area = size.width() * size.height();
        return std::tuple(format.maxFrameRate() + 1 >= float(options.fps), covers, covers ? -area : area);
    });
    return best == formats.end() ? QCameraFormat() : *best;
}

// Qt's own conversion starts the graphics card, so it is left for the formats that cameras rarely have.
QImage toImage(QVideoFrame frame)
{
    if (!frame.map(QVideoFrame::ReadOnly))
        return {};
    QImage image(frame.size(), QImage::Format_RGB32);
    const auto convert = [&](auto function, auto... planes) {
        const auto from = std::tuple_cat(std::tuple(frame.bits(planes), frame.bytesPerLine(planes))...);
        const std::tuple to(image.bits(), int(image.bytesPerLine()), image.width(), image.height());
        return std::apply(function, std::tuple_cat(from, to)) == 0 ? image : QImage();
    };
    switch (frame.pixelFormat()) {
    case QVideoFrameFormat::Format_YUYV: return convert(libyuv::YUY2ToARGB, 0);
    case QVideoFrameFormat::Format_UYVY: return convert(libyuv::UYVYToARGB, 0);
    case QVideoFrameFormat::Format_NV12: return convert(libyuv::NV12ToARGB, 0, 1);
    case QVideoFrameFormat::Format_YUV420P: return convert(libyuv::I420ToARGB, 0, 1, 2);
    case QVideoFrameFormat::Format_Jpeg: return QImage::fromData(frame.bits(0), frame.mappedBytes(0), "JPEG");
    default: frame.unmap(); return frame.toImage();
    }
}

}

MachineCamera::MachineCamera(const device::CameraOptions &options, device::Seen seen,
                             const device::Hardware::Lost &lost)
    : options(options), seen(std::move(seen)), camera(choose(options.back))
{
    camera.setCameraFormat(bestFormat(camera.cameraDevice().videoFormats(), options));
    session.setCamera(&camera);
    session.setVideoSink(&sink);
    connect(&sink, &QVideoSink::videoFrameChanged, this, &MachineCamera::passNewestFrame);
    connect(&camera, &QCamera::errorOccurred, this, lost, Qt::QueuedConnection);
    connect(&silence, &QTimer::timeout, this, lost);
}

bool MachineCamera::start()
{
    clock.start();
    silence.start(5000);
    camera.start();
    return camera.error() == QCamera::NoError;
}

bool MachineCamera::setTorch(bool on)
{
    if (!camera.isTorchModeSupported(QCamera::TorchOn))
        return false;
    camera.setTorchMode(on ? QCamera::TorchOn : QCamera::TorchOff);
    return true;
}

void MachineCamera::passNewestFrame()
{
    silence.start();
    const qint64 interval = 1000 / std::max(options.fps, 1), now = clock.elapsed();
    if (now + interval / 4 < nextDue)
        return;
    nextDue = std::max(nextDue + interval, now + interval / 2);
    if (const QImage picture = toImage(sink.videoFrame()); !picture.isNull())
        seen(picture);
}
