#include "platform/stream/LivePlayer.h"

#include "platform/device/Speaker.h"
#include "platform/stream/Closing.h"

LivePlayer::LivePlayer(const QString &address, const stream::Playback::Options &options, stream::Playback::Show show)
    : LivePlayer(stream::allowedAddress(address), options, std::move(show))
{
}

LivePlayer::LivePlayer(const QUrl &address, const stream::Playback::Options &options, stream::Playback::Show show)
    : playback(std::make_unique<stream::Playback>(address, options, std::move(show)))
{
    speaker.open([this](device::Failed failed) {
        auto opened = std::make_shared<device::Speaker>(
            device::SoundOptions{.rate = stream::playRate, .channels = stream::playChannels},
            [this](std::span<std::int16_t> piece) { playback->fill(piece, speakerDelay); }, std::move(failed));
        speakerDelay = opened->delayMs();
        return opened;
    });
    connect(&watch, &QTimer::timeout, this, &LivePlayer::look);
    watch.start(100);
}

LivePlayer::~LivePlayer()
{
    speaker.close();
    closeInBackground(std::move(playback));
}

void LivePlayer::seek(qint64 position)
{
    playback->seek(position);
    look();
}

void LivePlayer::look()
{
    const auto before = std::exchange(status, playback->status());
    if (status.position != before.position || status.duration != before.duration)
        emit progressed();
    if (status.state != before.state)
        emit stateChanged();
}
