#pragma once

#include "messaging/group/CPGroup.h"

#include <QJsonArray>
#include <QJsonObject>
#include <QXmlStreamReader>

#include <optional>

/// What rooms look like to the servers that run them. Groups and chat rooms are rooms; their addresses are those that
/// CPUsernameConverter makes.

/// Somebody in a room, as the servers report it.
struct XMPPRoomOccupantChirpa {
    QString jid;
    /// "owner", "admin", "member", "outcast" or "none".
    QString affiliation;
    QString groupNick;

    /// The same user, from whichever device.
    bool operator==(const XMPPRoomOccupantChirpa &other) const
    {
        return jid.section('/', 0, 0) == other.jid.section('/', 0, 0);
    }
};

/// The members in a REST answer, by affiliation. Each entry is one name under one affiliation: {"member": "bob"}.
QMap<QString, QList<XMPPRoomOccupantChirpa>> roomOccupantMapFromDictionaries(const QJsonArray &entries);

/// The summary of one room.
struct XMPPRoomRoughInfo {
    /// From an entry of a REST answer; nothing when it is empty.
    static std::optional<XMPPRoomRoughInfo> roomRoughInfoFromDictionary(const QJsonObject &group);

    /// From the answer to a disco#info request: the reader stands at the start of the iq.
    static XMPPRoomRoughInfo generateRoughInfoFromIQ(QXmlStreamReader &stanza);

    CPGroupStyle groupStyle() const;

    QString roomJid;
    QString roomOwner;
    QString roomSubject;
    QString roomDescription;
    qint64 maxUsers = 0;
    qint64 occupantsCount = 0;
    qint64 onlineOccupantsCount = 0;
    bool isPublic = false;
    bool isMemberByDefault = false;
    bool isMembersOnly = false;
    bool isAllowInvite = false;
    /// Members appear under nicknames.
    bool isAllowPrivateMessage = false;
};

/// One entry of a list of groups or chat rooms.
struct XMPPGroupRoughInfo {
    QString groupJid;
    QString groupSubject;
    QString owner;
};

/// Entries without an id are left out.
QList<XMPPGroupRoughInfo> groupRoughInfoListFromDictionaries(const QJsonArray &entries);

/// What the configuration form of a new room is filled with: values by the names of the form's fields.
struct XMPPChatroomConfigInfo : QMap<QString, QString> {
    XMPPChatroomConfigInfo();
};
