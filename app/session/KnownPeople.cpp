#include "app/session/KnownPeople.h"

#include "app/common/VUDFileHelper.h"
#include "app/common/views/BaseTableViewCell.h"
#include "app/common/views/CPRemarkImageView.h"
#include "app/net/XGAsyncRequestManager.h"

namespace {

constexpr char plainHead[] = "chatListCellHead.png";

MyBuddy personFrom(const QString &username, const QVariantMap &card, const char *picture)
{
    const QString name = card["full_name"].toString().trimmed();
    return {.user_code = username,
            .fullname = name.isEmpty() ? card["nick"].toString().trimmed() : name,
            .picture = card[picture].toString()};
}

}

void KnownPeople::ask(const QStringList &usernames)
{
    requests += hasFriends ? 1 : 2;
    if (!hasFriends)
        api().getStu_FriendAndClassCompleteBlock({this, [this](const Reply &reply) { keepFriends(reply); }});
    api().offlinefriendwithuser_code(usernames.join(','),
                                     {this, [=, this](const Reply &reply) { keepStrangers(usernames, reply); }});
}

void KnownPeople::keepFriends(const Reply &reply)
{
    hasFriends = reply.isAccepted();
    QVariantMap own = reply.results("own").toMap();
    own["nick"] = VUDFileHelper::userDefaults().text(keys::nick);
    const QString code = own["user_code"].toString();
    people[code] = personFrom(code, own, "head_pic");
    for (const MyBuddy &buddy : MyBuddy::listFrom(reply.response["results"]["detail"]))
        people[buddy.user_code] = buddy;
    endRequest();
}

void KnownPeople::keepStrangers(const QStringList &usernames, const Reply &reply)
{
    const QVariantMap cards = reply.results().toMap();
    for (const QString &username : usernames)
        if (!people.contains(username))
            people[username] = personFrom(username, cards[username].toMap(), "pic");
    endRequest();
}

void KnownPeople::endRequest()
{
    if (--requests == 0)
        emit loaded();
}

QString KnownPeople::searchedText(const QString &username) const
{
    return QStringList{username, nameOf(username), people.value(username).totalname()}.join('\n');
}

void KnownPeople::show(const QString &username, BaseTableViewCell &cell) const
{
    cell.fill(nameOf(username), plainHead, people.value(username).picture);
}

void KnownPeople::show(const QString &username, CPRemarkImageView &head) const
{
    head.setRemark(nameOf(username));
    head.setImage(plainHead, people.value(username).picture);
}
