/*
 * Wraps one H.264 session and hands its output to the delegate within the call to encode().
 * initEncode() must come first, with the delegate already set if it is to adjust the settings. Any
 * failure drops the session and leaves its text in error, after which encode() does nothing until
 * initEncode() is called again.
 */
#include "classroom/ui/media/H264HwEncoderImpl.h"

#include "media/conversions.h"

void H264HwEncoderImpl::initEncode(int newWidth, int newHeight, int frameRate)
{
    // Clears the old session and its error, so that a failed start cannot leave the former encoder
    // running.
    End();
    width = newWidth;
    height = newHeight;
    // Nobody can ask this encoder for a key frame, so one comes every two seconds.
    media::H264Encoder::Settings settings{.width = width,
                                          .height = height,
                                          .frameRate = frameRate,
                                          .profile = "high",
                                          .options = {{"bitrate", "819"},
                                                      {"vbv-maxrate", "1024"},
                                                      {"vbv-bufsize", "1024"},
                                                      {"keyint", std::to_string(2 * frameRate)},
                                                      {"repeat-headers", "0"}}};
    // The delegate gets the settings by reference before the session is created from them; a
    // change made later would have no effect.
    if (delegate)
        delegate->setupVTCompressionSessionRef(settings);
    session = media::H264Encoder::create(settings);
    if (!session)
        fail("H264: Unable to create a H264 session");
}

void H264HwEncoderImpl::encode(const media::PictureView &picture)
{
    if (!session)
        return;
    const bool fits = picture.width == width && picture.height == height;
    // The session was opened for one fixed size, so a camera picture of 192 x 144 is scaled to,
    // say, 352 x 288 first.
    const auto frame = fits ? session->encode(picture) : session->encode(media::scaled(picture, width, height));
    if (!frame)
        return fail("H264: VTCompressionSessionEncodeFrame failed ");
    if (!delegate)
        return;
    // The stream itself does not repeat the parameter sets, as repeat-headers is 0. Sending them
    // before each key frame lets a receiver who joins late start there.
    if (frame->key)
        delegate->gotSpsPps(session->parameterSets().sps, session->parameterSets().pps);
    for (const media::ByteSpan unit : frame->units)
        delegate->gotEncodedData(unit, frame->key);
}

void H264HwEncoderImpl::End()
{
    session.reset();
    error.clear();
}

void H264HwEncoderImpl::fail(const char *what)
{
    // With the session gone, hasSession() turns false, by which BKVideoRender changes over to
    // unencoded pictures.
    session.reset();
    error = what;
    qWarning("%s", what);
}
