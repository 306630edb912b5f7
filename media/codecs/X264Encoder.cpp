#include "media/H264Encoder.h"

#include <x264.h>

#include <algorithm>

namespace media {

namespace {

bool configure(x264_param_t &param, const H264Encoder::Settings &settings)
{
    if (x264_param_default_preset(&param, settings.preset.c_str(), "zerolatency") < 0)
        return false;
    param.i_log_level = X264_LOG_NONE;
    param.i_threads = 1;
    param.i_width = settings.width & ~1;
    param.i_height = settings.height & ~1;
    param.i_fps_num = settings.frameRate;
    param.i_fps_den = 1;
    param.b_annexb = false; // so that every unit has four bytes in front
    const auto taken = [&](auto &option) {
        return !x264_param_parse(&param, option.first.c_str(), option.second.c_str());
    };
    return std::ranges::all_of(settings.options, taken)
        && (settings.profile.empty() || x264_param_apply_profile(&param, settings.profile.c_str()) == 0);
}

ByteSpan unitOf(const x264_nal_t &nal) { return ByteSpan(nal.p_payload, nal.i_payload).subspan(4); }

class X264Encoder : public H264Encoder
{
public:
    bool open(const Settings &settings)
    {
        if (!isPictureSize(settings.width, settings.height) || !configure(param, settings))
            return false;
        encoder.reset(x264_encoder_open(&param));
        x264_nal_t *nals = nullptr;
        int count = 0;
        if (!encoder || x264_encoder_headers(encoder.get(), &nals, &count) < 0 || count < 2)
            return false;
        append(sets.sps, unitOf(nals[0]));
        append(sets.pps, unitOf(nals[1]));
        return true;
    }

    const h264::ParameterSets &parameterSets() const override { return sets; }

    std::optional<Frame> encode(const PictureView &picture, bool forceKey) override
    {
        if ((picture.width & ~1) != param.i_width || (picture.height & ~1) != param.i_height)
            return std::nullopt;
        x264_picture_t in, out;
        x264_picture_init(&in);
        in.i_type = forceKey ? X264_TYPE_IDR : X264_TYPE_AUTO;
        in.i_pts = pictures++;
        in.img.i_csp = X264_CSP_I420;
        for (const Plane &plane : {picture.y, picture.u, picture.v}) {
            in.img.plane[in.img.i_plane] = const_cast<std::uint8_t *>(plane.data);
            in.img.i_stride[in.img.i_plane++] = plane.stride;
        }
        x264_nal_t *nals = nullptr;
        int count = 0;
        if (x264_encoder_encode(encoder.get(), &nals, &count, &in, &out) <= 0)
            return std::nullopt;
        Frame frame{out.i_type == X264_TYPE_IDR, {}};
        std::transform(nals, nals + count, std::back_inserter(frame.units), unitOf);
        return frame;
    }

private:
    x264_param_t param;
    std::unique_ptr<x264_t, void (*)(x264_t *)> encoder{nullptr, x264_encoder_close};
    h264::ParameterSets sets;
    std::int64_t pictures = 0;
};

}

extern "C" H264Encoder *newH264Encoder(const H264Encoder::Settings &settings)
{
    auto encoder = std::make_unique<X264Encoder>();
    return encoder->open(settings) ? encoder.release() : nullptr;
}

}
