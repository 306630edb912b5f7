#include "platform/base/Resuming.h"

#include <QDateTime>
#include <QFile>
#include <QLocale>
#include <QNetworkReply>
#include <QRegularExpression>

namespace resuming {
namespace {

int statusOf(const QNetworkReply &reply) { return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(); }

QByteArray httpDate(const QDateTime &date)
{
    return QLocale::c().toString(date.toUTC(), "ddd, dd MMM yyyy HH:mm:ss 'GMT'").toLatin1();
}

}

void askForRest(QNetworkRequest &request, const QFile &part)
{
    request.setRawHeader("Accept-Encoding", "identity"); // else a range would count compressed bytes
    if (part.size() == 0)
        return;
    request.setRawHeader("Range", "bytes=" + QByteArray::number(part.size()) + "-");
    request.setRawHeader("If-Unmodified-Since", httpDate(part.fileTime(QFile::FileModificationTime)));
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
