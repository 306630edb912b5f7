/*
 * Turns RTP packets into pictures in stages. On the caller's thread the packets become access
 * units, which go to the recorder and onto the first conveyor; its thread decodes them and fills
 * the second, whose thread saves a snapshot if one is wanted, waits for the picture's turn and
 * renders it. Snapshot requests, the size and the picture count are shared between threads through
 * Shared.
 */
#include "messaging/calls/pictures/VideoPlayer.h"

#include "media/conversions.h"
#include "media/h264.h"
#include "messaging/base/CPLogServer.h"
#include "messaging/calls/pictures/CallRecorder.h"
#include "platform/base/Folders.h"
#include "platform/pictures/PictureEncoding.h"

using namespace media;
using namespace std::chrono;

namespace {

constexpr int picturesPerSecond = 15;
// Thirty decoded pictures may wait, so the peer does not get to choose how much memory those take.
constexpr int mostPixels = 1920 * 1088;

bool isTooLarge(ByteSpan unit)
{
    // Only a sequence parameter set tells the size. One whose size cannot be read is refused too.
    if (h264::typeOf(unit) != h264::Sps)
        return false;
    const auto size = h264::codedSize(unit);
    return !size || size->width * size->height > mostPixels;
}

}

VideoPlayer::VideoPlayer(Render render, CallRecorder &recorder) : render(std::move(render)), recorder(recorder) {}

void VideoPlayer::Start()
{
    accessUnits.start(std::bind_front(&VideoPlayer::DecodeNalu, this));
    pictures.start(std::bind_front(&VideoPlayer::show, this));
}

void VideoPlayer::Stop()
{
    // Decoding fills the conveyor of pictures, so it is stopped first.
    accessUnits.stop();
    pictures.stop();
}

bool VideoPlayer::OnRtpPacket(ByteSpan datagram)
{
    const auto packet = RtpPacket::read(datagram);
    if (!packet || packet->payload.empty())
        return false;
    if (const Bytes units = builder.take(*packet); !units.empty())
        PutNalu(units);
    return true;
}

void VideoPlayer::TakePicture(const QString &path, Saved done)
{
    // Only leaves a request, which the next picture to be shown picks up. An empty path repeats
    // the last one.
    snapshot.change([&](Snapshot &next) { next = {path.isEmpty() ? next.path : path, std::move(done), true}; });
}

int VideoPlayer::framerate() const
{
    const Second now = second();
    // The count changes only when pictures come. Once they cease, it holds until two seconds after
    // the last second began, then reads 0.
    return steady_clock::now() - now.start < 2s ? now.picturesBefore : 0;
}

void VideoPlayer::PutNalu(const Bytes &units)
{
    const std::vector<ByteSpan> parts = h264::splitAtStartCodes(units);
    // One refused set discards everything that came with it, before the recorder or the decoder
    // sees it.
    if (std::ranges::any_of(parts, isTooLarge))
        return;
    recorder.WriteVideoNalu(parts);
    // Sets that come without a picture pile up here, so a peer that sends nothing else must not
    // make them grow without end.
    if (parameterSets.size() > AccessUnitBuilder::largestUnit)
        parameterSets.clear();
    if (std::ranges::none_of(parts, h264::isSlice))
        return append(parameterSets, units);
    // After a lost unit the following pictures refer to one the decoder never got, so they are
    // skipped until a key slice comes. The parameter sets stay stored for it.
    if (hasOverflowed && std::ranges::count(parts, int(h264::KeySlice), h264::typeOf) == 0)
        return;
    Bytes whole = std::exchange(parameterSets, {});
    append(whole, units);
    hasOverflowed = !accessUnits.put(std::move(whole));
}

void VideoPlayer::DecodeNalu(const Bytes &units)
{
    // Creation is tried once, on the decoding thread. A null decoder stays in the optional, so
    // neither the attempt nor the warning is repeated.
    if (!decoder && !decoder.emplace(H264Decoder::create()))
        qCWarning(chirpa, "There is no H.264 decoder: the call goes on without the other party's video");
    const auto decoded = *decoder ? (*decoder)->decode(units) : std::nullopt;
    if (!decoded || decoded->damaged || decoded->picture.empty())
        return;
    QImage picture(decoded->picture.width, decoded->picture.height, QImage::Format_RGB32);
    toBgra(decoded->picture, picture.bits(), int(picture.bytesPerLine()));
    decodedSize = picture.size();
    pictures.put(std::move(picture));
}

void VideoPlayer::show(const QImage &picture)
{
    // Saved before the wait, so the time it takes comes out of the pause and not on top of it.
    saveIfWanted(picture);
    std::this_thread::sleep_until(nextTurn());
    if (render)
        render(picture);
}

void VideoPlayer::saveIfWanted(const QImage &picture)
{
    // Only the path is left behind: each request serves one picture, and the next one may omit the
    // path. Encoding and writing then work on the copy taken out.
    const Snapshot wanted = snapshot.change([](Snapshot &next) { return std::exchange(next, {next.path}); });
    if (!wanted.isWanted || wanted.path.isEmpty())
        return;
    const QByteArray jpeg = jpegOf(picture, 90);
    const bool isSaved = !jpeg.isEmpty() && folders::writeFile(wanted.path, jpeg);
    if (!isSaved)
        qCWarning(chirpa, "The snapshot cannot be saved");
    if (wanted.done)
        wanted.done(isSaved);
}

// Counts a picture, and tells when it is due.
VideoPlayer::Time VideoPlayer::nextTurn()
{
    return second.change([](Second &present) {
        // The first picture after a full second opens a new one and passes on the old count for
        // framerate.
        if (const Time now = steady_clock::now(); now - present.start >= 1s)
            present = {now, 0, present.pictures};
        // The fourth picture of a second has index 3 and is due 3 * 1000 / 15 = 200 ms after its
        // start. Reckoning from the start keeps rounding and late wake-ups from adding up.
        return present.start + present.pictures++ * 1000ms / picturesPerSecond;
    });
}
