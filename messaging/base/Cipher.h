#pragma once

#include <QByteArray>
#include <QIODevice>
#include <QString>

#include <optional>

// AES with a 256-bit key, in the form that peers and stored files share: each block on its own, PKCS#7 padding.

/// Nothing when the key is shorter than 32 bytes, or when the data was not enciphered with it.
[[nodiscard]] std::optional<QByteArray> CPAES256EncryptWithKey(const QByteArray &data, const QByteArray &key);
[[nodiscard]] std::optional<QByteArray> CPAES256DecryptWithKey(const QByteArray &data, const QByteArray &key);

/// The same for a text that is kept in Base64; what fails is an empty text.
[[nodiscard]] QString CPAES256Base64EncryptWithKey(const QString &text, const QByteArray &key);
[[nodiscard]] QString CPAES256Base64DecryptWithKey(const QString &base64, const QByteArray &key);

/// The four under the key that peers and stored files share: "messagingKey" of the deployment's configuration.
[[nodiscard]] std::optional<QByteArray> CPAES256Encrypt(const QByteArray &data);
[[nodiscard]] std::optional<QByteArray> CPAES256Decrypt(const QByteArray &data);
[[nodiscard]] QString CPAES256Base64Encrypt(const QString &text);
[[nodiscard]] QString CPAES256Base64Decrypt(const QString &base64);

/// The same from one device to another, a piece at a time. What was written is worthless when they answer false.
[[nodiscard]] bool CPAES256Encrypt(QIODevice &from, QIODevice &to);
[[nodiscard]] bool CPAES256Decrypt(QIODevice &from, QIODevice &to);

/// The text in what was deciphered: some peers fill it up with zero bytes.
[[nodiscard]] QString decipheredText(const std::optional<QByteArray> &deciphered);
