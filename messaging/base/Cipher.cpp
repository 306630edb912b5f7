/*
 * Runs AES-256 in ECB mode through OpenSSL, in both directions, over pieces of 64 KiB from one
 * device to another. Byte arrays are wrapped in buffers to take the same path, and texts add UTF-8
 * and Base64 around it. The forms without a key argument fetch the configured one at each call.
 */
#include "messaging/base/Cipher.h"

#include "platform/base/Configuration.h"

#include <QBuffer>

#include <openssl/evp.h>

#include <memory>

namespace {

// Of a longer key only the first 32 bytes count.
constexpr qsizetype keySize = 32;

bool run(bool encrypting, QIODevice &from, QIODevice &to, const QByteArray &key)
{
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                  &EVP_CIPHER_CTX_free);
    const auto bytes = [](const char *data) { return reinterpret_cast<const uchar *>(data); };
    // The size is checked first, because OpenSSL gets a bare pointer and would read past the end
    // of a shorter key.
    if (key.size() < keySize
        || !EVP_CipherInit_ex(context.get(), EVP_aes_256_ecb(), nullptr, bytes(key.constData()), nullptr, encrypting))
        return false;
    // An update can give out more than it was fed, as it may complete a block held back earlier;
    // hence the room for one more.
    char piece[1 << 16], result[sizeof piece + EVP_MAX_BLOCK_LENGTH];
    auto *out = reinterpret_cast<uchar *>(result);
    int size = 0;
    // A read gives 0 at the end and a negative count on failure, which must not pass for the end.
    for (qint64 count; (count = from.read(piece, sizeof piece)) != 0;)
        if (count < 0 || !EVP_CipherUpdate(context.get(), out, &size, bytes(piece), int(count))
            || to.write(result, size) != size)
            return false;
    // Adds the padding, or checks and removes it. A wrong key may show only here, after earlier
    // pieces have been written.
    return EVP_CipherFinal_ex(context.get(), out, &size) && to.write(result, size) == size;
}

std::optional<QByteArray> run(bool encrypting, QByteArray data, const QByteArray &key)
{
    QBuffer from(&data), to;
    from.open(QIODevice::ReadOnly);
    to.open(QIODevice::WriteOnly);
    return run(encrypting, from, to, key) ? std::optional(to.data()) : std::nullopt;
}

QByteArray defaultKey() { return configuration::text("messagingKey").toUtf8(); }

}

std::optional<QByteArray> CPAES256EncryptWithKey(const QByteArray &data, const QByteArray &key)
{
    return run(true, data, key);
}

std::optional<QByteArray> CPAES256DecryptWithKey(const QByteArray &data, const QByteArray &key)
{
    return run(false, data, key);
}

QString CPAES256Base64EncryptWithKey(const QString &text, const QByteArray &key)
{
    // Empty only on failure: even an empty text becomes one block of padding, 16 bytes or 24
    // characters.
    return QString::fromLatin1(CPAES256EncryptWithKey(text.toUtf8(), key).value_or(QByteArray()).toBase64());
}

QString CPAES256Base64DecryptWithKey(const QString &base64, const QByteArray &key)
{
    return decipheredText(CPAES256DecryptWithKey(QByteArray::fromBase64(base64.toLatin1()), key));
}

std::optional<QByteArray> CPAES256Encrypt(const QByteArray &data) { return CPAES256EncryptWithKey(data, defaultKey()); }

std::optional<QByteArray> CPAES256Decrypt(const QByteArray &data) { return CPAES256DecryptWithKey(data, defaultKey()); }

QString CPAES256Base64Encrypt(const QString &text) { return CPAES256Base64EncryptWithKey(text, defaultKey()); }

QString CPAES256Base64Decrypt(const QString &base64) { return CPAES256Base64DecryptWithKey(base64, defaultKey()); }

bool CPAES256Encrypt(QIODevice &from, QIODevice &to) { return run(true, from, to, defaultKey()); }

bool CPAES256Decrypt(QIODevice &from, QIODevice &to) { return run(false, from, to, defaultKey()); }

QString decipheredText(const std::optional<QByteArray> &deciphered)
{
    QByteArray text = deciphered.value_or(QByteArray());
    // Removed before decoding, since fromUtf8 would keep them as characters; zero bytes inside the
    // text stay.
    while (text.endsWith('\0'))
        text.chop(1);
    return QString::fromUtf8(text);
}
