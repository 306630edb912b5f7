/*
 * Keeps two collections: the friends of the latest list, and everybody met since the last clear(),
 * so that find() can still name a friend who was removed. load() numbers its requests, and the
 * latest answer goes to keep() or to notLoaded(). Screens follow through changed().
 */
#include "app/session/Friends.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Session.h"

Friends &Friends::shared()
{
    static Friends friends;
    return friends;
}

std::optional<MyBuddy> Friends::find(const QString &username) const
{
    const auto known = met.find(username);
    return known == met.end() ? std::nullopt : std::optional(*known);
}

void Friends::load(const Completion &done)
{
    if (!session::isSignedIn())
        return done(Reply(Reply::Failure::Cancelled));
    const auto answered = [this, done, asked = ++version](const Reply &reply) {
        // An outdated answer changes nothing here, but its caller still hears of it.
        if (asked == version)
            reply.isAccepted() ? keep(reply) : emit notLoaded(reply);
        done(reply);
    };
    api().getStu_FriendAndClassCompleteBlock({this, answered});
}

void Friends::keep(const Reply &reply)
{
    isLoaded = true;
    if (const QVariantMap own = reply.results("own").toMap(); !own.isEmpty())
        keepOwn(own);
    // An empty list may also mean that the answer held none, so the present friends stay.
    if (const QList<MyBuddy> listed = MyBuddy::listFrom(reply.response["results"]["detail"]); !listed.isEmpty())
        friends = listed;
    for (const MyBuddy &buddy : friends)
        met[buddy.user_code] = buddy;
    emit changed();
}

void Friends::keepOwn(const QVariantMap &card)
{
    UserDefaults &settings = VUDFileHelper::userDefaults();
    settings.set(keys::own, card);
    const QString code = card["user_code"].toString(), name = card["full_name"].toString().trimmed();
    met[code] = {.user_code = code,
                 .fullname = name.isEmpty() ? settings.text(keys::nick) : name,
                 .picture = card["head_pic"].toString()};
}

void Friends::remove(const QString &username)
{
    // The entry in met stays on purpose.
    if (friends.removeIf([&](const MyBuddy &buddy) { return buddy.user_code == username; }))
        emit changed();
}

void Friends::change(const MyBuddy &buddy)
{
    const auto isSame = [&](const MyBuddy &other) { return other.user_code == buddy.user_code; };
    // This replaces a listed friend and adds nobody; met takes the card either way.
    std::ranges::replace_if(friends, isSame, buddy);
    met[buddy.user_code] = buddy;
    emit changed();
}

void Friends::clear()
{
    // An answer under way now carries an old number and cannot fill the lists again.
    ++version;
    isLoaded = false;
    friends.clear();
    met.clear();
    emit changed();
}
