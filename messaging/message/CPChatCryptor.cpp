#include "messaging/message/CPChatCryptor.h"

#include "messaging/base/Cipher.h"

QString ICPChatCryptor::encryptString(const QString &text, const CPMessage &message)
{
    return QString::fromLatin1(encryptData(text.toUtf8(), message).value_or(QByteArray()).toBase64());
}

QString ICPChatCryptor::decryptString(const QString &base64, const CPMessage &message)
{
    return decipheredText(decryptData(QByteArray::fromBase64(base64.toLatin1()), message));
}

std::optional<QByteArray> CPChatCryptor::encryptData(const QByteArray &data, const CPMessage &)
{
    return CPAES256Encrypt(data);
}

std::optional<QByteArray> CPChatCryptor::decryptData(const QByteArray &data, const CPMessage &)
{
    return CPAES256Decrypt(data);
}
