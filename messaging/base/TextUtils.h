#pragma once

#include <QJsonValue>
#include <QStringList>

#include <optional>

// What the engine asks of texts and bytes.

/// "organisation#application"; either part may be empty.
[[nodiscard]] bool cp_isAppkey(const QString &text);

/// Chinese characters and nothing else.
[[nodiscard]] bool cp_isChinese(const QString &text);

inline bool cp_isNonexistence(const QString &text) { return text.isEmpty(); }
inline bool cp_isBlank(const QString &text) { return text.trimmed().isEmpty(); }
inline bool cp_contains(const QString &text, const QString &part) { return text.contains(part); }

/// Without white space and line breaks at the start, at the end, or at both.
QString cp_trimLeft(const QString &text);
QString cp_trimRight(const QString &text);
inline QString cp_trim(const QString &text) { return text.trimmed(); }
inline constexpr auto &cp_trimWhiteSpace = cp_trim, &cp_stringByStrippingWhitespace = cp_trim;

/// Empty pieces count. Only the first finds no piece in an empty text.
inline QStringList cp_splitOnChar(const QString &text, QChar c)
{
    return text.isEmpty() ? QStringList() : text.split(c);
}
inline QStringList cp_splitByDelimeter(const QString &text, const QString &delimiter) { return text.split(delimiter); }

/// Up to, and without, the second position.
inline QString cp_substringFrom(const QString &text, qsizetype from, qsizetype to) { return text.left(to).mid(from); }

/// Minutes, seconds and milliseconds: "01:15:500".
QString mmssmsFromTimeInterval(double seconds);

/// With a width, rounded down to whole groups of four, CR LF follows each line that whole groups fill.
QString cp_base64EncodedString(const QByteArray &data, qsizetype wrapWidth = 0);

/// What is no letter of Base64 is skipped. Nothing when no byte is left, or when the bytes of a text are not UTF-8.
[[nodiscard]] std::optional<QByteArray> cp_base64DecodedData(const QString &base64);
[[nodiscard]] std::optional<QString> cp_base64DecodedString(const QString &base64);

QByteArray CPMD5Digest(const QByteArray &data);

/// In upper case. Of a text it is the digest of the bytes that the text stands for in Base64.
QString CPMD5HexDigest(const QByteArray &data);
[[nodiscard]] std::optional<QString> CPMD5HexDigest(const QString &base64);

/// The service writes numbers as such or as texts. What is neither is an empty text, or 0.
QString safeStringValueForKey(const QJsonValue &object, const QString &key);
qint64 safeIntegerValueForKey(const QJsonValue &object, const QString &key);

/// Nothing for a null too.
std::optional<QJsonValue> safeObjectForKey(const QJsonValue &object, const QString &key);
