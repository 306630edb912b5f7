#pragma once

#include <cstdint>

/// What the bytes of a frame are. The names of pixels tell the order of their bytes in memory.
enum VideoFormat : int {
    VIDEO_FORMAT_NONE = -1,
    VIDEO_FORMAT_BGR24 = 0,
    VIDEO_FORMAT_RGBA = 1,
    VIDEO_FORMAT_BGRA = 2,
    VIDEO_FORMAT_RGB565 = 3,
    VIDEO_FORMAT_BGR555 = 4,
    VIDEO_FORMAT_YUYV = 6,
    VIDEO_FORMAT_UYVY = 10,
    VIDEO_FORMAT_YUV411 = 11,
    VIDEO_FORMAT_I420 = 12,
    VIDEO_FORMAT_YV12 = 16, // a camera's has V before U; coders and converters take it as I420
    VIDEO_FORMAT_NV21 = 21,
    VIDEO_FORMAT_NV12 = 22,
    VIDEO_FORMAT_RGB24 = 23,
    /// With start codes. A key frame that is to be shown has its parameter sets in front.
    VIDEO_FORMAT_H264_SETS = 2000,
    VIDEO_FORMAT_H264_KEY = 2001,
    VIDEO_FORMAT_H264_FRAME = 2002,
};

constexpr bool isPlanar420(VideoFormat format) { return format == VIDEO_FORMAT_I420 || format == VIDEO_FORMAT_YV12; }
constexpr bool isH264(VideoFormat format)
{
    return format >= VIDEO_FORMAT_H264_SETS && format <= VIDEO_FORMAT_H264_FRAME;
}

/// What a camera is asked for, and what a frame is.
struct CaptureParam {
    int width = 0;
    int height = 0; // of a frame: negative when its bottom row comes first
    VideoFormat format = VIDEO_FORMAT_NONE;
    int pitch = 0; // of a planar frame whose rows are longer than its width
    int bitCount = 0;
    int qpType = 3;
    int frameRate = 0;

    bool SameSizeAndRate(const CaptureParam &other) const
    {
        return width == other.width && height == other.height && frameRate == other.frameRate;
    }
};
