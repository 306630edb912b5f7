#pragma once

#include "classroom/media/common/UCLnxThreadTaskImpl.h"
#include "classroom/room/base/MainThreadInbox.h"
#include "classroom/room/base/Sinks.h"
#include "media/bytes.h"

#include <deque>
#include <mutex>

struct pdu_as_info;
class H264_DECODER;

/// The frames that follow one description, from the first key frame on. They become pictures on a thread of its own, or
/// H.264 for the application's decoder. The application is told last in every call: it may destroy this there.
class AsReceiver
{
public:
    AsReceiver(Sinks &sinks, const pdu_as_info &description);
    ~AsReceiver();

    void Decode(bool key, std::string frame);
    void PassOn(bool key, media::ByteSpan frame);

private:
    enum class Way { None, Software, Hardware };
    struct Frame {
        bool key;
        std::string bytes;
    };
    struct Picture {
        media::Bytes rgb;
        int width, height;
    };

    /// Each way begins with a key frame.
    bool Takes(Way wanted, bool key);
    void Show();
    /// On its own thread.
    std::optional<Frame> NextFrame();
    void DecodeWaiting();

    Sinks &sinks;
    const std::string record;
    const int width, height;
    Way way = Way::None;
    std::unique_ptr<H264_DECODER> decoder;

    std::mutex mutex;
    std::deque<Frame> frames;
    std::optional<Picture> newest; // a main thread that is behind skips the others

    MainThreadInbox inbox;
    CUCLnxThreadTaskImpl thread; // last: it works on all the rest
};
