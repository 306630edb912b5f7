#include "media/conversions.h"

#include <libyuv.h>

#include <algorithm>
#include <tuple>

namespace media {

namespace {

// libyuv takes each picture as six arguments.
auto planes(const PictureView &p)
{
    return std::tuple(p.y.data, p.y.stride, p.u.data, p.u.stride, p.v.data, p.v.stride);
}
auto into(Picture &p) { return std::tuple(p.y(), p.lumaStride(), p.u(), p.chromaStride(), p.v(), p.chromaStride()); }
auto plane(Plane p) { return std::tuple(p.data, p.stride); }
auto size(const auto &p) { return std::tuple(p.width, p.height); }
auto call(auto function, auto... groups) { return std::apply(function, std::tuple_cat(groups...)); }

// libyuv names the bytes of a pixel from the last to the first.
auto widener(PixelLayout layout)
{
    switch (layout) {
    case PixelLayout::Rgba: return libyuv::ABGRToARGB;
    case PixelLayout::Rgb: return libyuv::RAWToARGB;
    default: return libyuv::RGB24ToARGB;
    }
}

void convertColours(const Pixels &pixels, Range range, Picture &out)
{
    Plane bgra = pixels.first;
    Bytes widened;
    if (pixels.layout != PixelLayout::Bgra) {
        widened.resize(std::size_t(pixels.width) * pixels.height * 4);
        bgra = {widened.data(), pixels.width * 4};
        call(widener(pixels.layout), plane(pixels.first), std::tuple(widened.data(), bgra.stride), size(pixels));
    }
    call(range == Range::Full ? libyuv::ARGBToJ420 : libyuv::ARGBToI420, plane(bgra), into(out), size(pixels));
}

}

Picture fromPixels(const Pixels &pixels, Range range)
{
    Picture out(pixels.width, pixels.height);
    if (out.empty() || !pixels.first.data)
        return {};
    const auto first = plane(pixels.first), second = plane(pixels.second);
    int failed = 0;
    switch (pixels.layout) {
    case PixelLayout::Nv12: failed = call(libyuv::NV12ToI420, first, second, into(out), size(pixels)); break;
    case PixelLayout::Nv21: failed = call(libyuv::NV21ToI420, first, second, into(out), size(pixels)); break;
    case PixelLayout::Yuyv: failed = call(libyuv::YUY2ToI420, first, into(out), size(pixels)); break;
    case PixelLayout::Uyvy: failed = call(libyuv::UYVYToI420, first, into(out), size(pixels)); break;
    default: convertColours(pixels, range, out);
    }
    return failed ? Picture() : std::move(out);
}

void toBgra(const PictureView &source, std::uint8_t *out, int stride, Range range)
{
    call(range == Range::Full ? libyuv::J420ToARGB : libyuv::I420ToARGB, planes(source), std::tuple(out, stride),
         size(source));
}

Picture scaled(const PictureView &source, int width, int height)
{
    Picture out(width, height);
    if (source.empty() || out.empty())
        return {};
    call(libyuv::I420Scale, planes(source), size(source), into(out), std::tuple(width, height, libyuv::kFilterBox));
    return out;
}

Picture filled(const PictureView &source, int width, int height)
{
    if (!isPictureSize(width, height))
        return {};
    const int keptWidth = std::min(source.width, std::max(1, source.height * width / height));
    const int keptHeight = std::min(source.height, std::max(1, source.width * height / width));
    const int left = (source.width - keptWidth) / 2, top = (source.height - keptHeight) / 2;
    return scaled(source.cropped(left, top, keptWidth, keptHeight), width, height);
}

Picture turned(const PictureView &source, Turn turn)
{
    const bool quarter = turn == Turn::Clockwise || turn == Turn::CounterClockwise;
    Picture out = quarter ? Picture(source.height, source.width) : Picture(source.width, source.height);
    if (!out.empty())
        call(libyuv::I420Rotate, planes(source), into(out), size(source), std::tuple(libyuv::RotationMode(turn)));
    return out;
}

Picture mirrored(const PictureView &source)
{
    Picture out(source.width, source.height);
    if (!out.empty())
        call(libyuv::I420Mirror, planes(source), into(out), size(source));
    return out;
}

double psnr(const PictureView &one, const PictureView &other)
{
    if (one.empty() || size(one) != size(other))
        return 0;
    return call(libyuv::I420Psnr, planes(one), planes(other), size(one));
}

}
