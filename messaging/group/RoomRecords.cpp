#include "messaging/group/RoomRecords.h"

#include "messaging/base/TextUtils.h"
#include "messaging/config/CPUsernameConverter.h"

namespace {

// The description by which the service marks a room whose members appear under nicknames.
constexpr QLatin1String anonymousMark("true");

// The service writes truth values as such or as texts.
bool truth(const QJsonValue &value) { return value.toVariant().toBool(); }

QString firstOf(const QJsonObject &object, const char *key, const char *otherKey)
{
    return safeStringValueForKey(object, object.contains(key) ? key : otherKey);
}

}

std::optional<XMPPRoomOccupantChirpa> roomOccupantFromDictionary(const QJsonObject &entry)
{
    for (const char *affiliation : {"owner", "admin", "member", "outcast", "none"})
        if (const QString username = safeStringValueForKey(entry, affiliation); !username.isEmpty())
            return XMPPRoomOccupantChirpa{CPUsernameConverter::username2Key(username), affiliation, ""};
    return {};
}

QMap<QString, QList<XMPPRoomOccupantChirpa>> roomOccupantMapFromDictionaries(const QJsonArray &entries)
{
    QMap<QString, QList<XMPPRoomOccupantChirpa>> occupants;
    for (const QJsonValue &entry : entries)
        if (const auto occupant = roomOccupantFromDictionary(entry.toObject()))
            occupants[occupant->affiliation] << *occupant;
    return occupants;
}

std::optional<XMPPRoomRoughInfo> XMPPRoomRoughInfo::roomRoughInfoFromDictionary(const QJsonObject &group)
{
    if (group.isEmpty())
        return {};
    XMPPRoomRoughInfo room;
    room.roomJid = CPUsernameConverter::groupId2Key(safeStringValueForKey(group, "groupid"));
    room.roomOwner = CPUsernameConverter::username2Key(safeStringValueForKey(group, "owner")).section('@', 0, 0);
    room.roomSubject = safeStringValueForKey(group, "groupname");
    room.roomDescription = safeStringValueForKey(group, "description");
    room.maxUsers = safeIntegerValueForKey(group, "maxusers");
    room.occupantsCount = safeIntegerValueForKey(group, "affiliations_count");
    room.onlineOccupantsCount = 1;
    room.isPublic = truth(group["public"]);
    room.isMemberByDefault = true;
    room.isMembersOnly = truth(group["membersonly"]);
    room.isAllowInvite = truth(group["allowinvites"]);
    room.isAllowPrivateMessage = room.roomDescription == anonymousMark;
    return room;
}

XMPPRoomRoughInfo XMPPRoomRoughInfo::generateRoughInfoFromIQ(const XMPPElement &answer)
{
    const XMPPElement &query = answer.child("query");
    QStringList features;
    for (const XMPPElement &feature : query.childrenNamed("feature"))
        features << feature.attribute("var");
    QMap<QString, QString> fields;
    for (const XMPPElement &field : query.child("x", "jabber:x:data").childrenNamed("field"))
        fields[field.attribute("var")] = field.child("value").text;

    XMPPRoomRoughInfo room;
    room.roomJid = answer.attribute("from");
    room.roomSubject = query.child("identity").attribute("name");
    const auto count = [&](const char *name) { return std::max(fields[name].toLongLong(), 0ll); };
    room.roomDescription = fields["muc#roominfo_description"];
    room.roomOwner = fields["muc#roominfo_owner"];
    room.maxUsers = count("muc#roominfo_maxusers");
    room.occupantsCount = count("muc#roominfo_affiliations");
    room.onlineOccupantsCount = count("muc#roominfo_occupants");
    room.isAllowPrivateMessage = room.roomDescription == anonymousMark;
    room.isMembersOnly = features.contains("muc_membersonly");
    room.isPublic = features.contains("muc_public");
    room.isAllowInvite = features.contains("muc_allowinvites");
    room.isMemberByDefault = !features.contains("muc_open");
    return room;
}

CPGroupStyle XMPPRoomRoughInfo::groupStyle() const
{
    if (!isPublic)
        return isAllowInvite ? CPGroupStyle::MembersInvite : CPGroupStyle::OwnerInvites;
    if (isAllowPrivateMessage)
        return CPGroupStyle::Anonymous;
    return isMembersOnly ? CPGroupStyle::ApprovalJoin : CPGroupStyle::FreeJoin;
}

QList<XMPPGroupRoughInfo> groupRoughInfoListFromDictionaries(const QJsonArray &entries)
{
    QList<XMPPGroupRoughInfo> groups;
    for (const QJsonValue &entry : entries) {
        const QJsonObject group = entry.toObject();
        if (const QString id = firstOf(group, "id", "groupid"); !id.isEmpty())
            groups << XMPPGroupRoughInfo{CPUsernameConverter::groupId2Key(id), firstOf(group, "name", "groupname"),
                                         safeStringValueForKey(group, "owner")};
    }
    return groups;
}

QMap<QString, QString> XMPPChatroomConfigInfo::formFields() const
{
    const auto number = [](qint64 value) { return QString::number(value); };
    return {
        {"muc#roomconfig_roomname", muc_roomconfig_roomname},
        {"muc#roomconfig_roomdesc", muc_roomconfig_roomdesc},
        {"muc#roomconfig_persistentroom", number(is_muc_roomconfig_persistentroom)},
        {"muc#roomconfig_publicroom", number(is_muc_roomconfig_publicroom)},
        {"public_list", number(is_public_list)},
        {"muc#roomconfig_passwordprotectedroom", number(is_muc_roomconfig_passwordprotectedroom)},
        {"muc#roomconfig_roomsecret", muc_roomconfig_roomsecret},
        {"muc#roomconfig_maxusers", number(muc_roomconfig_maxusers)},
        {"muc#roomconfig_whois", muc_roomconfig_whois},
        {"muc#roomconfig_membersonly", number(is_muc_roomconfig_membersonly)},
        {"muc#roomconfig_moderatedroom", number(is_muc_roomconfig_moderatedroom)},
        {"members_by_default", number(is_members_by_default)},
        {"muc#roomconfig_changesubject", number(is_muc_roomconfig_changesubject)},
        {"allow_private_messages", number(is_allow_private_message)},
        {"allow_private_messages_from_visitors", allow_private_messages_from_visitors},
        {"allow_query_users", number(is_allow_query_users)},
        {"muc#roomconfig_allowinvites", number(is_muc_roomconfig_allowinvites)},
        {"muc#roomconfig_allowvisitorstatus", number(is_muc_roomconfig_allowvisitorstatus)},
        {"muc#roomconfig_allowvisitornickchange", number(is_muc_roomconfig_allowvisitornickchange)},
    };
}
