/*
 * Turns Qt's request into the service's own, with fields gathered from the query and from form
 * bodies alike. parse() reads the query first, then picks the reader for the body by its content
 * type. Header names are put in lower case on the way in, and look-ups have to use that form.
 */
#include "service/base/Request.h"

#include <QHttpServerRequest>
#include <QMetaEnum>
#include <QRegularExpression>
#include <QUrlQuery>

namespace service {
namespace {

// The order lists a name again each time it arrives.
void add(Request &request, const QString &name, const QString &value)
{
    request.fields.insert(name, value);
    request.order.append(name);
}

void addQuery(Request &request, const QByteArray &text)
{
    // In a query of the client a space is "%20" and "+" a plus; only a browser's form writes "+" for a space.
    for (const auto &[name, value] : QUrlQuery(QString::fromUtf8(text)).queryItems(QUrl::FullyDecoded))
        add(request, name, value);
}

QString parameter(const QString &header, const QString &name)
{
    // What stands before the name keeps "name" from being found inside "filename". Just one of the
    // two groups can capture, quoted or bare, so joining them gives the value.
    const QRegularExpression pattern("(?:^|[;\\s])" + name + "=(?:\"([^\"]*)\"|([^;\\s]*))");
    const auto match = pattern.match(header);
    return match.captured(1) + match.captured(2);
}

QMap<QString, QString> parseHeaders(const QByteArray &lines)
{
    QMap<QString, QString> headers;
    // Only the first colon divides, so a value may contain others. Trimming also removes the
    // carriage return that splitting at "\n" leaves.
    for (const QByteArray &line : lines.split('\n'))
        if (const auto colon = line.indexOf(':'); colon > 0)
            headers.insert(QString::fromUtf8(line.first(colon)).toLower(),
                           QString::fromUtf8(line.mid(colon + 1)).trimmed());
    return headers;
}

void addPart(Request &request, const QByteArray &part)
{
    const auto gap = part.indexOf("\r\n\r\n");
    // A part without the blank line after its headers is dropped.
    if (gap < 0)
        return;
    const auto headers = parseHeaders(part.first(gap));
    const QString disposition = headers["content-disposition"];
    const QString name = parameter(disposition, "name");
    const QByteArray data = part.mid(gap + 4);
    // A file keeps its raw bytes, while an ordinary field is decoded as UTF-8.
    if (disposition.contains("filename="))
        request.files.append({name, parameter(disposition, "filename"), headers["content-type"], data});
    else
        add(request, name, QString::fromUtf8(data));
}

void addMultipart(Request &request, const QString &boundary)
{
    // With a line end before it, the first boundary looks like every other.
    const QByteArray body = "\r\n" + request.body, line = "\r\n--" + boundary.toUtf8();
    // Each part lies between two boundaries, and the end of one is the start of the next. The
    // closing "--boundary--" has no successor, which ends the loop; a part that is cut off before
    // its boundary is left out.
    auto start = body.indexOf(line);
    while (start >= 0) {
        start += line.size();
        const auto end = body.indexOf(line, start);
        if (end < 0)
            return;
        addPart(request, body.sliced(start, end - start));
        start = end;
    }
}

}

int Request::number(const QString &field, int missing) const
{
    bool isNumber = false;
    const int value = fields.value(field).toInt(&isNumber);
    // Absent, empty and malformed fields such as "12a" all give the fallback, while "0" is a
    // number and stays 0.
    return isNumber ? value : missing;
}

Request parse(const QHttpServerRequest &http)
{
    Request request;
    request.method =
        QString(QMetaEnum::fromType<QHttpServerRequest::Method>().valueToKey(int(http.method()))).toUpper();
    request.path = http.url().path();
    request.body = http.body();
    for (const auto &[name, value] : http.headers())
        request.headers.insert(QString::fromUtf8(name).toLower(), QString::fromUtf8(value));

    // Taken still encoded, so that "%26" inside a value is not mistaken for the "&" between
    // fields: "a=1%262" gives "1&2".
    addQuery(request, http.url().query(QUrl::FullyEncoded).toUtf8());
    // A body of another type, such as JSON, adds no fields and stays in request.body. In a
    // browser's form a real plus comes as "%2B", so replacing "+" does not touch it.
    const QString type = request.headers["content-type"];
    if (type.startsWith("multipart/form-data"))
        addMultipart(request, parameter(type, "boundary"));
    else if (type.startsWith("application/x-www-form-urlencoded"))
        addQuery(request, QByteArray(request.body).replace('+', "%20"));
    return request;
}

}
