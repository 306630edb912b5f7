#include "app/session/ApplyEntity.h"

#include "app/common/DateTexts.h"
#include "app/common/TextForm.h"

ApplyEntity ApplyEntity::withEntry(const QVariantMap &entry)
{
    const auto at = [&](const char *key) { return entry[key].toString().trimmed(); };
    return {.userid = at("id"),
            .name = at("full_name").isEmpty() ? at("name") : at("full_name"),
            .pic = at("pic"),
            .User_code = at("user_code"),
            .Respond = integerForm(entry["respond"]),
            .Create_time = dates::timeStamp(at("create_time")),
            .Respond_time = dates::timeStamp(at("Respond_time")),
            .msg = at("request_msg"),
            .record_id = at("record_id"),
            .groupId = at("groupId"),
            .groupname = at("groupname")};
}

QVariantMap ApplyEntity::groupEntry() const
{
    return {{"name", name},       {"user_code", User_code}, {"respond", Respond},
            {"request_msg", msg}, {"groupId", groupId},     {"groupname", groupname}};
}

// A service may keep the record when somebody asks anew.
bool ApplyEntity::operator==(const ApplyEntity &other) const
{
    return record_id == other.record_id && User_code == other.User_code && groupId == other.groupId
        && (isForGroup() || Create_time == other.Create_time);
}
