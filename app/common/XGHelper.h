#pragma once

#include <QDateTime>
#include <QVariant>

#include <optional>

/// Small conversions between what the service sends and what screens show.
namespace XGHelper {

/// The JSON of a list or dictionary, as answers are sent.
QByteArray toJSONData(const QVariant &value);

/// Answers come with the names of their pictures masked.
QString replacePCSubmit(const QVariant &answer);

/// Year, month and day of a moment in seconds since 1970.
QList<int> NSCalendarMethod(qint64 stamp);

/// What a teacher wrote: a computer may have put markup in it.
QString plainText(const QString &written);

/// The text as it may stand anywhere in an address.
QString urlEncodingUTF8(const QString &text);

/// "138****0001"; a shorter text hides what it has from there on.
QString maskedAccount(QString account);

/// Nothing but white space.
bool isEmpty(const QString &text);
bool stringContentString(const QString &text, const QString &part);

/// 32 lower-case digits, of the text up to its first zero.
QString MD5Digest(const QString &text);

/// Nothing unless the bytes are a property list with a dictionary at its top.
std::optional<QVariantMap> dictionaryWithContentsOfData(const QByteArray &bytes);

/// Bytes as Base64, and as "01 ab " for reading.
QString encodeData(const QByteArray &bytes);
QString NSDataToHex(const QByteArray &bytes);

/// The whole text is one address.
bool isValidEmail(const QString &text);

/// A moment in seconds since 1970, or now for 0, in a format and a time zone; without a format the seconds themselves.
QString setTimeInt(double seconds, const QString &format = {}, const QString &timeZone = {});

/// A date text in another format; without formats from "yyyy/MM/dd HH:mm:ss" to "yyyy-MM-dd".
QString dateFormatter(const QString &date, const QString &oldFormatter = {}, const QString &newFormatter = {});

/// The parameters of an address, decoded, and what stands before them under "url". Without a query, nothing.
QMap<QString, QString> parseQueryString(const QString &address);

}
