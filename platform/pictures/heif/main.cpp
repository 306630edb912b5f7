#include "platform/pictures/PictureEncoding.h"

#include <QColorSpace>
#include <QFile>

#include <libheif/heif_cxx.h>
#include <sys/prctl.h>
#include <sys/resource.h>

#include <csignal>
#include <unistd.h>

namespace {

constexpr qint64 mostPixels = 70'000'000;
constexpr rlim_t mostMemory = 1 << 30;
constexpr unsigned longestWait = 60; // seconds, should its threads wait for each other

// Once this is over, the program ends. Both threads that decode count.
void allow(double seconds)
{
    const rlimit time{rlim_t(seconds), RLIM_INFINITY};
    setrlimit(RLIMIT_CPU, &time);
}

QColorSpace coloursOf(const heif_image_handle *picture)
{
    QByteArray profile(qsizetype(heif_image_handle_get_raw_color_profile_size(picture)), 0);
    if (profile.isEmpty() || heif_image_handle_get_raw_color_profile(picture, profile.data()).code != heif_error_Ok)
        return {};
    return QColorSpace::fromIccProfile(profile);
}

QByteArray converted(const QByteArray &file)
{
    heif::Context context;
    context.read_from_memory_without_copy(file.data(), size_t(file.size()));
    heif::ImageHandle handle = context.get_primary_image_handle();
    const qint64 pixels = qint64(handle.get_width()) * handle.get_height();
    if (pixels > mostPixels)
        return {};
    allow(2 + 4e-7 * double(pixels));

    const bool isClear = handle.has_alpha_channel();
    const heif::Image image =
        handle.decode_image(heif_colorspace_RGB, isClear ? heif_chroma_interleaved_RGBA : heif_chroma_interleaved_RGB);
    int line = 0;
    const uint8_t *points = image.get_plane(heif_channel_interleaved, &line);
    QImage picture(points, image.get_width(heif_channel_interleaved), image.get_height(heif_channel_interleaved), line,
                   isClear ? QImage::Format_RGBA8888 : QImage::Format_RGB888);
    picture.setColorSpace(coloursOf(handle.get_raw_image_handle()));
    return jpegOf(picture, 95);
}

}

// tovani-heif: reads a HEIC or AVIF file, and prints it upright as a JPEG. A stranger's may want any memory and time;
// this program has only so much of them.
int main()
{
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    const rlimit memory{mostMemory, mostMemory};
    setrlimit(RLIMIT_DATA, &memory);
    prctl(PR_SET_DUMPABLE, 0); // the photo would be in the core, wherever the system sends that
    alarm(longestWait);
    allow(2);

    QFile input, output;
    if (!input.open(stdin, QIODevice::ReadOnly) || !output.open(stdout, QIODevice::WriteOnly))
        return 1;
    try {
        const QByteArray jpeg = converted(input.readAll());
        return !jpeg.isEmpty() && output.write(jpeg) == jpeg.size() && output.flush() ? 0 : 1;
    } catch (const heif::Error &) {
        return 1;
    }
}
