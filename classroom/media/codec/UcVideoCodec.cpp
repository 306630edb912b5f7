/*
 * Joins colour conversion, the encoder and the decoder behind one interface. Init comes first in
 * both directions, since it keeps the parameters. An encoder then sends each frame through the
 * converter, if there is one, and on to CFFcodec as planar 4:2:0. A decoder also needs SetAvgData,
 * which creates the object that DecodeFrame calls.
 */
#include "classroom/media/codec/UcVideoCodec.h"

#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"

int CUcVideoCodec::InitWithSource(const codec_param &param, int sourceWidth, int sourceHeight)
{
    UC_LOG(Info,
           "CUcVideoCodec::Init cx " << param.cx << " cy " << param.cy << " m_codec_param.m_iQP = " << param.m_iQP
                                     << " codec_param.m_iOuColorFormat " << param.m_iOuColorFormat
                                     << ",codec_param.m_iInColorFormat" << param.m_iInColorFormat
                                     << ",codec_param.bitrate=" << param.bitrate << ",srcw=" << sourceWidth
                                     << " this=" << this);
    // Kept for later calls: EncodeFrame needs the size, SetAvgData the output format.
    m_codec_param = param;
    UC_CHECK(param.cx >= 0 && param.cy >= 0, UC_ERROR_INVALID_ARGUMENT);
    if (mode == Mode::Decoder)
        return UC_OK;

    // A converter from an earlier Init would misread frames that no longer need one.
    converter.reset();
    if (!isPlanar420(param.m_iInColorFormat) || sourceWidth != param.cx || sourceHeight != param.cy) {
        // The quantizer field doubles as a mark: the value bottomUp asks for the picture to be
        // turned over.
        const int result =
            converter.emplace().Init({sourceWidth, sourceHeight, param.m_iInColorFormat},
                                     {param.cx, param.cy, VIDEO_FORMAT_I420}, param.m_iQP == codec_param::bottomUp);
        if (result != UC_OK)
            return result;
    }
    return encoder.Init(param);
}

media::h264::Size CUcVideoCodec::GetVideoInfo() const
{
    // The decoder knows the real size once it has a record; until then the size given to Init
    // counts.
    return (decoder ? decoder->GetVideoSize() : std::nullopt)
        .value_or(media::h264::Size{m_codec_param.cx, m_codec_param.cy});
}

int CUcVideoCodec::GetDefaultBitrate() const
{
    // The first entry that is wide enough wins, so the widths must ascend: 640 gives 450, 641
    // already 600.
    constexpr std::pair<int, int> upToWidth[] = {{176, 70},  {320, 170}, {352, 200},   {480, 300},
                                                 {640, 450}, {720, 600}, {1280, 1000}, {1920, 1500}};
    for (const auto &[width, bitrate] : upToWidth)
        if (GetVideoInfo().width <= width)
            return bitrate;
    return 0;
}

std::optional<EncodedFrame> CUcVideoCodec::EncodeFrame(media::ByteSpan frame)
{
    // With or without a converter, the bytes are now planar 4:2:0 at the encoded size. A source
    // that is too short for the converter comes out empty and yields no picture.
    const auto picture = media::PictureView::over(converter ? converter->ConvertBuffer(frame) : frame, m_codec_param.cx,
                                                  m_codec_param.cy);
    UC_CHECK(picture, std::nullopt);
    return encoder.EncodeFrame(*picture);
}

int CUcVideoCodec::SetAvgData(media::ByteSpan record)
{
    // The old decoder is gone before the record is read, so after an invalid record frames are
    // refused instead of being decoded with old parameter sets.
    const int result = decoder.emplace().Init(record, m_codec_param.m_iOuColorFormat);
    UC_LOG(Info, "CUcVideoCodec::SetAvgData m_szParamSet " << record.size() << " rv=" << result << " this=" << this);
    return result;
}

int CUcVideoCodec::DecodeFrame(media::ByteSpan frame, bool key, DecodedPicture &picture)
{
    picture = {};
    const int result = decoder && !frame.empty() ? decoder->DecodeFrame(frame, key, picture) : UC_ERROR_FAILURE;
    if (result != UC_OK)
        UC_LOG(Error, "CUcVideoCodec::DecodeFrame DECODE error. this=" << this);
    return result;
}
