#pragma once

#include "messaging/people/CPGroup.h"
#include "messaging/xmpp/XMPPElement.h"

#include <QJsonArray>
#include <QJsonObject>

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

/// An entry of a REST answer is one name under its affiliation: {"member": "bob"}. Nothing for any other.
std::optional<XMPPRoomOccupantChirpa> roomOccupantFromDictionary(const QJsonObject &entry);

/// The members in such an answer, by affiliation.
QMap<QString, QList<XMPPRoomOccupantChirpa>> roomOccupantMapFromDictionaries(const QJsonArray &entries);

/// One entry of an affiliation list.
struct XMPPRoomOccupantData {
    QString jid;
    QString affiliation;
};

/// The summary of one room.
struct XMPPRoomRoughInfo {
    /// From an entry of a REST answer; nothing when it is empty.
    static std::optional<XMPPRoomRoughInfo> roomRoughInfoFromDictionary(const QJsonObject &group);

    /// From the answer to a disco#info request.
    static XMPPRoomRoughInfo generateRoughInfoFromIQ(const XMPPElement &answer);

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

    /// A list in a REST answer does not tell these.
    QString groupDescription = {};
    bool isPublic = false;
    bool isMemberByDefault = false;
    bool isMembersOnly = false;
    bool isAllowInvite = false;
};

/// Entries without an id are left out.
QList<XMPPGroupRoughInfo> groupRoughInfoListFromDictionaries(const QJsonArray &entries);

/// What the configuration form of a new room is filled with.
struct XMPPChatroomConfigInfo {
    /// The values as the form wants them, by the names of its fields.
    QMap<QString, QString> formFields() const;

    QString muc_roomconfig_roomname;
    QString muc_roomconfig_roomdesc;
    bool is_muc_roomconfig_persistentroom = true;
    bool is_muc_roomconfig_publicroom = false;
    bool is_public_list = true;
    bool is_muc_roomconfig_passwordprotectedroom = false;
    QString muc_roomconfig_roomsecret;
    qint64 muc_roomconfig_maxusers = 500;
    QString muc_roomconfig_whois = "moderators";
    bool is_muc_roomconfig_membersonly = true;
    bool is_muc_roomconfig_moderatedroom = true;
    bool is_members_by_default = true;
    bool is_muc_roomconfig_changesubject = true;
    bool is_allow_private_message = false;
    bool is_muc_private_message = false;
    QString allow_private_messages_from_visitors = "nobody";
    bool is_allow_query_users = true;
    bool is_muc_roomconfig_allowinvites = true;
    bool is_muc_roomconfig_allowvisitorstatus = false;
    bool is_muc_roomconfig_allowvisitornickchange = false;
};
