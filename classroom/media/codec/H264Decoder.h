#pragma once

#include "classroom/media/codec/UcVideoColorZoomWrapper.h"
#include "classroom/media/codec/codecRecords.h"
#include "media/H264Decoder.h"
#include "media/h264.h"

/// Appends the units of a frame with start codes in place of their lengths, also those of a record of parameter sets
/// within it. It stops before a unit that claims more bytes than there are.
void AvccToAnnexB(media::ByteSpan frame, media::Bytes &out);

/// Decodes the frames that belong to one record of parameter sets. Pictures of another format than planar 4:2:0 are
/// stretched to a width of whole macroblocks.
class CH264Decoder
{
public:
    int Init(media::ByteSpan record, VideoFormat output);
    /// That of the last picture; before the first, what the parameter sets say in whole macroblocks.
    std::optional<media::h264::Size> GetVideoSize() const { return size; }
    int DecodeFrame(media::ByteSpan frame, bool key, DecodedPicture &picture);

private:
    int Convert(const media::PictureView &decoded, DecodedPicture &picture);

    std::unique_ptr<media::H264Decoder> decoder;
    VideoFormat format = VIDEO_FORMAT_NONE;
    std::optional<media::h264::Size> size;
    media::Bytes parameterSets;
    media::Bytes input;
    FrameShape converting;
    CUcVideoColorZoomWrapper converter;
};
