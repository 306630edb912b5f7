#include "platform/pictures/PictureFile.h"

#include "platform/base/Folders.h"
#include "platform/base/Module.h"
#include "platform/pictures/PictureEncoding.h"
#include "platform/pictures/PictureThreads.h"

#include <QColorSpace>
#include <QFileInfo>
#include <QImageReader>
#include <QMutex>
#include <QProcess>
#include <QSet>
#include <QtEndian>

#include <ctime>

namespace {

constexpr qint64 largestFile = 256 << 20;
constexpr qint64 mostPixels = 70'000'000;
constexpr int mostScans = 100; // whoever packs tightly makes some twenty

// The decoder of JPEGs reads line by line only what has all its colours in one scan, and keeps all of any other file
// until its last scan. It refuses what would take more than this; that is done before main(), as later other threads
// may be reading the environment.
[[maybe_unused]] const bool isBounded = qputenv("JPEGMEM", "450M");

// HEIC and AVIF, by the name that follows the length and the type of the first box.
bool isHeif(const QByteArray &file)
{
    const QByteArray start = file.mid(4, 8);
    return start == "ftypheic" || start == "ftypheix" || start == "ftypmif1" || start == "ftypavif";
}

// Left to guess, Qt reads SVG too, and that opens the files that it names.
QByteArray formatOf(const QByteArray &file)
{
    if (file.startsWith("\x89PNG\r\n\x1a\n"))
        return "png";
    if (file.startsWith("\xff\xd8\xff"))
        return "jpeg";
    if (file.startsWith("GIF87a") || file.startsWith("GIF89a"))
        return "gif";
    if (file.startsWith("RIFF") && file.mid(8, 4) == "WEBP")
        return "webp";
    return file.startsWith("BM") ? "bmp" : "";
}

// How often a JPEG goes over all its pixels, which is what it costs. 0 for what no camera writes: arithmetic coding, or
// so many segments that it takes longer to find the end of their list than to read the picture.
int scansOf(const QByteArray &jpeg)
{
    constexpr int mostSegments = 2000;
    constexpr quint8 firstWithLength = 0xc0, firstArithmetic = 0xc9, lastArithmetic = 0xcf, firstRestart = 0xd0,
                     start = 0xd8, end = 0xd9, scan = 0xda, filler = 0xff;
    int scans = 0, segments = 0;
    for (qsizetype at = 2; (at = jpeg.indexOf('\xff', at)) >= 0 && at + 3 < jpeg.size();) {
        const quint8 marker = jpeg[++at];
        if (marker == end)
            break;
        if (marker < firstWithLength || (marker >= firstRestart && marker <= start) || marker == filler)
            continue; // all of this stands within the coded data
        if ((marker >= firstArithmetic && marker <= lastArithmetic) || ++segments > mostSegments)
            return 0;
        scans += marker == scan;
        at += 1 + qFromBigEndian<quint16>(jpeg.constData() + at + 1);
    }
    return scans;
}

// What a PNG says beside its picture may be packed so tightly that two megabytes become eleven gigabytes.
QByteArray withoutPackedTexts(const QByteArray &png)
{
    constexpr qsizetype signature = 8, frame = 12; // the length of a chunk, its name and its sum
    if (!png.contains("zTXt") && !png.contains("iTXt"))
        return png;
    QByteArray picture = png.first(signature);
    for (qsizetype at = signature; at + frame <= png.size();) {
        const qsizetype length = frame + qFromBigEndian<quint32>(png.constData() + at);
        const QByteArray name = png.mid(at + 4, 4);
        if (name != "zTXt" && name != "iTXt")
            picture += png.mid(at, length);
        at += length;
    }
    return picture;
}

double secondsWorked()
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

// Hands a file over piece by piece. It ends early when the work is more than so many bytes and pixels explain on a slow
// machine, as a small GIF can say a lot, and when nobody waits for the picture any more.
class Source : public QIODevice
{
public:
    Source(const QByteArray &file, qint64 pixels)
        : file(file), longest(0.2 + 1e-7 * double(file.size()) + 4e-7 * double(pixels))
    {
        open(ReadOnly);
    }

    qint64 size() const override { return file.size(); }
    bool seek(qint64 position) override
    {
        at = position;
        return QIODevice::seek(position);
    }

    bool isCut = false;

protected:
    qint64 readData(char *to, qint64 most) override
    {
        if (start == 0)
            start = secondsWorked(); // not before, as Qt may have had to load its reader
        isCut = isCut || isPictureThreadEnding() || secondsWorked() > start + longest;
        const qint64 count = isCut ? 0 : std::min(most, file.size() - at);
        std::copy_n(file.constData() + at, count, to);
        at += count;
        return count;
    }
    qint64 writeData(const char *, qint64) override { return -1; }

private:
    const QByteArray file;
    const double longest; // in seconds
    double start = 0;
    qint64 at = 0;
};

struct Reader : QImageReader {
    Reader(Source &source, const QByteArray &format) : QImageReader(&source, format)
    {
        // By itself Qt refuses a page that was scanned with 600 dots an inch.
        [[maybe_unused]] static const bool isRaised = (setAllocationLimit(int(mostPixels * 4 >> 20) + 1), true);
        setAutoDetectImageFormat(false);
    }
};

// The files that could not be read. They are not tried again, as a chat asks for its pictures at every change.
QMutex mutex;
QSet<size_t> failures;

size_t hashOf(const QByteArray &file) { return qHash(file, QHashSeed::globalSeed()); }

bool hasFailed(const QByteArray &file)
{
    const QMutexLocker lock(&mutex);
    return !failures.isEmpty() && failures.contains(hashOf(file));
}

void noteFailure(const QByteArray &file)
{
    const QMutexLocker lock(&mutex);
    failures.insert(hashOf(file));
}

// Nothing bounds what reads these or ends it early, so that a program of its own does it.
QByteArray jpegOfHeif(const QByteArray &file)
{
    QProcess reader;
    reader.setStandardErrorFile(QProcess::nullDevice());
    reader.start(modules::program("tovani-heif"), QStringList());
    reader.write(file);
    reader.closeWriteChannel();
    while (reader.state() != QProcess::NotRunning && !isPictureThreadEnding())
        reader.waitForFinished(100);
    reader.kill(); // when nobody waits for the picture any more
    reader.waitForFinished();
    const bool isRead = reader.exitStatus() == QProcess::NormalExit && reader.exitCode() == 0;
    return isRead ? reader.readAll() : QByteArray();
}

QByteArray contentOf(const QString &path)
{
    return QFileInfo(path).size() > largestFile ? QByteArray() : folders::readFile(path);
}

}

PictureFile::PictureFile(const QByteArray &file) : bytes(file), format(formatOf(bytes))
{
    const int scans = format == "jpeg" ? scansOf(bytes) : mostScans;
    if (format.isEmpty() || scans == 0 || scans > mostScans)
        return;
    if (format == "png")
        bytes = withoutPackedTexts(bytes);
    if (hasFailed(bytes))
        return;
    Source source(bytes, 0);
    const Reader reader(source, format);
    QSize size = reader.size();
    size.setHeight(std::abs(size.height())); // below zero in a BMP whose first line is the topmost
    qint64 most = mostPixels;
    if (format == "jpeg")
        most *= 4; // phones make them larger than anybody looks at, and its decoder has a bound of its own
    else if (format == "webp" || format == "gif" || reader.imageFormat() == QImage::Format_Grayscale16)
        most /= 2; // the first is decoded in one go, and Qt scales the last with 64 bits for each pixel
    if (size.isEmpty() || qint64(size.width()) * size.height() > most)
        return;
    isTurned = reader.transformation().testFlag(QImageIOHandler::TransformationRotate90);
    uprightSize = isTurned ? size.transposed() : size;
}

PictureFile PictureFile::at(const QString &path) { return PictureFile(contentOf(path)); }

PictureFile PictureFile::chosenAt(const QString &path)
{
    const QByteArray file = contentOf(path);
    return PictureFile(isHeif(file) ? jpegOfHeif(file) : file);
}

QImage PictureFile::readWithin(double mostPixels) const { return read(reduced(uprightSize, mostPixels)); }

QImage PictureFile::read(QSize size) const
{
    if (size.isEmpty() || uprightSize.isEmpty())
        return {};
    Source source(bytes, qint64(uprightSize.width()) * uprightSize.height());
    Reader reader(source, format);
    // The reader scales before it turns.
    reader.setScaledSize(isTurned ? size.transposed() : size);
    QImage picture = reader.read();
    if (!picture.isNull() && !source.isCut) {
        picture.convertToColorSpace(QColorSpace::SRgb); // phones use a wider one, in which it would look pale
        // Left to turn it, the reader forgets the colours of all that was taken upright.
        const QImageIOHandler::Transformations turn = reader.transformation();
        return std::move(picture)
            .mirrored(turn & QImageIOHandler::TransformationMirror, turn & QImageIOHandler::TransformationFlip)
            .transformed(QTransform().rotate(isTurned ? 90 : 0));
    }
    if (!isPictureThreadEnding())
        noteFailure(bytes);
    return {};
}
