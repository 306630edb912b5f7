#pragma once

#include "platform/device/KeptDevice.h"
#include "platform/stream/Playback.h"

#include <QTimer>

/// Plays a stream or a recording for as long as it lives, and tries again when it breaks. Neither making nor ending it
/// waits for the network.
class LivePlayer : public QObject
{
    Q_OBJECT

public:
    using State = stream::Playback::State;

    /// Pictures are shown from a thread of the player's.
    LivePlayer(const QString &address, const stream::Playback::Options &options, stream::Playback::Show show);
    /// For an address that needs no check, such as that of an MP4 file here.
    LivePlayer(const QUrl &address, const stream::Playback::Options &options, stream::Playback::Show show);
    ~LivePlayer() override;

    State state() const { return status.state; }

    // For a recording, in milliseconds.
    qint64 position() const { return status.position; }
    qint64 duration() const { return status.duration; }
    void seek(qint64 position);
    void setPaused(bool paused) { playback->setPaused(paused); }

signals:
    void stateChanged();
    void progressed();

    /// The picture goes on without sound, until the speaker is back.
    void speakerFailed(const QString &reason);

private:
    void look();

    std::unique_ptr<stream::Playback> playback;
    std::atomic<int> speakerDelay = 0;
    device::KeptDevice speaker{device::Kind::speaker, [this](const QString &reason) { emit speakerFailed(reason); }};
    stream::Playback::Status status;
    QTimer watch;
};
