#include "app/common/utils/UploadPicture.h"

#include "platform/pictures/PictureEncoding.h"

namespace {

constexpr int KiB = 1024;
constexpr std::pair<qint64, int> uploadQualities[] = {{1025 * KiB, 100}, {2048 * KiB, 50}, {4096 * KiB, 20}};
constexpr int coarsest = 10;

// Counts what is written to it and stops when no more counts.
class Measure : public QIODevice
{
public:
    Measure() { open(WriteOnly); }
    qint64 size() const override { return written; }

protected:
    qint64 readData(char *, qint64) override { return -1; }
    qint64 writeData(const char *, qint64 size) override
    {
        written += size;
        return written < 4096 * KiB ? size : -1;
    }

private:
    qint64 written = 0;
};

}

int uploadQuality(qint64 bytes)
{
    for (const auto &[limit, quality] : uploadQualities)
        if (bytes < limit)
            return quality;
    return coarsest;
}

QByteArray jpegForUpload(const QImage &picture)
{
    Measure png;
    picture.save(&png, "PNG");
    return jpegOf(picture, uploadQuality(png.size()));
}
