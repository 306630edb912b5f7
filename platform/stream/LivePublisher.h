#pragma once

#include "platform/device/Camera.h"
#include "platform/device/KeptDevice.h"
#include "platform/stream/Broadcast.h"

/// Shows what the camera sees, and sends it with the microphone's sound to an RTMP address. Nothing here waits for the
/// network. While nothing is sent, the camera is off when the window cannot be seen.
class LivePublisher : public QObject
{
    Q_OBJECT

public:
    using Event = stream::Broadcast::Event;

    /// The preview is shown from the camera's thread.
    LivePublisher(const stream::Quality &quality, device::Seen preview);
    ~LivePublisher() override;

    /// Starts the camera, or starts it anew. An upright picture has the quality's sides exchanged.
    void startPreview(bool landscape);
    void switchCamera();
    void setTorch(bool on);

    /// Does nothing while a connection is open or on its way.
    void startPublishing(const QString &address) { start(stream::allowedAddress(address)); }
    /// The same into an MP4 file, which is whole when `closed` is reported without `aborted` before it.
    void startRecording(const QString &path) { start(QUrl::fromLocalFile(path)); }
    void stopPublishing();

signals:
    void reported(LivePublisher::Event event);
    void torchChanged(bool on);

    /// Until the microphone is back, the picture goes out alone; without a camera nothing does.
    void microphoneFailed(const QString &reason);
    void cameraFailed(const QString &reason);

private:
    void start(const QUrl &address);
    void openCamera();
    void followPresence();
    bool mayRest() const;
    void handle(Event event);
    void later(std::function<void()> work);

    stream::Quality quality;
    device::Seen preview;
    bool usesBackCamera = false;
    bool isResting = false; // the camera, until the window is seen again
    std::mutex mutex;       // for the devices' threads to reach the broadcast
    std::unique_ptr<stream::Broadcast> broadcast;
    std::optional<device::Camera> camera;
    device::KeptDevice microphone{device::Kind::microphone,
                                  [this](const QString &reason) { emit microphoneFailed(reason); }};
};
