/*
 * Converts between Qt images and the planar pictures of the media code, and makes images of raw
 * RGB bytes. Each result owns its pixels, so the source may go once the call returns.
 */
#include "classroom/ui/media/images.h"

QImage imageOf(const media::PictureView &picture, media::Range range)
{
    QImage image(picture.width, picture.height, QImage::Format_RGB32);
    // An empty size or a failed allocation gives a null image, which has no bits to write to.
    if (!image.isNull())
        media::toBgra(picture, image.bits(), int(image.bytesPerLine()), range);
    return image;
}

media::Picture pictureOf(const QImage &image)
{
    const QImage bgra = image.convertToFormat(QImage::Format_RGB32);
    return media::fromPixels(
        {media::PixelLayout::Bgra, bgra.width(), bgra.height(), {bgra.constBits(), int(bgra.bytesPerLine())}});
}

QImage imageOfRgb(media::ByteSpan pixels, int width, int height)
{
    // A picture of 4 x 2 needs 24 bytes. Widening to size_t first keeps the product from
    // overflowing an int.
    if (!media::isPictureSize(width, height) || pixels.size() < std::size_t(width) * height * 3)
        return {};
    // The inner QImage only borrows the caller's bytes; converting it to another format makes the
    // copy that is returned. The row length is given because QImage would otherwise expect rows
    // padded to 4 bytes.
    return QImage(pixels.data(), width, height, width * 3, QImage::Format_RGB888).convertToFormat(QImage::Format_RGB32);
}
