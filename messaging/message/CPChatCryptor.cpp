#include "messaging/message/CPChatCryptor.h"

#include "messaging/base/Cipher.h"

namespace {

bool write(const std::optional<QByteArray> &data, QIODevice &to) { return data && to.write(*data) == data->size(); }

}

bool ICPChatCryptor::encryptFile(QIODevice &from, QIODevice &to, const CPMessage &message)
{
    return write(encryptData(from.readAll(), message), to);
}

bool ICPChatCryptor::decryptFile(QIODevice &from, QIODevice &to, const CPMessage &message)
{
    return write(decryptData(from.readAll(), message), to);
}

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

bool CPChatCryptor::encryptFile(QIODevice &from, QIODevice &to, const CPMessage &) { return CPAES256Encrypt(from, to); }

bool CPChatCryptor::decryptFile(QIODevice &from, QIODevice &to, const CPMessage &) { return CPAES256Decrypt(from, to); }
