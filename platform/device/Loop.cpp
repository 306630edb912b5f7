/*
 * Reads a WAV file whole, finds its format and data chunks by name, and copies out the first
 * channel's samples.
 */
#include "platform/device/Loop.h"

#include "platform/base/Folders.h"

#include <QtEndian>

namespace device {
namespace {

// The body of the first chunk of a name, as far as the file holds it.
QByteArrayView chunk(QByteArrayView file, QByteArrayView name)
{
    for (qsizetype start = 12; start + 8 <= file.size();) {
        const qsizetype size = qFromLittleEndian<quint32>(file.data() + start + 4), body = start + 8;
        if (file.sliced(start).startsWith(name))
            return file.sliced(body, std::min(size, file.size() - body));
        // Bodies are padded to even length: one of 5 bytes at 20 puts the next chunk at 26.
        start = body + size + size % 2;
    }
    return {};
}

}

Loop readWave(const QString &path)
{
    const QByteArray bytes = folders::readFile(path);
    const QByteArrayView format = chunk(bytes, "fmt "), data = chunk(bytes, "data");
    // The fields read below end at byte 16.
    if (format.size() < 16)
        return {};
    const auto word = [](QByteArrayView from, qsizetype offset) {
        return qFromLittleEndian<qint16>(from.data() + offset);
    };
    const int channels = word(format, 2);
    Loop loop{qFromLittleEndian<qint32>(format.data() + 4), {}};
    if (word(format, 14) != 16 || channels < 1 || loop.rate < 1)
        return {};
    // In stereo the step is 4 bytes, so offsets 0, 4 and 8 give the first channel.
    for (qsizetype offset = 0; offset + 1 < data.size(); offset += 2 * channels)
        loop.samples.push_back(word(data, offset));
    return loop;
}

}
