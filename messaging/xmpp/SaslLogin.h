#pragma once

#include "messaging/xmpp/XMPPJID.h"

#include <QStringList>

#include <optional>

struct Gsasl;
struct Gsasl_session;

/// Proves a password to the server by the best mechanism that it offers.
class SaslLogin
{
public:
    /// Empty when none will do. PLAIN shows the password, so it is for an encrypted stream only.
    static QString choose(const QStringList &offered, bool isEncrypted);

    SaslLogin(const QString &mechanism, const XMPPJID &jid, const QString &password);
    ~SaslLogin();
    SaslLogin(const SaslLogin &) = delete;

    /// The answer to a challenge, both in Base64; the first challenge is empty. Nothing when the challenge is wrong.
    [[nodiscard]] std::optional<QString> step(const QString &challenge);
    /// Whether a server that says "success", perhaps with a last challenge, has proved what it had to.
    [[nodiscard]] bool accepts(const QString &success);

private:
    Gsasl *library = nullptr;
    Gsasl_session *session = nullptr;
    bool isComplete = false;
};
