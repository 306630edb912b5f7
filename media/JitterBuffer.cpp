#include "media/JitterBuffer.h"

#include <speex/speex_jitter.h>

#include <algorithm>
#include <utility>

namespace media {

namespace {

constexpr std::size_t longestPayload = 4096;
constexpr std::size_t latestKept = 200; // enough for a late voice: each can mend the one before it
constexpr int quietPeak = 500;
// In steps of 20 ms.
constexpr int longestConcealment = 8;
constexpr int longestPacket = 12;
constexpr int longestWaitForPause = 150;
constexpr int leadWatch = 50;
// A line that stands still for a moment, as Wi-Fi does, only makes words late. What a broken one kept back is dropped.
constexpr int longestSurplus = 150;
// A voice that is so late hurries by a quarter. More would be hard to follow.
constexpr int fullHurry = 40;

}

JitterBuffer::JitterBuffer(std::unique_ptr<VoiceDecoder> codec, std::chrono::milliseconds early)
    : decoder(std::move(codec)), step(decoder->sampleRate() / 50), margin(int(early.count()) * step / 20),
      packets(jitter_buffer_init(step), jitter_buffer_destroy)
{
    spx_int32_t samples = margin;
    jitter_buffer_ctl(packets.get(), JITTER_BUFFER_SET_MARGIN, &samples);
    jitter_buffer_update_delay(packets.get(), nullptr, nullptr); // from now on only when we say so
}

bool JitterBuffer::put(std::uint32_t timestamp, ByteSpan payload)
{
    const int duration = payload.empty() || payload.size() > longestPayload ? 0 : decoder->duration(payload);
    // Further back than a second is no repeat but a sender who has begun anew.
    const bool over = playedUntil && *playedUntil - timestamp - 1 < std::uint32_t(decoder->sampleRate());
    if (duration <= 0 || duration > longestPacket * step)
        return false;
    if (state == State::Playing)
        watchLead(timestamp, duration);
    if (over)
        return false;
    // The line has kept it back, with all that follows: whatever was guessed in its place, it is heard behind that.
    const bool isBack = state == State::Playing && concealed > 0 && timestamp == playedUntil && !isWaiting();
    if (isBack)
        beginAnew();
    if (state == State::Idle) {
        state = State::Filling;
        waited = isBack ? margin : 0; // a silence would tear the word
        concealed = watched = surplus = 0;
    }
    const JitterBufferPacket packet{const_cast<char *>(asText(payload).data()),
                                    spx_uint32_t(payload.size()),
                                    timestamp,
                                    spx_uint32_t(duration),
                                    0,
                                    0};
    jitter_buffer_put(packets.get(), &packet);
    if (latest.size() == latestKept)
        latest.pop_front();
    latest.emplace_back(timestamp, Bytes(payload.begin(), payload.end()));
    return true;
}

bool JitterBuffer::read(std::span<std::int16_t> out)
{
    if (state == State::Filling && std::exchange(waited, waited + int(out.size())) >= margin
        && decoded.size() < out.size()) // what is left of a guess comes first
        state = State::Playing;
    while (state == State::Playing && decoded.size() < out.size())
        fetch();
    const std::size_t count = std::min(decoded.size(), out.size());
    std::fill(std::copy_n(decoded.begin(), count, out.begin()), out.end(), 0);
    decoded.erase(decoded.begin(), decoded.begin() + count);
    if (state == State::Playing) {
        jitter_buffer_remaining_span(packets.get(), decoded.size());
        adjustDelay(out);
    }
    return count > 0;
}

void JitterBuffer::fetch()
{
    char payload[longestPayload];
    JitterBufferPacket packet{payload, sizeof payload, 0, 0, 0, 0};
    spx_int32_t offset = 0;
    if (const int result = jitter_buffer_get(packets.get(), &packet, step, &offset); result != JITTER_BUFFER_OK)
        return conceal(int(std::min<spx_uint32_t>(packet.span, longestPacket * step)),
                       result == JITTER_BUFFER_MISSING ? payloadAt(packet.timestamp + step) : ByteSpan());

    const std::size_t before = decoded.size();
    decoded.resize(before + packet.span);
    decoder->decode(asBytes({payload, packet.len}), std::span(decoded).subspan(before));
    // The start of a packet that lies behind us was concealed, or is left out to shorten the delay.
    const std::int64_t behind = std::clamp<std::int64_t>(-std::int64_t(offset), 0, packet.span);
    decoded.erase(decoded.begin() + before, decoded.begin() + before + behind);
    playedUntil = packet.timestamp + packet.span;
    concealed = 0;
}

ByteSpan JitterBuffer::payloadAt(std::uint32_t timestamp) const
{
    const auto found = std::ranges::find(latest, timestamp, &decltype(latest)::value_type::first);
    return found == latest.end() ? ByteSpan() : found->second;
}

// A sender that stays away has paused, stalled or moved its clock: whatever comes next is a new start.
void JitterBuffer::conceal(int count, ByteSpan following)
{
    for (count = std::max(count, step); count > 0; count -= step, concealed += step) {
        decoded.resize(decoded.size() + step);
        const auto out = std::span(decoded).last(step);
        if (following.empty())
            decoder->conceal(out);
        else
            decoder->recover(std::exchange(following, {}), out);
    }
    if (concealed >= longestConcealment * step * (isWaiting() ? 2 : 1))
        beginAnew();
}

bool JitterBuffer::isWaiting() const
{
    spx_int32_t count = 0;
    jitter_buffer_ctl(packets.get(), JITTER_BUFFER_GET_AVAILABLE_COUNT, &count);
    return count > 0;
}

void JitterBuffer::beginAnew()
{
    jitter_buffer_reset(packets.get());
    state = State::Idle;
}

// A speaker that stalls leaves every later packet early by that much, and the library would take 20 s to believe it.
void JitterBuffer::watchLead(std::uint32_t timestamp, int duration)
{
    const auto playing = std::uint32_t(jitter_buffer_get_pointer_timestamp(packets.get()) - decoded.size());
    const int lead = std::max(std::int32_t(timestamp - playing), 0);
    leastLead = watched == 0 ? lead : std::min(leastLead, lead);
    watched += duration;
    if (watched >= leadWatch * step) {
        surplus = leastLead - margin;
        watched = 0;
    }
}

// A change of the delay is heard, so it waits for a pause in the speech, but the shorter, the later the voice is.
void JitterBuffer::adjustDelay(SampleSpan played)
{
    if (surplus > longestSurplus * step)
        return beginAnew();
    unadjusted += int(played.size());
    const bool isDue = unadjusted * std::clamp(surplus / step, 1, fullHurry) >= longestWaitForPause * step;
    if (decoded.size() >= played.size() || (peak(played) > quietPeak && !isDue))
        return;
    if (surplus >= step)
        dropSurplus(isDue);
    else if (leastLead < margin) // to wait longer: the library would shorten a late voice through the midst of words
        jitter_buffer_update_delay(packets.get(), nullptr, nullptr);
    unadjusted = 0;
}

// All that is quiet; of what is loud, one step may flow into the next.
void JitterBuffer::dropSurplus(bool mayBeLoud)
{
    while (state == State::Playing && surplus >= step) {
        if (int(decoded.size()) < 2 * step) {
            fetch();
            continue;
        }
        if (peak(std::span(decoded).first(step)) > quietPeak) {
            if (!std::exchange(mayBeLoud, false))
                return;
            for (int i = 0; i < step; ++i)
                decoded[step + i] = std::int16_t((decoded[i] * (step - i) + decoded[step + i] * i) / step);
        }
        decoded.erase(decoded.begin(), decoded.begin() + step);
        surplus -= step;
        leastLead -= step;
    }
}

}
