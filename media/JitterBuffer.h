#pragma once

#include "media/bytes.h"
#include "media/sound.h"

#include <chrono>
#include <deque>
#include <memory>
#include <optional>

struct JitterBuffer_;

namespace media {

/// What a jitter buffer needs of a codec. Time stamps count its samples.
class VoiceDecoder
{
public:
    virtual ~VoiceDecoder() = default;

    virtual int sampleRate() const = 0;
    /// The samples that a payload holds; 0 when it is none of this codec.
    virtual int duration(ByteSpan payload) const = 0;
    /// Both fill all of `out`: the payload's duration, or a guess at 20 ms that are missing.
    virtual void decode(ByteSpan payload, std::span<std::int16_t> out) = 0;
    virtual void conceal(std::span<std::int16_t> out) = 0;
    /// The same where the packet behind those 20 ms is there: a codec may have put a rough copy of them into it.
    virtual void recover(ByteSpan, std::span<std::int16_t> out) { conceal(out); }
};

/// Makes an even stream of sound of one sender's packets, which come late, twice, out of order or never. Its delay
/// grows with the jitter and shrinks again, best in pauses. It keeps no clock but the pace of read(), and no lock.
class JitterBuffer
{
public:
    /// `margin` is how early packets should be there.
    explicit JitterBuffer(std::unique_ptr<VoiceDecoder> decoder,
                          std::chrono::milliseconds margin = std::chrono::milliseconds(40));

    /// False for a payload that the decoder does not know, or one whose time is over.
    bool put(std::uint32_t timestamp, ByteSpan payload);
    /// Fills `out`, best 10 or 20 ms at a time. False, with silence, while the sender says nothing.
    bool read(std::span<std::int16_t> out);

private:
    enum class State { Idle, Filling, Playing };

    void fetch();
    void conceal(int count, ByteSpan following);
    bool isWaiting() const; // anything that is to be played
    ByteSpan payloadAt(std::uint32_t timestamp) const;
    void watchLead(std::uint32_t timestamp, int duration);
    void adjustDelay(SampleSpan played);
    void beginAnew();
    void dropSurplus(bool mayBeLoud);

    std::unique_ptr<VoiceDecoder> decoder;
    const int step; // 20 ms
    const int margin;
    std::unique_ptr<JitterBuffer_, void (*)(JitterBuffer_ *)> packets;
    State state = State::Idle;
    std::deque<std::pair<std::uint32_t, Bytes>> latest; // the library lets nobody look ahead
    Samples decoded;
    std::optional<std::uint32_t> playedUntil;
    /// In samples.
    int waited = 0;
    int concealed = 0;
    int unadjusted = 0;
    int watched = 0;
    int leastLead = 0;
    int surplus = 0;
};

}
