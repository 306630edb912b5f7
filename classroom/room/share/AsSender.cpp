/*
 * Captures, encodes and sends the application's screen in a loop over two threads. Capture sets
 * isWanted and wakes the worker, Encode builds the payloads there, and OnEncoded takes them back
 * on the main thread, where Flush sends them and schedules the next Capture. The encoder and the
 * screen belong to the worker, pending and the timer to the main thread; isWanted, forceKey and
 * frameRate are atomic because both use them.
 */
#include "classroom/room/share/AsSender.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/base/RelativeTimeStamp.h"
#include "classroom/media/share/h264_coderbase.h"
#include "classroom/room/share/AsEvent.h"
#include "classroom/room/share/asPayloads.h"

using namespace std::chrono_literals;

// A rate outside 1 to 15 is replaced, not clamped: 20 gives 3. isWanted begins as true, so the
// first run of the task encodes without a Capture.
AsSender::AsSender(Sinks &sinks, int frameRate, bool scalingAllowed, Send send)
    : sinks(sinks), configuredRate(frameRate >= 1 && frameRate <= 15 ? frameRate : 3), scalingAllowed(scalingAllowed),
      send(std::move(send)), thread([this] {
          if (isWanted.exchange(false))
              inbox.Post([this, payloads = Encode()]() mutable { OnEncoded(std::move(payloads)); });
          return CUCLnxThreadTaskImpl::untilWoken;
      })
{
}

// Defined here because H264_ENCODER is incomplete in the header.
AsSender::~AsSender() = default;

std::deque<AsSender::Payload> AsSender::Encode()
{
    int width = 0, height = 0;
    if (!sinks.Ask(&IAsEvent::GetAsCaptureFrame, screen, width, height).value_or(false))
        return {};
    if (!encoder || screenSize != std::pair(width, height))
        MakeEncoder(width, height);
    // Taken only once there is a screen and an encoder for its size, so a request made while there
    // was none is not lost.
    if (forceKey.exchange(false))
        encoder->ForceKey();
    const auto encoded = encoder->encode(screen);
    if (!encoded)
        return {};
    const pdu_as_data frame{encoded->key, CRelativeTimeStamp::GetRelativeTimestamp(),
                            CDataPackage::Wrap(media::asText(encoded->data))};
    std::deque<Payload> payloads{{frame.flags(), ModulePdu::Encode(frame)}};
    // Cleared only after a frame was encoded. The description goes in front, because a receiver
    // drops frames that come before it.
    if (std::exchange(needsDescription, false)) {
        const pdu_as_info info{std::string(media::asText(encoder->GetAvgData())), std::uint32_t(encoder->RealWidth()),
                               std::uint32_t(encoder->RealHeight()), std::uint8_t(frameRate)};
        payloads.push_front({info.flags, ModulePdu::Encode(info)});
    }
    return payloads;
}

void AsSender::MakeEncoder(int width, int height)
{
    // Asked only when an encoder is made, so a new rate takes effect with the next change of size.
    // The result is at least 1, which the division in Flush needs.
    const int wanted = sinks.Ask(&IAsEvent::GetAsCaptureState).value_or(-1);
    frameRate = wanted > 0 ? std::min(wanted, 100) : configuredRate;
    screenSize = {width, height};
    encoder = std::make_unique<H264_ENCODER>(width, height, scalingAllowed);
    needsDescription = true;
    UC_LOG(Info,
           "AsEncodeMsg pdu_as_info Get, RealWidth=" << encoder->RealWidth()
                                                     << ", RealHeight=" << encoder->RealHeight());
}

void AsSender::Capture()
{
    lastCapture = EngineClock::now();
    isWanted = true;
    thread.Wake();
}

void AsSender::OnEncoded(std::deque<Payload> payloads)
{
    pending = std::move(payloads);
    // There was no screen, or the encoding failed: try again later.
    if (pending.empty())
        timer.Schedule(500ms, 1, [this] { Capture(); });
    else
        Flush();
}

void AsSender::Flush()
{
    for (; !pending.empty(); pending.pop_front()) {
        // A payload that fails stays at the front for the next try, while those already sent are
        // gone, so order holds and nothing is sent twice.
        if (send(pending.front().flags, pending.front().bytes) != UC_OK) {
            timer.Schedule(20ms, 1, [this] { Flush(); });
            return;
        }
    }
    const auto now = EngineClock::now();
    if (now - std::exchange(lastSend, now) > 100s) {
        UC_LOG(Warn, "AsEncodeMsg::OnTimer: SendAsData ok, lastTime > 100s, NextForcekey");
        forceKey = true;
    }
    // Counted from the last capture, not from now: at 5 screens a second and 50 ms spent, the wait
    // is 150 ms; with 400 ms spent it is the minimum of 10 ms.
    timer.Schedule(std::max<EngineClock::duration>(lastCapture + 1000ms / frameRate.load() - now, 10ms), 1,
                   [this] { Capture(); });
}
