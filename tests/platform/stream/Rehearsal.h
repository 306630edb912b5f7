#pragma once

#include "platform/stream/Timeline.h"

/// A sender, a timeline and a speaker under a clock that runs as fast as it can. The stream has 25 pictures a second,
/// and each piece of its sound says which 20 ms it is.
struct Rehearsal {
    static constexpr int speakerDelay = 40;

    double speakerPace = 1;
    bool isStalled = false, hasSpeaker = true;

    qint64 now = 0, sent = 0, shown = 0, lastShown = -1, silentPieces = 0;
    qint64 worstGap = 0; // between what is seen and what is heard
    stream::Timeline timeline{1000, 2000};

    void run(qint64 milliseconds)
    {
        for (const qint64 end = now + milliseconds; now < end; now += 2) {
            for (; !isStalled && sent <= now; sent += 20) {
                timeline.add({true, sent, 100, {}}, true, now);
                if (sent % 40 == 0)
                    timeline.add({false, sent, 1000, {}}, true, now);
            }
            for (; hasSpeaker && double(asked) <= double(now) * speakerPace; asked += 10)
                play();
            present();
        }
    }

private:
    static constexpr std::size_t samplesPerMs = stream::playRate / 1000 * stream::playChannels;

    void play()
    {
        std::vector<std::int16_t> piece(10 * samplesPerMs);
        timeline.fill(piece, speakerDelay, now);
        silentPieces += piece[0] == 0;
        heard = piece[0] ? std::optional(qint64(piece[0] - 1) * 20 - speakerDelay) : std::nullopt;
    }

    void present()
    {
        timeline.advance(now);
        while (const auto packet = timeline.nextToDecode(now)) {
            const qint64 time = packet->time;
            if (packet->isSound)
                timeline.addSound(time, std::vector(20 * samplesPerMs, std::int16_t(time / 20 + 1)));
            else
                timeline.addPicture(time, [=, this] {
                    lastShown = time;
                    return QImage();
                });
        }
        if (const auto make = timeline.duePicture(now)) {
            make();
            ++shown;
            if (heard)
                worstGap = std::max(worstGap, std::abs(lastShown - *heard));
        }
    }

    qint64 asked = 0;
    std::optional<qint64> heard;
};
