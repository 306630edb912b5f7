#include "platform/device/Loop.h"

#include <QFile>
#include <QtEndian>

namespace device {

Loop readWave(const QString &path)
{
    QFile file(path);
    const QByteArray bytes = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    const qsizetype format = bytes.indexOf("fmt "), data = bytes.indexOf("data", format + 24);
    const auto word = [&](qsizetype offset) { return qFromLittleEndian<qint16>(bytes.constData() + offset); };
    if (format < 0 || data < 0 || word(format + 22) != 16 || word(format + 10) < 1)
        return {};
    Loop loop{qFromLittleEndian<qint32>(bytes.constData() + format + 12), {}};
    for (qsizetype offset = data + 8; offset + 1 < bytes.size(); offset += 2 * word(format + 10))
        loop.samples.push_back(word(offset));
    return loop;
}

}
