#include "platform/stream/LivePublisher.h"

#include "platform/device/Microphone.h"
#include "platform/device/Presence.h"
#include "platform/stream/Closing.h"

LivePublisher::LivePublisher(const stream::Quality &quality, device::Seen preview)
    : quality(quality), preview(std::move(preview))
{
    connect(&Presence::instance(), &Presence::seenChanged, this, &LivePublisher::followPresence);
}

LivePublisher::~LivePublisher()
{
    camera.reset();
    microphone.close();
    closeInBackground(std::move(broadcast));
}

void LivePublisher::startPreview(bool landscape)
{
    if (landscape != (quality.size.width() > quality.size.height()))
        quality.size.transpose();
    else if (camera)
        return;
    openCamera();
}

void LivePublisher::switchCamera()
{
    usesBackCamera = !usesBackCamera;
    openCamera();
}

// What others see goes on behind the lock.
bool LivePublisher::mayRest() const { return !broadcast && !Presence::instance().isSeen(); }

void LivePublisher::followPresence()
{
    if ((camera || isResting) && isResting != mayRest())
        openCamera();
}

void LivePublisher::openCamera()
{
    isResting = mayRest();
    if (isResting)
        return camera.reset();
    const auto seen = [this](const QImage &picture) {
        preview(picture);
        const std::scoped_lock lock(mutex);
        if (broadcast)
            broadcast->addPicture(picture);
    };
    const auto failed = [this](const QString &reason) {
        later([=, this] {
            camera.reset();
            stopPublishing();
            emit cameraFailed(reason);
        });
    };
    camera.emplace(device::CameraOptions{quality.size, quality.fps, usesBackCamera}, seen, failed);
}

void LivePublisher::setTorch(bool on)
{
    if (camera)
        camera->setTorch(on, [=, this](bool done) {
            if (done)
                later([=, this] { emit torchChanged(on); });
        });
}

void LivePublisher::start(const QUrl &address)
{
    if (broadcast)
        return;
    if (!camera)
        openCamera();
    const std::scoped_lock lock(mutex);
    broadcast = std::make_unique<stream::Broadcast>(address, quality,
                                                    [this](Event event) { later([=, this] { handle(event); }); });
}

void LivePublisher::stopPublishing()
{
    if (broadcast)
        broadcast->finish();
}

void LivePublisher::handle(Event event)
{
    if (event == Event::started) {
        microphone.open([this](device::Failed failed) {
            return std::make_shared<device::Microphone>(
                device::SoundOptions{.rate = quality.soundRate},
                [this](std::span<const std::int16_t> piece) { broadcast->addSound(piece); }, std::move(failed));
        });
    } else if (event != Event::aborted) {
        microphone.close();
        const std::scoped_lock lock(mutex);
        closeInBackground(std::move(broadcast));
    }
    followPresence();
    emit reported(event);
}

void LivePublisher::later(std::function<void()> work)
{
    QMetaObject::invokeMethod(this, std::move(work), Qt::QueuedConnection);
}
