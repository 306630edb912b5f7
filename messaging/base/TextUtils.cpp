/*
 * Small helpers without state for texts, Base64, MD5 digests and JSON values. Those that can fail
 * answer an empty optional, and the string forms build on the byte forms: a Base64 text is first
 * decoded to bytes, then read as UTF-8 or hashed.
 */
#include "messaging/base/TextUtils.h"

#include <QCryptographicHash>
#include <QStringDecoder>
#include <QVariant>

#include <algorithm>

namespace {

bool isSpace(QChar letter) { return letter.isSpace(); }

}

bool cp_isAppkey(const QString &text) { return text.count('#') == 1; }

bool cp_isChinese(const QString &text)
{
    // The test for empty is needed because all_of holds for a text without letters.
    return !text.isEmpty()
        && std::ranges::all_of(text, [](QChar letter) { return letter >= u'一' && letter <= u'龥'; });
}

QString cp_trimLeft(const QString &text) { return text.mid(std::ranges::find_if_not(text, isSpace) - text.begin()); }

QString cp_trimRight(const QString &text)
{
    // Counted from the back, the distance from the last letter that is no space to rend is the
    // length to keep: 2 for "ab" and two spaces.
    return text.left(text.rend() - std::find_if_not(text.rbegin(), text.rend(), isSpace));
}

QString mmssmsFromTimeInterval(double seconds)
{
    const auto whole = qint64(seconds);
    // Minutes do not carry over into hours: 3725.25 gives "62:05:250".
    return QString::asprintf("%02lld:%02lld:%03d", whole / 60, whole % 60, int((seconds - whole) * 1000));
}

QString cp_base64EncodedString(const QByteArray &data, qsizetype wrapWidth)
{
    // Three bytes make four letters, so a width of 10 takes 10 / 4 * 3 = 6 bytes, or 8 letters, a
    // line. A width below 4 gives 0 and means no wrapping.
    const qsizetype lineBytes = wrapWidth / 4 * 3;
    if (lineBytes <= 0)
        return QString::fromLatin1(data.toBase64());
    QByteArray text;
    for (qsizetype start = 0; start < data.size(); start += lineBytes) {
        const QByteArray line = data.mid(start, lineBytes);
        // A last line that is full gets its line break too; a shorter one does not.
        text += line.toBase64() + (line.size() == lineBytes ? "\r\n" : "");
    }
    return QString::fromLatin1(text);
}

std::optional<QByteArray> cp_base64DecodedData(const QString &base64)
{
    const QByteArray data = QByteArray::fromBase64(base64.toLatin1());
    return data.isEmpty() ? std::nullopt : std::optional(data);
}

std::optional<QString> cp_base64DecodedString(const QString &base64)
{
    // Stateless makes a character cut off at the end an error instead of keeping it for a next
    // call. hasError is asked after text is made, since decoding sets it.
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = utf8(cp_base64DecodedData(base64).value_or(QByteArray()));
    return text.isEmpty() || utf8.hasError() ? std::nullopt : std::optional(text);
}

QByteArray CPMD5Digest(const QByteArray &data) { return QCryptographicHash::hash(data, QCryptographicHash::Md5); }

QString CPMD5HexDigest(const QByteArray &data) { return QString::fromLatin1(CPMD5Digest(data).toHex().toUpper()); }

std::optional<QString> CPMD5HexDigest(const QString &base64)
{
    const auto data = cp_base64DecodedData(base64);
    return data ? std::optional(CPMD5HexDigest(*data)) : std::nullopt;
}

QString safeStringValueForKey(const QJsonValue &object, const QString &key)
{
    const QJsonValue value = object[key];
    // Booleans, arrays, objects and missing values end as the empty default of toString.
    return value.isDouble() ? value.toVariant().toString() : value.toString("");
}

qint64 safeIntegerValueForKey(const QJsonValue &object, const QString &key)
{
    return object[key].toVariant().toLongLong();
}

std::optional<QJsonValue> safeObjectForKey(const QJsonValue &object, const QString &key)
{
    const QJsonValue value = object[key];
    return value.isNull() || value.isUndefined() ? std::nullopt : std::optional(value);
}
