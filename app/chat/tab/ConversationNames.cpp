#include "app/chat/tab/ConversationNames.h"

#include "app/net/XGAsyncRequestManager.h"
#include "messaging/Chirpa.h"
#include "platform/base/Background.h"

void ConversationNames::complete(const QList<CPConversationPtr> &conversations)
{
    QHash<QString, QJsonObject> joined;
    for (const CPGroupPtr &group : Chirpa::sharedInstance().groups.groupList())
        joined[group->groupId] = {{"groupSubject", group->groupSubject()}, {"isPublic", group->isPublic()}};

    QList<CPConversationPtr> people;
    Entries groups;
    for (const CPConversationPtr &conversation : conversations) {
        const QString chatter = conversation->chatter();
        const QJsonObject ext = conversation->ext(), group = joined.value(chatter);
        if (awaited.contains(chatter) || unknown.contains(chatter))
            continue;
        if (!conversation->isGroup() && !ext.contains("totalname"))
            people.append(conversation);
        else if (!group.isEmpty()
                 && (ext["groupSubject"] != group["groupSubject"] || ext["isPublic"] != group["isPublic"]))
            groups.append({conversation, group});
    }
    ask(people);
    keep(groups);
}

QJsonObject ConversationNames::extOf(const QJsonObject &info)
{
    if (info.isEmpty())
        return {};
    const bool hasName = !info["full_name"].toString().trimmed().isEmpty();
    QJsonObject ext{{"totalname", info[hasName ? "full_name" : "nick"].toString()}};
    for (const char *key : {"pic", "user_code", "mypic"})
        if (info.contains(key))
            ext[key] = info[key];
    return ext;
}

void ConversationNames::ask(const QList<CPConversationPtr> &people)
{
    if (people.isEmpty())
        return;
    QStringList chatters;
    for (const CPConversationPtr &person : people) {
        chatters.append(person->chatter());
        awaited.insert(person->chatter());
    }
    chatters.sort();
    const auto answered = [this, people](const Reply &reply) {
        const QJsonObject results = reply.isAccepted() ? reply.response["results"].toObject() : QJsonObject();
        Entries found;
        for (const CPConversationPtr &person : people) {
            awaited.remove(person->chatter());
            if (const QJsonObject ext = extOf(results[person->chatter()].toObject()); !ext.isEmpty())
                found.append({person, ext});
            else
                unknown.insert(person->chatter());
        }
        keep(found);
    };
    api().offlinefriendwithuser_code(chatters.join(','), {this, answered});
}

void ConversationNames::keep(const Entries &entries)
{
    if (entries.isEmpty())
        return;
    for (const auto &[conversation, fields] : entries)
        awaited.insert(conversation->chatter());
    const auto store = [entries] {
        for (const auto &[conversation, fields] : entries) {
            QJsonObject ext = conversation->ext();
            for (const QString &key : fields.keys())
                ext[key] = fields[key];
            conversation->setExt(ext);
        }
        return entries;
    };
    inBackground(store, this, [this](const Entries &stored) {
        for (const auto &[conversation, fields] : stored)
            awaited.remove(conversation->chatter());
        emit changed();
    });
}
