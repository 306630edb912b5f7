#include "app/chat/calls/CallDevices.h"

#include "media/sound.h"
#include "platform/device/KeptDevice.h"
#include "platform/device/Microphone.h"
#include "platform/device/Speaker.h"

#include <numbers>

namespace {

const device::SoundOptions options{.rate = CallSound::rate, .pieceMs = CallSound::pieceMs};
constexpr float receiverGain = 0.5;

// Two notes of a bell, every two and a half seconds.
std::int16_t ringingAt(double seconds)
{
    const auto note = [](double hertz, double age) {
        return age < 0 ? 0 : std::sin(2 * std::numbers::pi * hertz * age) * std::exp(-5 * age);
    };
    const double time = std::fmod(seconds, 2.5);
    return std::int16_t(6000 * (note(988, time) + note(784, time - 0.35)));
}

CallSound::Device kept(device::Kind kind, const CallSound::Failed &failed, device::KeptDevice::Opener open)
{
    auto device = std::make_shared<device::KeptDevice>(kind, failed);
    device->open(std::move(open));
    return device;
}

}

CallSound::Device CallDevices::openMicrophone(Heard heard, Failed failed)
{
    return kept(device::Kind::microphone, failed, [heard](device::Failed lost) {
        return std::make_shared<device::Microphone>(options, heard, std::move(lost));
    });
}

CallSound::Device CallDevices::openSpeaker(Fill fill, Failed failed)
{
    const auto play = [this, fill](std::span<std::int16_t> piece) {
        fill(piece);
        if (!isLoudspeaker)
            media::amplify(piece, receiverGain);
    };
    return kept(device::Kind::speaker, failed, [play](device::Failed lost) {
        return std::make_shared<device::Speaker>(options, play, std::move(lost));
    });
}

int CallDevices::delayMs() const { return 2 * device::soundBufferMs; }

CallSound::Device CallDevices::ring()
{
    const auto play = [played = qint64(0)](std::span<std::int16_t> piece) mutable {
        std::ranges::generate(piece, [&] { return ringingAt(double(played++) / rate); });
    };
    return std::make_shared<device::Speaker>(options, play, [](const QString &) {});
}
