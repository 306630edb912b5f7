#pragma once

#include "platform/device/Loop.h"
#include "platform/device/Speaker.h"

#include <atomic>

/// Plays a sound that lies in memory, once. It holds the speaker only while it plays; without one it stays silent.
class SoundPlayer : public QObject
{
    Q_OBJECT

public:
    explicit SoundPlayer(device::Loop sound) : sound(std::move(sound)) {}

    /// From where it was paused; one that plays goes on.
    void play();
    void playFromStart();
    void pause() { speaker.reset(); }
    bool isPlaying() const { return speaker != nullptr; }

signals:
    /// It has been heard to its end, or the speaker has failed.
    void ended(const QString &failure);

private:
    void fill(std::span<std::int16_t> piece);
    void end();

    const device::Loop sound;
    std::atomic<qint64> frame = 0;
    std::unique_ptr<device::Speaker> speaker; // ends first: it reads the others
};
