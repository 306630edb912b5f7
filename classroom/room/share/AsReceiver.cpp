/*
 * Turns received desktop frames into pictures, or into H.264 for the application's decoder. Decode
 * queues a frame and wakes the worker, DecodeWaiting decodes in order and leaves the picture in
 * newest, and Show tells it on the main thread. PassOn uses neither queue nor worker and tells at
 * once. The mutex guards frames and newest; decoder belongs to the worker alone.
 */
#include "classroom/room/share/AsReceiver.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/media/share/h264_coderbase.h"
#include "classroom/room/share/AsEvent.h"
#include "classroom/room/share/asPayloads.h"
#include "media/h264.h"

using namespace media::h264;

namespace {

// Beyond this a warning is logged, but nothing is dropped.
constexpr std::size_t usualBacklog = 5;
constexpr std::size_t mostFrames = 1000; // more than a newcomer gets at once

} // namespace

AsReceiver::AsReceiver(Sinks &sinks, const pdu_as_info &description)
    : sinks(sinks), record(description.record), width(int(description.width)), height(int(description.height)),
      thread([this] {
          DecodeWaiting();
          return CUCLnxThreadTaskImpl::untilWoken;
      })
{
}

AsReceiver::~AsReceiver()
{
    // With the queue empty the worker stops after the frame in hand instead of working off a
    // backlog.
    const std::lock_guard lock(mutex);
    frames.clear();
}

bool AsReceiver::Takes(Way wanted, bool key)
{
    // A key frame switches to the wanted way. Another frame for a different way sets None, and
    // from then on frames are refused until a key frame comes.
    way = key || way == wanted ? wanted : Way::None;
    return way == wanted;
}

void AsReceiver::Decode(bool key, std::string frame)
{
    const std::lock_guard lock(mutex);
    if (frames.size() >= mostFrames) {
        // Later frames build on the dropped ones, so None makes Takes wait for the next key frame.
        // If this frame is one, it becomes the first in the emptied queue.
        frames.clear();
        way = Way::None;
    }
    if (!Takes(Way::Software, key))
        return;
    frames.push_back({key, std::move(frame)});
    if (frames.size() > usualBacklog)
        UC_LOG(Warn, "ModuleAs::processRecv: PDU_TYPE_AS_DATA, decoding queue pending = " << frames.size());
    thread.Wake();
}

std::optional<AsReceiver::Frame> AsReceiver::NextFrame()
{
    const std::lock_guard lock(mutex);
    if (frames.empty())
        return std::nullopt;
    Frame frame = std::move(frames.front());
    frames.pop_front();
    return frame;
}

void AsReceiver::DecodeWaiting()
{
    while (const auto frame = NextFrame()) {
        // Made on first use, so a receiver that only passes frames on has no decoder.
        if (!decoder) {
            decoder = std::make_unique<H264_DECODER>(width, height);
            decoder->SetAvgData(media::asBytes(record));
        }
        const auto decoded = decoder->decode(media::asBytes(frame->bytes), frame->key);
        if (!decoded) {
            UC_LOG(Warn, "AsDecodeMsg: decode, failed!");
            continue;
        }
        Picture copy{{decoded->data.begin(), decoded->data.end()}, decoded->shape.width, decoded->shape.height};
        // If a picture still waits in newest, a Show is already posted and will take this one
        // instead, so no second is posted.
        if (const std::lock_guard lock(mutex); !std::exchange(newest, std::move(copy)))
            inbox.Post([this] { Show(); });
    }
}

void AsReceiver::Show()
{
    std::unique_lock lock(mutex);
    // There is a value here: a Show is posted only when newest goes from empty to full, and only
    // Show empties it.
    const Picture picture = *std::exchange(newest, std::nullopt);
    // Unlocked first, because the application may take long or destroy this object, mutex
    // included, while it is told.
    lock.unlock();
    sinks.Tell(&IAsEvent::OnAsData, picture.rgb, picture.width, picture.height);
}

// Only the last unit of a frame is passed on: its slice.
void AsReceiver::PassOn(bool key, media::ByteSpan frame)
{
    if (!Takes(Way::Hardware, key))
        return;
    const auto sets = key ? ParameterSets::fromRecord(media::asBytes(record)) : std::nullopt;
    // When the frame cannot be split into units, it goes out whole behind one start code.
    const auto units = splitAtLengths(frame);
    media::Bytes stream = sets ? sets->withStartCodes() : media::Bytes();
    appendWithStartCode(stream, units && !units->empty() ? units->back() : frame);
    sinks.Tell(&IAsEvent::OnAsData, stream, 0, 0);
}
