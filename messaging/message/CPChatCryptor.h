#pragma once

#include "messaging/message/CPMessage.h"

#include <QIODevice>

#include <optional>

/// Enciphers the text and the files of messages that require it, and deciphers them. The application may put its own in
/// place of the default; the message tells such a cryptor whose key to take.
class ICPChatCryptor
{
public:
    virtual ~ICPChatCryptor() = default;

    [[nodiscard]] virtual std::optional<QByteArray> encryptData(const QByteArray &data, const CPMessage &message) = 0;
    [[nodiscard]] virtual std::optional<QByteArray> decryptData(const QByteArray &data, const CPMessage &message) = 0;

    /// Unless a cryptor knows better, a file passes through memory as a whole.
    [[nodiscard]] virtual bool encryptFile(QIODevice &from, QIODevice &to, const CPMessage &message);
    [[nodiscard]] virtual bool decryptFile(QIODevice &from, QIODevice &to, const CPMessage &message);

    /// A text travels enciphered in Base64. Empty when it can't be enciphered or deciphered.
    [[nodiscard]] QString encryptString(const QString &text, const CPMessage &message);
    [[nodiscard]] QString decryptString(const QString &base64, const CPMessage &message);
};

/// The default: one key for all, from the deployment's configuration.
class CPChatCryptor final : public ICPChatCryptor
{
public:
    std::optional<QByteArray> encryptData(const QByteArray &data, const CPMessage &message) override;
    std::optional<QByteArray> decryptData(const QByteArray &data, const CPMessage &message) override;
    bool encryptFile(QIODevice &from, QIODevice &to, const CPMessage &message) override;
    bool decryptFile(QIODevice &from, QIODevice &to, const CPMessage &message) override;
};
