/*
 * Loads the lesson from the resources under ":/lesson/" and offers it to the teacher: the JSON
 * object, the pages with their animations, and the speech, which ffmpeg decodes for one beat at a
 * time. Chat lines are matched against regular expressions from that JSON. No method changes the
 * lesson or the pages after construction.
 */
#include "service/teacher/Script.h"

#include "platform/base/Folders.h"
#include "platform/pictures/PictureEncoding.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QPainter>
#include <QProcess>
#include <QRegularExpression>

namespace service::teacher {
namespace {

constexpr QSize pageSize(800, 600);

QByteArray contentOf(const QString &name) { return folders::readFile(":/lesson/" + name); }

std::string sheetWith(const QImage &photo)
{
    QImage sheet(pageSize, QImage::Format_RGB32);
    sheet.fill(Qt::white);
    // A photo of 1000 by 1000 becomes 600 by 600 and starts at x = 100. A null photo leaves the
    // sheet white.
    QRect place({}, photo.size().scaled(pageSize, Qt::KeepAspectRatio));
    place.moveCenter(sheet.rect().center());
    if (!photo.isNull())
        QPainter(&sheet).drawImage(place, photo.scaled(place.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    return jpegOf(sheet, 85).toStdString();
}

}

Script::Script(const QImage &photo)
    : lesson(QJsonDocument::fromJson(contentOf("lesson.json")).object()), pages{{pageSize, sheetWith(photo), {}}}
{
    // The number of pages so far names the next file: with the photo in place the first is
    // "page-1". The first gap in the numbers ends the search.
    for (QString name; QFile::exists(":/lesson/" + (name = "page-" + QString::number(pages.size())) + ".swf");)
        pages.push_back({pageSize, contentOf(name + ".swf").toStdString(), contentOf(name + ".xml").toStdString()});
}

// Uses no member, so it can run on a thread of its own.
std::vector<std::int16_t> Script::speech(int beat)
{
    QProcess ffmpeg;
    ffmpeg.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    ffmpeg.start("ffmpeg", QString("-v error -f ogg -i - -f s16le -ar 16000 -ac 1 -").split(' '));
    ffmpeg.write(contentOf(QString("speech-%1.ogg").arg(beat)));
    ffmpeg.closeWriteChannel();
    if (!ffmpeg.waitForFinished())
        qWarning("The local teacher has no voice: %s", qPrintable(ffmpeg.errorString()));
    const QByteArray bytes = ffmpeg.readAll();
    // Two bytes make a sample; an odd last byte is dropped.
    std::vector<std::int16_t> samples(std::size_t(bytes.size() / 2));
    std::copy_n(bytes.data(), samples.size() * 2, reinterpret_cast<char *>(samples.data()));
    return samples;
}

QString Script::answerTo(const QString &line) const
{
    // The first match wins, so the order of the answers in the JSON matters.
    for (const QJsonValue answer : lesson["answers"].toArray())
        if (line.contains(QRegularExpression(answer["to"].toString())))
            return answer["chat"].toString();
    return {};
}

bool Script::says(const QString &line, const QString &kind) const
{
    return line.contains(QRegularExpression(lesson[kind].toString()));
}

}
