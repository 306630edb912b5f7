#pragma once

#include "media/Picture.h"

/// From what cameras and screens give to a picture, from picture to picture, and back to what a screen takes.
/// An empty source gives an empty picture.
namespace media {

/// The names tell the order of the bytes in memory: Bgra is QImage::Format_RGB32 on a little-endian machine.
enum class PixelLayout { Nv12, Nv21, Yuyv, Uyvy, Bgra, Rgba, Rgb, Bgr };

/// Whether black and white are 16 and 235, as in films, or 0 and 255, as in JPEG.
enum class Range { Video, Full };

/// Pixels that somebody else keeps. Only Nv12 and Nv21 have a second plane.
struct Pixels {
    PixelLayout layout = PixelLayout::Bgra;
    int width = 0;
    int height = 0;
    Plane first;
    Plane second = {};
};

enum class Turn { None = 0, Clockwise = 90, Half = 180, CounterClockwise = 270 };

/// `range` is what red, green and blue become; layouts that are YUV already keep theirs.
Picture fromPixels(const Pixels &pixels, Range range = Range::Video);
/// Writes `source.height` rows of `source.width` opaque Bgra pixels.
void toBgra(const PictureView &source, std::uint8_t *out, int stride, Range range = Range::Video);

Picture scaled(const PictureView &source, int width, int height);
/// The middle of the source, as much as has the shape of the new size, scaled to it.
Picture filled(const PictureView &source, int width, int height);
Picture turned(const PictureView &source, Turn turn);
Picture mirrored(const PictureView &source);

/// The peak signal-to-noise ratio in decibels: 128 for equal pictures, 0 for those of different sizes.
double psnr(const PictureView &one, const PictureView &other);

}
