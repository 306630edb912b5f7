#pragma once

#include "messaging/config/CPConfigManager.h"
#include "messaging/xmpp/XMPPManager.h"
#include "tests/support/ScriptedPeer.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;

/// A link, and all that it has told.
struct ObservedLink : XMPPManager {
    ObservedLink()
    {
        connect(this, &XMPPManager::didLoginWithInfo, &listener,
                [this](const auto &, const auto &error) { logins << (error ? error->errorCode : 0); });
        const auto note = [this](auto signal, const char *name) {
            connect(this, signal, &listener, [=, this] { events << name; });
        };
        note(&XMPPManager::xmppDidLogoff, "logoff");
        note(&XMPPManager::xmppDidLoginFromOtherDevice, "elsewhere");
        note(&XMPPManager::xmppDidRemovedFromServer, "removed");
        note(&XMPPManager::xmppDidDisconnect, "disconnect");
        note(&XMPPManager::xmppWillReconnect, "will reconnect");
        note(&XMPPManager::xmppDidReconnect, "reconnect");
        collect(&XMPPManager::didReceiveMessage, chats);
        collect(&XMPPManager::didMessageSendSuccess, confirmations);
        collect(&XMPPManager::didMessageSendFailure, failures);
        collect(&XMPPManager::didReceiveHasReadResponse, reads);
        collect(&XMPPManager::didReceiveHasDeliveredResponse, deliveries);
    }

    template <typename T>
    void collect(void (XMPPManager::*signal)(const T &), QList<T> &all)
    {
        connect(this, signal, &listener, [&all](const T &one) { all << one; });
    }

    /// The code of its error, 0 when it worked.
    qint64 logIn(const QString &jid, const QString &password)
    {
        const qsizetype before = logins.size();
        EXPECT_EQ(loginWithJid(jid, password), std::nullopt);
        return waitFor([&] { return logins.size() > before; }) ? logins.last() : -1;
    }

    bool tells(const char *event, int times = 1)
    {
        return waitFor([&] { return events.count(event) >= times; });
    }

    /// Whatever the link was asked and whatever was due is done, and what it told has arrived.
    void settle()
    {
        queue().sync([] {});
        QCoreApplication::processEvents();
    }

    QList<qint64> logins;
    QStringList events;
    QList<XMPPChatdata> chats;
    QList<XMPPReceiptResp> confirmations, reads, deliveries;
    QList<XMPPElement> failures;
    QObject listener;
};

template <typename T>
bool reaches(const QList<T> &list, qsizetype size)
{
    return waitFor([&] { return list.size() >= size; });
}

inline void PrintTo(const QByteArray &bytes, std::ostream *out) { *out << bytes.constData(); }
inline void PrintTo(const QString &text, std::ostream *out) { *out << text.toStdString(); }

/// A link at a scripted peer.
class AtAPeer : public testing::Test
{
protected:
    AtAPeer()
    {
        config.sdkConfig = CPSDKConfigModel::load();
        config.loginInfo = CPLoginInfo();
        peer.configure();
    }

    qint64 logIn() { return link.logIn("Org#App_Alice@localhost", "secret"); }

    CPConfigManager &config = CPConfigManager::shareManager();
    ScriptedPeer peer;
    ObservedLink link;
};
