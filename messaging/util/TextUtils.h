#pragma once

#include <QJsonValue>
#include <QString>

#include <optional>

// What the engine asks of texts and bytes beyond what QString and QByteArray do themselves.

/// "organisation#application"; either part may be empty.
[[nodiscard]] bool cp_isAppkey(const QString &text);

/// Chinese characters and nothing else.
[[nodiscard]] bool cp_isChinese(const QString &text);

/// Minutes, seconds and milliseconds: "01:15:500".
QString mmssmsFromTimeInterval(double seconds);

/// With a width, rounded down to whole groups of four, CR LF follows each line that whole groups fill.
QString cp_base64EncodedString(const QByteArray &data, qsizetype wrapWidth = 0);

/// What is no letter of Base64 is skipped. Nothing when no byte is left, or when the bytes of a text are not UTF-8.
[[nodiscard]] std::optional<QByteArray> cp_base64DecodedData(const QString &base64);
[[nodiscard]] std::optional<QString> cp_base64DecodedString(const QString &base64);

/// In upper case. Of a text it is the digest of the bytes that the text stands for in Base64.
QString CPMD5HexDigest(const QByteArray &data);
[[nodiscard]] std::optional<QString> CPMD5HexDigest(const QString &base64);

/// The service writes numbers as such or as texts. What is neither is an empty text, or 0.
QString safeStringValueForKey(const QJsonValue &object, const QString &key);
qint64 safeIntegerValueForKey(const QJsonValue &object, const QString &key);
