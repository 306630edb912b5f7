#pragma once

#include "messaging/xmpp/XMPPElement.h"

#include <QMap>

namespace muc {

inline const QString base = "http://jabber.org/protocol/muc", user = base + "#user", admin = base + "#admin",
                     owner = base + "#owner", forms = "jabber:x:data",
                     discoInfo = "http://jabber.org/protocol/disco#info",
                     discoItems = "http://jabber.org/protocol/disco#items";

/// The codes of the "status" children of a presence or a notice.
QList<int> statusCodes(const XMPPElement &stanza);
/// Whether such a stanza says that its room is no more.
bool tellsOfDestruction(const XMPPElement &stanza);

}

/// What is said to the room of one group or chat room: multi-user chat (XEP-0045) as the service speaks it. People are
/// named by their user names. An IQ's id ends in a tag that tells its purpose.
class XMPPRoom
{
public:
    explicit XMPPRoom(const QString &groupId);

    /// A second child tells the server which of the two is meant.
    XMPPElement joinRoomUsingNickname(const QString &nickname, const XMPPElement &history = {},
                                      const QString &password = {}) const;
    XMPPElement createRoomWithNickname(const QString &nickname) const;
    XMPPElement changeNickname(const QString &nickname) const;
    XMPPElement leaveRoom(const QString &nickname) const;

    XMPPElement fetchConfigurationForm(const QString &tag = {}) const;
    /// Submits the form of that answer, with new values for those fields that it has with a value.
    XMPPElement configureRoomUsingOptions(const XMPPElement &answer, const QMap<QString, QString> &values,
                                          const QString &tag = {}) const;
    static bool hasField(const XMPPElement &answer, const QString &name);
    XMPPElement destroyRoom() const;

    XMPPElement kickOccupants(const QStringList &names) const;
    /// For groups that anybody may join: two requests, of which the second is answered for both.
    std::pair<XMPPElement, XMPPElement> kickOccupantsWithUsername(const QStringList &names) const;
    XMPPElement blockOccupants(const QStringList &names) const;
    XMPPElement unblockOccupants(const QStringList &names) const;
    XMPPElement changeAffiliation(const QString &affiliation, const QStringList &names) const;
    XMPPElement editRoomPrivileges(const QList<XMPPElement> &items, const QString &id) const;

    /// Alone, or as one step on the way through all lists.
    XMPPElement fetchOccupantsByAffiliation(const QString &affiliation, bool isAlone) const;
    XMPPElement fetchRoomInfoWithOccupants(bool withOccupants) const;
    XMPPElement searchRoom() const;

    XMPPElement inviteUser(const QString &name, const QString &message) const;
    XMPPElement sendApplyJoinFrom(const XMPPJID &me, const QString &owner, const QString &roomName,
                                  const QString &message) const;
    XMPPElement changeRoomSubject(const XMPPJID &me, const QString &subject) const;
    XMPPElement sendMessageWithBody(const QString &body) const;

    const XMPPJID roomJID;

private:
    XMPPElement query(const QString &type, const QString &id, const QString &xmlns,
                      const QList<XMPPElement> &children = {}) const;
};
