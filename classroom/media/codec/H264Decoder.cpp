/*
 * Decodes H.264 frames whose units stand behind their lengths, and converts the pictures to the
 * wanted format. Init takes the parameter sets from a record and keeps them with start codes.
 * DecodeFrame puts them before key frames, rewrites the units, decodes, and passes a picture on to
 * Convert, which sets its converter up again when the decoded size changes.
 */
#include "classroom/media/codec/H264Decoder.h"

#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"

using namespace media::h264;

void AvccToAnnexB(media::ByteSpan frame, media::Bytes &out)
{
    while (frame.size() >= 4) {
        // No frame is long enough for a length to begin with a 1.
        const bool inRecord = frame[0] == 1;
        // The head is what stands before a length, the width is the length's own size. A record
        // starts with 6 bytes (01, three of profile and level, ff, e1), then a 2-byte length and
        // the SPS. What is left then starts with a count of 1, a 2-byte length and the PPS. Other
        // units have a 4-byte length: 00 00 00 05 takes the next five bytes.
        std::size_t head = 0, width = 2;
        if (inRecord && frame.size() > 8 && frame[4] == 0xff && frame[5] == 0xe1 && typeOf(frame.subspan(8)) == Sps)
            head = 6;
        else if (inRecord && typeOf(frame.subspan(3)) == Pps)
            head = 1;
        else
            width = 4;
        const std::size_t length = media::bigEndian(frame.subspan(head, width));
        frame = frame.subspan(head + width);
        // Units appended before this one stay in the output.
        if (length > frame.size())
            return;
        appendWithStartCode(out, frame.first(length));
        frame = frame.subspan(length);
    }
}

int CH264Decoder::Init(media::ByteSpan record, VideoFormat output)
{
    // Parsed before anything is replaced, so an invalid record leaves an earlier decoder usable.
    const auto sets = ParameterSets::fromRecord(record);
    if (!sets) {
        UC_LOG(Error, "CH264Decoder::Init, invalid avg data pAvgData= " << record.data() << " this=" << this);
        return UC_ERROR_FAILURE;
    }
    decoder = media::H264Decoder::create();
    UC_CHECK(decoder, UC_ERROR_EXCEPTION);
    format = output;
    // The output format may have changed while the size has not, so the next picture must set the
    // converter up again.
    converting = {};
    parameterSets = sets->withStartCodes();
    size = codedSize(sets->sps);
    return UC_OK;
}

int CH264Decoder::DecodeFrame(media::ByteSpan frame, bool key, DecodedPicture &picture)
{
    picture = {};
    UC_CHECK(decoder, UC_ERROR_QUEUE_STOPPED);
    // For other frames this just empties the buffer.
    input.assign(parameterSets.begin(), key ? parameterSets.end() : parameterSets.begin());
    AvccToAnnexB(frame, input);
    const auto result = decoder->decode(input);
    if (!result) {
        UC_LOG(Error,
               "CUcVideoCodec::CH264Decoder, dwInlen " << frame.size() << " Is Key " << key
                                                       << " Error to decode frame! this=" << this);
        return UC_ERROR_FAILURE;
    }
    // The decoder may take a frame without giving a picture yet. That is a success with an empty
    // picture.
    return result->picture.empty() ? UC_OK : Convert(result->picture, picture);
}

int CH264Decoder::Convert(const media::PictureView &decoded, DecodedPicture &picture)
{
    const FrameShape source{decoded.width, decoded.height, VIDEO_FORMAT_I420};
    // A width of 1000 becomes 1015 / 16 * 16 = 1008.
    const FrameShape wanted{isPlanar420(format) ? decoded.width : (decoded.width + 15) / 16 * 16, decoded.height,
                            format};
    if (source != converting) {
        UC_LOG(Info,
               "CH264Decoder::DecodeFrame width=" << decoded.width << ", height=" << decoded.height
                                                  << " this=" << this);
        // Forgotten until Init succeeds, so that after a failure the next picture tries again.
        converting = {};
        if (converter.Init(source, wanted) != UC_OK)
            return UC_ERROR_EXCEPTION;
        converting = source;
    }
    size = {wanted.width, wanted.height};
    picture = {wanted, converter.ConvertPicture({decoded.y, decoded.u, decoded.v})};
    return UC_OK;
}
