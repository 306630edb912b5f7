/*
 * Asks the service for cards and answers lookups from two sources, the shared list of friends
 * first and its own cards of strangers second. The counter joins the requests under way, so
 * loaded() comes once the last of them has ended.
 */
#include "app/session/KnownPeople.h"

#include "app/common/views/BaseTableViewCell.h"
#include "app/common/views/CPRemarkImageView.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Friends.h"

namespace {

constexpr char plainHead[] = "chatListCellHead.png";

MyBuddy personFrom(const QString &username, const QVariantMap &card)
{
    const QString name = card["full_name"].toString().trimmed();
    return {.user_code = username,
            .fullname = name.isEmpty() ? card["nick"].toString().trimmed() : name,
            .picture = card["pic"].toString()};
}

}

void KnownPeople::ask(const QStringList &usernames)
{
    ++requests;
    // With the friends still unknown, the counter goes from 0 to 2, and loaded() waits for both
    // answers, in whatever order they come.
    if (!Friends::shared().areKnown()) {
        ++requests;
        Friends::shared().load({this, [this](const Reply &) { endRequest(); }});
    }
    const auto answered = [=, this](const Reply &reply) {
        const QVariantMap cards = reply.results().toMap();
        for (const QString &username : usernames)
            if (reply.isAccepted() || !strangers.contains(username))
                strangers[username] = personFrom(username, cards[username].toMap());
        endRequest();
    };
    api().offlinefriendwithuser_code(usernames.join(','), {this, answered});
}

MyBuddy KnownPeople::find(const QString &username) const
{
    return Friends::shared().find(username).value_or(strangers.value(username));
}

void KnownPeople::endRequest()
{
    if (--requests == 0)
        emit loaded();
}

QString KnownPeople::searchedText(const QString &username) const
{
    return QStringList{username, nameOf(username), find(username).totalname()}.join('\n');
}

void KnownPeople::show(const QString &username, BaseTableViewCell &cell) const
{
    cell.fill(nameOf(username), plainHead, find(username).picture);
}

void KnownPeople::show(const QString &username, CPRemarkImageView &head) const
{
    head.setRemark(nameOf(username));
    head.setImage(plainHead, find(username).picture);
}
