#pragma once

#include "messaging/base/Clock.h"
#include "messaging/xmpp/XMPPElement.h"
#include "platform/base/WorkQueue.h"
#include "tests/support/waitFor.h"

/// A chat server for bad days: it lets any password in, and from then on only records what it is sent and says what
/// the test tells it to. It runs on a thread of its own and has one connection at a time.
///
///     ScriptedPeer peer;
///     peer.configure();
///     ... log in, send ...
///     peer.say("<message type='error' id='" + peer.next("message").id().toUtf8() + "'><error code='408'/></message>");
class ScriptedPeer
{
public:
    struct Script {
        bool offersTls = true;
        /// Whom its certificate is made out to.
        QByteArray name = "localhost";
        /// The one way to log in that it offers; it asks for no proof of the password, and gives none.
        QByteArray mechanism = "PLAIN";
        /// What it answers to a request for compression; empty when it offers none.
        QByteArray compression = {};
        /// The condition with which it refuses the password, such as "not-authorized".
        QByteArray refusal = {};
        /// Takes connections and never says a word.
        bool isSilent = false;
    };

    ScriptedPeer();
    ~ScriptedPeer();

    /// For the connections to come.
    void follow(const Script &script);
    /// What it answers, on its own thread, to each stanza after the login.
    void answerWith(std::function<QByteArray(const XMPPElement &stanza)> answer);

    quint16 port() const;
    /// Sends the engine here, and lets it trust the peer's certificates.
    void configure() const;

    void say(const QByteArray &xml);
    /// Past the compression.
    void sayRaw(const QByteArray &bytes);
    /// Breaks the connection without a word.
    void cut();
    /// From now on nothing arrives on the connection, as when a break has made it wait; new ones are well.
    void hang();
    /// Whether connections are refused.
    void refuse(bool isRefusing);

    /// The next stanza of that name that the test has not taken yet; waits for it. Without a name when none comes.
    XMPPElement next(const QString &name);
    /// Every stanza after a login, and every byte since the start, deciphered and unfolded.
    QList<XMPPElement> stanzas(const QString &name) const;
    QByteArray heard() const;
    int connections() const;

private:
    class Server;
    mutable WorkQueue queue{"scripted peer"};
    std::unique_ptr<Server> server;
    QHash<QString, qsizetype> taken;
};

/// Waits while the engine's clock runs ahead in steps.
[[nodiscard]] bool runClockUntil(const std::function<bool()> &condition, Clock::Duration step);
