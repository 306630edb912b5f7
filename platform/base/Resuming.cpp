#include "platform/base/Resuming.h"

#include <QDateTime>
#include <QFile>
#include <QLocale>
#include <QMutex>
#include <QNetworkReply>
#include <QRegularExpression>
#include <QSet>

namespace resuming {
namespace {

int statusOf(const QNetworkReply &reply) { return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(); }

QByteArray httpDate(const QDateTime &date)
{
    return QLocale::c().toString(date.toUTC(), "ddd, dd MMM yyyy HH:mm:ss 'GMT'").toLatin1();
}

QMutex claims;
QSet<QString> claimed;

}

Claim::Claim(const QString &wanted)
{
    const QMutexLocker lock(&claims);
    if (!claimed.contains(wanted))
        claimed << (part = wanted);
}

void Claim::release()
{
    const QMutexLocker lock(&claims);
    claimed.remove(std::exchange(part, {}));
}

void askForRest(QNetworkRequest &request, const QFile &part)
{
    request.setRawHeader("Accept-Encoding", "identity"); // else a range would count compressed bytes
    if (part.size() == 0)
        return;
    request.setRawHeader("Range", "bytes=" + QByteArray::number(part.size()) + "-");
    request.setRawHeader("If-Unmodified-Since", httpDate(part.fileTime(QFile::FileModificationTime)));
}

// The part has the server's own date of the file, as the clocks need not agree.
bool append(QFile &part, const QByteArray &bytes, const QNetworkReply &reply)
{
    if (part.write(bytes) != bytes.size())
        return false;
    if (const QDateTime date = reply.header(QNetworkRequest::LastModifiedHeader).toDateTime(); date.isValid())
        part.setFileTime(date, QFile::FileModificationTime);
    return true;
}

Range rangeOf(const QNetworkReply &reply)
{
    if (statusOf(reply) == 200) {
        const QVariant length = reply.header(QNetworkRequest::ContentLengthHeader);
        return {0, length.isValid() ? length.toLongLong() : -1};
    }
    static const QRegularExpression form("^bytes (\\d+)-\\d+/(\\d+)$");
    const auto range = form.match(reply.rawHeader("Content-Range"));
    if (statusOf(reply) != 206 || !range.hasMatch())
        return {};
    return {range.captured(1).toLongLong(), range.captured(2).toLongLong()};
}

bool isOfAnother(const QNetworkReply &reply)
{
    const int status = statusOf(reply);
    return status == 206 || status == 412 || status == 416;
}

}
