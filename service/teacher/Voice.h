#pragma once

#include "classroom/media/audio/SoundStandIn.h"

#include <QElapsedTimer>
#include <QTimer>

#include <deque>
#include <span>

namespace service::teacher {

/// The teacher's mouth and ear, in the place of the engine's microphone and speaker. Both keep real time, on the main
/// thread.
class Voice
{
public:
    Voice();

    /// In place of what is left of the words before.
    void say(std::span<const std::int16_t> words) { unsaid.assign(words.begin(), words.end()); }
    [[nodiscard]] bool isSpeaking() const { return !unsaid.empty(); }
    /// Of what is being said, from 0 to 1.
    [[nodiscard]] double loudness() const { return level; }

    /// For each second in which somebody was to be heard: the pitch, in hertz.
    std::function<void(int hertz)> heard;

private:
    void speak();
    void listen();

    SoundStandIn sound;
    std::deque<std::int16_t> unsaid;
    std::vector<std::int16_t> second;
    double level = 0;
    qint64 pieces = 0;
    QElapsedTimer clock;
    QTimer timer;
};

}
