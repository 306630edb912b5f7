#pragma once

#include "messaging/xmpp/XMPPManager.h"

#include <QPointer>

#include <map>

/// Brings each IQ that comes in to whoever asked for it, or to a handler, or answers it. It lives on the link's queue.
class IQRouter
{
public:
    explicit IQRouter(XMPPManager &link) : link(link) {}
    ~IQRouter() { abandonRequests(); }

    /// The answer is given exactly once.
    void request(const XMPPElement &iq, Clock::Duration timeout, XMPPManager::Answer answered);
    void addHandler(const QPointer<const QObject> &owner, XMPPManager::IQHandler handler);

    void receive(const XMPPElement &iq);
    /// No answer can come any more.
    void abandonRequests();

private:
    struct Request {
        XMPPJID asked;
        XMPPManager::Answer answered;
        Alarm timeout;
    };
    struct Handler {
        QPointer<const QObject> owner;
        XMPPManager::IQHandler takes;
    };

    void finish(const QString &id, const XMPPElement &answer);
    bool isFrom(const XMPPJID &asked, const XMPPElement &answer) const;
    void answerByOurselves(const XMPPElement &iq);

    XMPPManager &link;
    std::map<QString, Request> requests;
    QList<Handler> handlers;
};
