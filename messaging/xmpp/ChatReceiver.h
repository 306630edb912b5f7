#pragma once

#include "messaging/xmpp/XMPPChatdata.h"

#include <QStringList>

class XMPPManager;

/// Finds out what a message stanza is, and has the link tell it.
class ChatReceiver
{
public:
    explicit ChatReceiver(XMPPManager &link) : link(link) {}

    void receive(const XMPPElement &message);
    void forgetRecentId(const QString &id) { recentIds.removeAll(id); }
    void forgetRecentIds() { recentIds.clear(); }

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
    qint64 lastTimestamp = -1;
    int sameTimestampCount = 0;
};
