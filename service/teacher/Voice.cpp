/*
 * Moves sound in pieces of 10 ms: each turn hands the listener the next words, or silence, and
 * takes a piece from the player. A full second of the latter is gathered, and the number of its
 * swings is reported as the pitch.
 */
#include "service/teacher/Voice.h"

namespace service::teacher {
namespace {

constexpr int pieceMs = 10;
constexpr int audible = 500;

// How often the sound swings from clearly below to clearly above its rest.
int swings(std::span<const std::int16_t> samples)
{
    // Samples near rest leave the state alone, so noise around zero adds nothing. A clear 440 Hz
    // tone gives about 440 for a second.
    int count = 0;
    bool isBelow = false;
    for (const int sample : samples)
        if (std::abs(sample) > audible && std::exchange(isBelow, sample < 0) && sample > 0)
            ++count;
    return count;
}

}

Voice::Voice()
{
    timer.callOnTimeout([this] {
        // Catches up after late ticks: at 35 ms with nothing done yet, three pieces follow at
        // once.
        for (; pieces < clock.elapsed() / pieceMs; ++pieces) {
            speak();
            listen();
        }
    });
    clock.start();
    timer.setTimerType(Qt::PreciseTimer);
    timer.start(pieceMs);
}

void Voice::speak()
{
    std::array<std::int16_t, voicePiece> piece{};
    const auto end = unsaid.begin() + std::ptrdiff_t(std::min(voicePiece, unsaid.size()));
    std::copy(unsaid.begin(), end, piece.begin());
    unsaid.erase(unsaid.begin(), end);
    // The peak sets the loudness: 6000 gives 0.5, and 12000 or more gives 1.
    level = std::min(1.0, std::ranges::max(piece) / 12000.0);
    if (sound.listener)
        sound.listener->OnRecordData(piece, true);
}

void Voice::listen()
{
    if (!sound.player)
        return;
    second.resize(second.size() + voicePiece);
    sound.player->NeedMorePlayData(std::span(second).last(voicePiece));
    if (second.size() < voiceRate)
        return;
    if (const int hertz = swings(std::exchange(second, {})); hertz > 0 && heard)
        heard(hertz);
}

}
