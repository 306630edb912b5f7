#include "app/common/utils/SoundPlayer.h"

namespace {

constexpr int rate = 48000;
constexpr qint64 silentEnd = rate / 5; // lets the sound leave the speaker's buffer

qint64 framesOf(const device::Loop &sound) { return std::ssize(sound.samples) * rate / sound.rate; }

}

void SoundPlayer::play()
{
    const auto failed = [this](const QString &reason) {
        QMetaObject::invokeMethod(
            this,
            [this, reason] {
                pause();
                emit ended(reason);
            },
            Qt::QueuedConnection);
    };
    if (!speaker)
        speaker = std::make_unique<device::Speaker>(device::SoundOptions{.rate = rate},
                                                    std::bind_front(&SoundPlayer::fill, this), failed);
}

void SoundPlayer::playFromStart()
{
    frame = 0;
    play();
}

void SoundPlayer::fill(std::span<std::int16_t> piece)
{
    const qint64 first = frame.fetch_add(std::ssize(piece));
    for (qint64 index = 0; index < std::min<qint64>(std::ssize(piece), framesOf(sound) - first); ++index)
        piece[index] = sound.at(first + index, rate);
    if (first >= framesOf(sound) + silentEnd)
        QMetaObject::invokeMethod(this, &SoundPlayer::end, Qt::QueuedConnection);
}

void SoundPlayer::end()
{
    if (frame < framesOf(sound) + silentEnd) // started anew meanwhile
        return;
    pause();
    frame = 0;
    emit ended({});
}
