#include "platform/pictures/PictureFile.h"
#include "platform/pictures/PictureEncoding.h"
#include "platform/pictures/PictureThreads.h"
#include "tests/support/waitFor.h"

#include <gtest/gtest.h>

#include <QBuffer>
#include <QColorSpace>
#include <QImageReader>
#include <QImageWriter>
#include <QtEndian>

#include <ctime>
#include <future>

#include <zlib.h>

namespace {

QByteArray encoded(const QImage &picture, const char *format, bool isTurned = false)
{
    QBuffer file;
    QImageWriter writer(&file, format);
    writer.setProgressiveScanWrite(!isTurned);
    writer.setCompression(0);
    if (isTurned)
        writer.setTransformation(QImageIOHandler::TransformationRotate90);
    EXPECT_TRUE(writer.write(picture)) << format;
    return file.data();
}

QImage blank(QSize size, QImage::Format format = QImage::Format_RGB32)
{
    QImage picture(size, format);
    picture.fill(Qt::white);
    return picture;
}

// A JPEG of ten scans, the last of them so many times more.
QByteArray withScans(int more)
{
    const QByteArray file = encoded(blank({64, 64}), "jpeg");
    const qsizetype last = file.lastIndexOf("\xff\xda"), end = file.size() - 2;
    return file.first(end) + file.mid(last, end - last).repeated(more) + file.sliced(end);
}

QByteArray withComments(int count)
{
    return encoded(blank({64, 64}), "jpeg").insert(2, QByteArray("\xff\xfe\0\2", 4).repeated(count));
}

QByteArray packedArithmetically()
{
    QByteArray file = encoded(blank({64, 64}), "jpeg");
    file[file.indexOf("\xff\xc2") + 1] = char(0xca);
    return file;
}

// A JPEG of that many points across and down, with less than a line of them.
QByteArray claiming(int side, QByteArray jpeg)
{
    const qsizetype frame = std::max(jpeg.indexOf("\xff\xc0"), jpeg.indexOf("\xff\xc2"));
    qToBigEndian(quint32(side << 16 | side), jpeg.data() + frame + 5);
    return jpeg;
}

// Its only scan has the first of three colours.
QByteArray withOneColour(QByteArray jpeg)
{
    const qsizetype scan = jpeg.indexOf("\xff\xda") + 2;
    return jpeg.replace(scan, 12, QByteArray::fromHex("0008 01 0100 003f00"));
}

// A BMP whose first line is the topmost says so by a height below zero.
QByteArray fromTheTop(QByteArray bmp)
{
    char *height = bmp.data() + 22;
    qToLittleEndian(-qFromLittleEndian<qint32>(height), height);
    return bmp;
}

// Each text unpacks to eight megabytes.
QByteArray withTexts(int count)
{
    const QByteArray text = QByteArray("zTXta\0\0", 7) + qCompress(QByteArray(7'900'000, 'a')).sliced(4);
    QByteArray length(4, 0), sum(4, 0);
    qToBigEndian(quint32(text.size() - 4), length.data());
    qToBigEndian(quint32(crc32(0, reinterpret_cast<const Bytef *>(text.data()), text.size())), sum.data());
    constexpr qsizetype head = 33;
    return encoded(blank({64, 64}), "png").insert(head, (length + text + sum).repeated(count));
}

// After the table of an LZW stream has grown, every 12 bits stand for thousands of pixels.
QByteArray endlessGif()
{
    QByteArray codes;
    quint64 bits = 0;
    int waiting = 0, width = 3;
    const auto put = [&](quint64 code) {
        bits |= code << waiting;
        for (waiting += width; waiting >= 8; waiting -= 8, bits >>= 8)
            codes += char(bits);
    };
    put(4);
    put(0);
    for (int code = 6; code < 4096; ++code) {
        put(code);
        width += code + 1 == 1 << width && width < 12;
    }
    for (int i = 0; i < 500'000; ++i)
        put(4095);
    QByteArray file = QByteArray::fromHex("474946383961 4000 4000 800000 ffffff ffffff 2c 0000 0000 4000 4000 00 02");
    for (qsizetype at = 0; at < codes.size(); at += 255)
        file += char(std::min<qsizetype>(255, codes.size() - at)) + codes.mid(at, 255);
    return file + QByteArray("\0;", 2);
}

TEST(PictureFile, ReadsWhateverACameraOrAScannerMakes)
{
    const QSize page(4960, 7016); // A4 with 600 dots an inch
    struct Case {
        const char *name;
        QByteArray file;
        QSize size;
    };
    for (const auto &[name, file, size] : {
             Case{"a grey scan", encoded(blank(page, QImage::Format_Grayscale8), "jpeg"), page},
             {"one with 16 bits", encoded(blank(page, QImage::Format_Grayscale16), "png"), page},
             {"a fax", encoded(blank(page, QImage::Format_Mono), "png"), page},
             {"a camera held upright", encoded(blank({40, 30}), "jpeg", true), {30, 40}},
             {"a painting", encoded(blank({40, 30}), "bmp"), {40, 30}},
             {"one from the top down", fromTheTop(encoded(blank({40, 30}), "bmp")), {40, 30}},
             {"a JPEG that was packed tightly", withScans(20), {64, 64}},
             {"much text", withTexts(30), {64, 64}},
         }) {
        const PictureFile picture(file);
        EXPECT_EQ(picture.size(), size) << name;
        EXPECT_EQ(picture.read(size / 2).size(), size / 2) << name;
    }
}

// As a camera writes it that was held in one of eight ways.
QByteArray heldIn(int way, const QByteArray &jpeg)
{
    QByteArray exif = QByteArray::fromHex("ffe1 0022 457869660000 4d4d002a00000008 0001 0112 0003 00000001 0000 0000"
                                          "00000000");
    exif[29] = char(way);
    return QByteArray(jpeg).insert(2, exif);
}

TEST(PictureFile, APhotoKeepsItsWideColoursHoweverTheCameraWasHeld)
{
    QImage photo = blank({40, 30});
    photo.fill(QColor(200, 60, 50));
    for (int x = 0; x < 16; ++x)
        photo.setPixelColor(x, 0, Qt::blue);
    photo.setColorSpace(QColorSpace::DisplayP3);
    const QByteArray jpeg = encoded(photo, "jpeg");
    for (int way = 1; way <= 8; ++way) {
        QByteArray file = heldIn(way, jpeg);
        QBuffer buffer(&file);
        QImageReader reader(&buffer);
        reader.setAutoTransform(true);
        QImage upright = reader.read(), seen = PictureFile(file).read();
        upright.setColorSpace(QColorSpace::DisplayP3);
        upright.convertToColorSpace(QColorSpace::SRgb);
        seen.setColorSpace(QColorSpace::SRgb); // a picture without one has it, too
        EXPECT_EQ(seen, upright) << way;
    }
}

TEST(PictureFile, WhatWasWrittenBesideAPhotoIsNotSentWithIt)
{
    QImage photo = blank({40, 30});
    photo.setText("exif:GPSLatitude", "30/1, 16/1");
    for (const char *format : {"png", "jpeg"})
        EXPECT_FALSE(jpegOf(PictureFile(encoded(photo, format)).read(), 90).contains("GPS")) << format;
}

// Held upright, it was taken in tiles, with a mark in the file and another in its EXIF data on how to turn it.
TEST(PictureFile, ReadsAPhonesPhotoUprightAndInItsWideColours)
{
    const QImage photo = PictureFile::chosenAt(":/photos/phone.heic").read();
    ASSERT_EQ(photo.size(), QSize(48, 96));
    EXPECT_EQ(photo.pixelColor(5, 50), QColor(Qt::white));
    const QColor brick = photo.pixelColor(40, 50);
    EXPECT_NEAR(brick.red(), 216, 3);
    EXPECT_NEAR(brick.green(), 69, 3);
    EXPECT_NEAR(brick.blue(), 50, 3);
}

// On a small canvas it lays a large picture, over and over.
TEST(PictureFile, APhonesPhotoThatHasNoEndIsGivenUp)
{
    EXPECT_TRUE(PictureFile::chosenAt(":/photos/endless.heic").read().isNull());
}

TEST(PictureFile, NobodyElsesPictureStartsAProgram)
{
    EXPECT_TRUE(PictureFile::at(":/photos/phone.heic").size().isEmpty());
}

TEST(PictureFile, WhatTakesTooLongIsGivenUpOnceAndForAll)
{
    for (const QByteArray &file : {withScans(200), withComments(100'000), packedArithmetically(), endlessGif()}) {
        const std::clock_t start = std::clock();
        EXPECT_TRUE(PictureFile(file).read().isNull());
        EXPECT_TRUE(PictureFile(file).size().isEmpty());
        EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC);
    }
}

TEST(PictureFile, OnlyWhatIsReadLineByLineMayBeHuge)
{
    constexpr int side = 16'700;
    const QByteArray photo = encoded(blank({64, 64}), "jpeg", true), progressive = encoded(blank({64, 64}), "jpeg");
    const QSize seen(300, 300);
    EXPECT_EQ(PictureFile(claiming(side, photo)).read(seen).size(), seen);
    EXPECT_EQ(PictureFile(claiming(side / 4, progressive)).read(seen).size(), seen);
    for (const QByteArray &file : {progressive, withOneColour(photo)})
        EXPECT_TRUE(PictureFile(claiming(side, file)).read(seen).isNull());
}

TEST(PictureThreads, LeaveOutWhatNobodyWaitsForAnyMore)
{
    std::promise<void> gate;
    const auto opened = gate.get_future().share();
    QObject stays;
    auto leaves = std::make_unique<QObject>();
    std::atomic<bool> isRead = false;
    int answers = 0;
    const auto count = [&](int) { ++answers; };
    for (int thread = 0; thread < 2; ++thread)
        onPictureThread([opened] { return opened.wait(), 0; }, &stays, count);
    onPictureThread([&] { return int(isRead = true); }, leaves.get(), count);
    onPictureThread([] { return 0; }, &stays, count);
    leaves.reset();
    gate.set_value();
    EXPECT_TRUE(waitFor([&] { return answers == 3; }));
    EXPECT_FALSE(isRead);
}

}
