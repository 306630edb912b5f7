/*
 * Gives captured pieces to the sink and mixes sound from the sink or from PutData into the
 * playout. The map holds play channels with a cache and capture channels with an empty entry.
 * cacheMutex guards it and is not held while the sink is called, so the loops that call the sink
 * walk a copy of the channel numbers.
 */
#include "classroom/media/voice/VoiceDevice.h"

#include <utility>

int CVoiceDevice::CreateWriteChann(int &channel)
{
    channel = -1;
    const int result = CVoiceEngineBase::CreateWriteChann(channel);
    return Enter(result, channel, CPcmCache());
}

int CVoiceDevice::CreateReaderChann(int &channel)
{
    channel = -1;
    const int result = CreateChannelWithCodec(channel, PAYLOAD_L16_16K, {voiceRate, 1});
    return Enter(result, channel, std::nullopt);
}

int CVoiceDevice::PutData(int channel, media::SampleSpan samples, PcmFormat format)
{
    const std::lock_guard lock(cacheMutex);
    const auto found = caches.find(channel);
    // A missing channel counts as success, a capture channel or an unknown format as failure.
    return voeResult(found == caches.end() || (found->second && found->second->Write(samples, format)));
}

void CVoiceDevice::Send(media::SampleSpan piece, bool)
{
    const auto captures = [](const Cache &cache) { return !cache; };
    for (const int channel : ChannelsWhere(captures))
        if (sink && std::ranges::count(ChannelsWhere(captures), channel)) // the sink may just have deleted it
            sink->OnCapturedData(channel, {piece, {voiceRate, 1}});
}

void CVoiceDevice::AddToPlayout(std::span<std::int16_t> piece)
{
    // PutData copies the samples before the next call to the sink ends their life. It takes
    // cacheMutex itself, so this pass must be over before the lock below.
    for (const int channel : ChannelsWhere([](const Cache &cache) { return cache && cache->NeedsMore(); }))
        if (const auto sound = sink ? sink->OnNeedPlayData(channel) : std::nullopt)
            PutData(channel, sound->samples, sound->format);

    const std::lock_guard lock(cacheMutex);
    float gain = 1; // the first voice leads, the others are half as loud
    // Channels come in the order of their numbers: if 1 is empty and 2 and 5 have sound, 2 is
    // added at 1 and 5 at 0.5.
    for (auto &[channel, cache] : caches)
        if (const auto frame = cache ? cache->Read({voiceRate, 1}) : media::Samples(); !frame.empty())
            media::mixInto(piece, frame, std::exchange(gain, 0.5f));
}

int CVoiceDevice::DeleteChannel(int channel)
{
    // Once erased, the channel is in no new list for the sink. The lock ends before the base's
    // call, as the devices' threads may need it meanwhile.
    std::unique_lock lock(cacheMutex);
    caches.erase(channel);
    lock.unlock();
    return CVoiceEngineBase::DeleteChannel(channel);
}

int CVoiceDevice::Enter(int result, int channel, Cache cache)
{
    const std::lock_guard lock(cacheMutex);
    if (result == 0)
        caches.emplace(channel, std::move(cache));
    return result;
}

std::vector<int> CVoiceDevice::ChannelsWhere(bool (*fits)(const Cache &))
{
    const std::lock_guard lock(cacheMutex);
    std::vector<int> found;
    for (const auto &[channel, cache] : caches)
        if (fits(cache))
            found.push_back(channel);
    return found;
}
