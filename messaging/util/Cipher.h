#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

/// AES with a 256-bit key, in the form that peers and stored files share: each block on its own, PKCS#7 padding.
namespace cipher {

/// The key that peers and stored files share, from the deployment's configuration.
QByteArray defaultKey();

/// Nothing when the key is shorter than 32 bytes.
[[nodiscard]] std::optional<QByteArray> encrypt(const QByteArray &data, const QByteArray &key = defaultKey());

/// Nothing when the data was not enciphered with the key.
[[nodiscard]] std::optional<QByteArray> decrypt(const QByteArray &data, const QByteArray &key = defaultKey());

/// The same for a text kept in Base64, under the default key; what cannot be deciphered is an empty text.
[[nodiscard]] QString encryptText(const QString &text);
[[nodiscard]] QString decryptText(const QString &base64);

/// The text in what was deciphered: some peers fill it up with zero bytes.
[[nodiscard]] QString plainText(const std::optional<QByteArray> &deciphered);

}
