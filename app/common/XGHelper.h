#pragma once

#include <QDateTime>
#include <QVariant>

/// Small conversions between what the service sends and what screens show.
namespace XGHelper {

/// The JSON of a list or dictionary, as answers are sent.
QByteArray toJSONData(const QVariant &value);

/// Answers come with the names of their pictures masked.
QString replacePCSubmit(const QVariant &answer);

/// Year, month and day of a moment in seconds since 1970.
QList<int> NSCalendarMethod(qint64 stamp);

/// The whole text is one address.
bool isValidEmail(const QString &text);

/// A moment in seconds since 1970, or now for 0, in a format and a time zone; without a format the seconds themselves.
QString setTimeInt(double seconds, const QString &format = {}, const QString &timeZone = {});

/// A date text in another format.
QString dateFormatter(const QString &date, const QString &oldFormatter = "yyyy/MM/dd HH:mm:ss",
                      const QString &newFormatter = "yyyy-MM-dd");

/// The parameters of an address, decoded, and what stands before them under "url". Without a query, nothing.
QMap<QString, QString> parseQueryString(const QString &address);

}
