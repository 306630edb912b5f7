#pragma once

#include "messaging/xmpp/XMPPChatdata.h"

#include <QHash>
#include <QStringList>

class XMPPManager;

/// Finds out what a message stanza is, and has the link tell it.
class ChatReceiver
{
public:
    explicit ChatReceiver(XMPPManager &link) : link(link) {}

    void receive(const XMPPElement &message);
    /// The chat with the id is kept, or refused for good. Answers the receipts of its duplicates, which are due now.
    QList<XMPPElement> settle(const QString &id) { return underWay.take(id); }
    void forget(const QString &id)
    {
        underWay.remove(id);
        recentIds.removeAll(id);
    }
    void forgetAll()
    {
        underWay.clear();
        recentIds.clear();
    }

private:
    /// Answers the chat that is still to be told, if the stanza is one.
    std::optional<XMPPChatdata> route(const XMPPElement &message);
    std::optional<XMPPChatdata> fromPerson(const XMPPElement &message);
    std::optional<XMPPChatdata> fromGroup(const XMPPElement &message);
    bool isDuplicatedMessage(const XMPPElement &message);
    qint64 madeDistinct(qint64 timestamp);

    XMPPManager &link;
    /// The oldest first.
    QStringList recentIds;
    /// Of each chat that was told and is not settled yet, the receipts of its duplicates: the server must not forget
    /// it before it is kept.
    QHash<QString, QList<XMPPElement>> underWay;
    qint64 lastTimestamp = -1;
    int sameTimestampCount = 0;
};
