#include "messaging/group/RoomRecords.h"

#include "messaging/core/CPUsernameConverter.h"
#include "messaging/util/TextUtils.h"

#include <QSet>

namespace {

/// The description by which the service marks a room whose members appear under nicknames.
constexpr QLatin1String anonymousMark("true");

/// The service writes truth values as such or as texts.
bool truth(const QJsonValue &value) { return value.toVariant().toBool(); }

QString firstOf(const QJsonObject &object, const char *key, const char *otherKey)
{
    return safeStringValueForKey(object, object.contains(key) ? key : otherKey);
}

}

QMap<QString, QList<XMPPRoomOccupantChirpa>> roomOccupantMapFromDictionaries(const QJsonArray &entries)
{
    QMap<QString, QList<XMPPRoomOccupantChirpa>> occupants;
    for (const QJsonValue &entry : entries) {
        for (const char *affiliation : {"owner", "admin", "member", "outcast", "none"}) {
            if (const QString username = entry[QLatin1String(affiliation)].toString(); !username.isEmpty())
                occupants[affiliation] << XMPPRoomOccupantChirpa{CPUsernameConverter::username2Key(username),
                                                                 affiliation, ""};
        }
    }
    return occupants;
}

std::optional<XMPPRoomRoughInfo> XMPPRoomRoughInfo::roomRoughInfoFromDictionary(const QJsonObject &group)
{
    if (group.isEmpty())
        return {};
    XMPPRoomRoughInfo room;
    room.roomJid = CPUsernameConverter::groupId2Key(safeStringValueForKey(group, "groupid"));
    room.roomOwner = CPUsernameConverter::username2Key(group["owner"].toString()).section('@', 0, 0);
    room.roomSubject = group["groupname"].toString();
    room.roomDescription = group["description"].toString();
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

XMPPRoomRoughInfo XMPPRoomRoughInfo::generateRoughInfoFromIQ(QXmlStreamReader &stanza)
{
    XMPPRoomRoughInfo room;
    room.roomJid = stanza.attributes().value("from").toString();
    QSet<QString> features;
    QMap<QString, QString> fields;
    QString field;
    for (int depth = 1; depth > 0 && !stanza.atEnd();) {
        stanza.readNext();
        depth += stanza.isStartElement() - stanza.isEndElement();
        if (!stanza.isStartElement())
            continue;
        const QXmlStreamAttributes attributes = stanza.attributes();
        if (stanza.name() == u"identity" && room.roomSubject.isEmpty()) {
            room.roomSubject = attributes.value("name").toString();
        } else if (stanza.name() == u"feature") {
            features << attributes.value("var").toString();
        } else if (stanza.name() == u"field" && stanza.namespaceUri() == u"jabber:x:data") {
            field = attributes.value("var").toString();
        } else if (stanza.name() == u"value") {
            fields[field] = stanza.readElementText(QXmlStreamReader::SkipChildElements);
            --depth;
        }
    }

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
                                         group["owner"].toString()};
    }
    return groups;
}

XMPPChatroomConfigInfo::XMPPChatroomConfigInfo()
    : QMap({
          {"muc#roomconfig_roomname", ""},
          {"muc#roomconfig_roomdesc", ""},
          {"muc#roomconfig_persistentroom", "1"},
          {"muc#roomconfig_publicroom", "0"},
          {"public_list", "1"},
          {"muc#roomconfig_passwordprotectedroom", "0"},
          {"muc#roomconfig_roomsecret", ""},
          {"muc#roomconfig_maxusers", "500"},
          {"muc#roomconfig_whois", "moderators"},
          {"muc#roomconfig_membersonly", "1"},
          {"muc#roomconfig_moderatedroom", "1"},
          {"members_by_default", "1"},
          {"muc#roomconfig_changesubject", "1"},
          {"allow_private_messages", "0"},
          {"allow_private_messages_from_visitors", "nobody"},
          {"allow_query_users", "1"},
          {"muc#roomconfig_allowinvites", "1"},
          {"muc#roomconfig_allowvisitorstatus", "0"},
          {"muc#roomconfig_allowvisitornickchange", "0"},
      })
{
}
