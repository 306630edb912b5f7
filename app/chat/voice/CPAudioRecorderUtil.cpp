/*
 * Collects the microphone's pieces into one run of samples and keeps the latest peak for the
 * meter.
 */
#include "app/chat/voice/CPAudioRecorderUtil.h"

#include "app/chat/voice/CPVoiceConverter.h"

CPAudioRecorderUtil::CPAudioRecorderUtil()
{
    // Queued, so that a failure while the microphone opens is told after the owner could connect
    // to failed().
    const auto lost = [this](const QString &reason) {
        QMetaObject::invokeMethod(
            this, [this, reason] { emit failed(reason); }, Qt::QueuedConnection);
    };
    microphone.emplace(device::SoundOptions{.rate = CPVoiceConverter::rate, .pieceMs = 20},
                       std::bind_front(&CPAudioRecorderUtil::hear, this), lost);
}

std::vector<std::int16_t> CPAudioRecorderUtil::stop()
{
    microphone.reset();
    return std::move(samples);
}

void CPAudioRecorderUtil::hear(std::span<const std::int16_t> piece)
{
    samples.insert(samples.end(), piece.begin(), piece.end());
    const auto [lowest, highest] = std::ranges::minmax(piece);
    // Negated as an int, -32768 becomes 32768, which meter() shows as 1.
    peak = std::max<int>(-lowest, highest);
}
