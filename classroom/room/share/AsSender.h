#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/media/common/UCLnxThreadTaskImpl.h"
#include "classroom/room/base/MainThreadInbox.h"
#include "classroom/room/base/Sinks.h"

#include <deque>

class H264_ENCODER;

/// Shares the application's screen for as long as it lives. Its thread captures and encodes one screen, the main thread
/// sends that, and only then is the next one asked for: so a slow link gets fewer screens, and never old ones.
class AsSender
{
public:
    /// Answers the session's code.
    using Send = std::function<int(std::uint32_t flags, std::string_view payload)>;

    AsSender(Sinks &sinks, int frameRate, bool scalingAllowed, Send send);
    ~AsSender();

    void ForceKeyFrame() { forceKey = true; }

private:
    struct Payload {
        std::uint32_t flags;
        std::string bytes;
    };

    /// On its own thread.
    std::deque<Payload> Encode();
    void MakeEncoder(int width, int height);

    void Capture();
    void OnEncoded(std::deque<Payload> payloads);
    void Flush();

    Sinks &sinks;
    const int configuredRate;
    const bool scalingAllowed;
    const Send send;
    std::atomic<int> frameRate = configuredRate;
    std::atomic<bool> isWanted = true, forceKey = false;

    std::unique_ptr<H264_ENCODER> encoder;
    std::vector<std::uint8_t> screen;
    std::pair<int, int> screenSize;
    bool needsDescription = false;

    std::deque<Payload> pending;
    EngineClock::time_point lastCapture = EngineClock::now(), lastSend = lastCapture;
    CTimerWrapper timer;
    MainThreadInbox inbox;
    CUCLnxThreadTaskImpl thread; // last: it works on all the rest
};
