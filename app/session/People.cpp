/*
 * Gathers names and pictures of people from the friends list, from single cards and from what is
 * stored on disk, and answers lookups from that at once. want() queues user names, ask() sends
 * them in batches, and keep() or keepCards() puts the answers into known. Each answer for the
 * present student emits changed(), which also makes store() write the record and the conversations
 * anew. While a name is awaited it reads as empty, for at most two seconds, and then the user name
 * stands in. clear() starts over with each student.
 */
#include "app/session/People.h"

#include "app/common/VUDFileHelper.h"
#include "app/common/views/BaseTableViewCell.h"
#include "app/common/views/CPRemarkImageView.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Notifications.h"
#include "app/session/Session.h"
#include "messaging/Chirpa.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/message/CPAnonymousHelper.h"
#include "platform/base/Background.h"
#include "platform/base/Folders.h"

#include <QJsonDocument>

namespace {

using namespace std::chrono_literals;

constexpr char plainHead[] = "chatListCellHead.png";
constexpr std::chrono::seconds freshness = 1min;
constexpr std::chrono::seconds longestWait = 2s;
constexpr int mostBeside = 50;           // a few screens
constexpr int longestRecord = 2'000'000; // it grows with every stranger in a chat room, and then begins anew

// Each account has a record of its own, named after the user name.
QString recordPath()
{
    return DirectoryUtils::storeDir() + "/" + DirectoryUtils::safeName(settings().text(keys::username)) + ".people";
}

QByteArray recordOf(const QHash<QString, MyBuddy> &people)
{
    QJsonArray entries;
    for (const MyBuddy &person : people)
        entries.append(person.entry());
    return QJsonDocument(entries).toJson(QJsonDocument::Compact);
}

QString nickOf(const QString &username) { return CPAnonymousHelper::parseAnonymousChatter(username).nick; }

// What a conversation has kept of the person.
QString stored(const QString &username, const char *field)
{
    const CPConversationPtr conversation = Conversations::sharedInstance().conversationForChatter(username);
    return conversation ? conversation->ext()[QLatin1String(field)].toString() : QString();
}

}

People &People::shared()
{
    static People people;
    return people;
}

People::People()
{
    recall();
    patience.setSingleShot(true);
    patience.callOnTimeout(this, &People::ask);
    connect(&Notifications::instance(), &Notifications::studentChanged, this, &People::clear);
    // The mark goes first: it tells store() that the record is out of date even when no
    // conversation differs.
    connect(this, &People::changed, this, [this] {
        isRecorded = false;
        store();
    });
    // A conversation or group that turns up later has to get its stored names as well.
    connect(&Conversations::sharedInstance(), &Conversations::didUpdateConversationList, this, &People::store);
    connect(&Chirpa::sharedInstance().groups, &GroupEvents::didUpdateGroupList, this, &People::store);
}

QString People::authorOf(const CPMessage &message)
{
    if (!message.isGroup())
        return message.from();
    const QString name = message.groupSenderName(), groupId = message.conversationChatter();
    const CPGroupPtr group =
        message.messageType() == CPMessageType::GroupChat ? CPGroup::groupWithId(groupId) : nullptr;
    // In an anonymous group the author becomes a made-up chatter of group id and name, except for
    // the account itself. The group is looked up for group chats alone, so names in chat rooms
    // stay as they are.
    const bool isMasked = group && group->groupSetting().groupStyle == CPGroupStyle::Anonymous;
    return isMasked && name != message.account() ? CPAnonymousHelper::generateChatterWithGroupID(groupId, name) : name;
}

QString People::lastNameOf(const QString &username) const
{
    // A known person without names yields the user name here, so the result is empty only for
    // somebody who is not known, has nothing stored and bears no anonymous nick.
    if (const auto person = known.find(username); person != known.end())
        return person->totalname();
    const QString name = stored(username, "totalname");
    return name.isEmpty() ? nickOf(username) : name;
}

QString People::nameOf(const QString &username) const
{
    const QString name = lastNameOf(username);
    // An empty name tells the screen that an answer may still come; showing the user name at once
    // would make it flicker.
    return name.isEmpty() && !isAwaited(username) ? username : name;
}

QString People::ownNameOf(const QString &username) const
{
    // This works on a copy, so the note name stays in known. For somebody unknown the result is
    // empty.
    MyBuddy person = known.value(username);
    person.note_name.clear();
    return person.totalname();
}

bool People::isAwaited(const QString &username) const
{
    return awaited.contains(username) && lastNameOf(username).isEmpty();
}

QString People::pictureOf(const QString &username) const
{
    const auto person = known.find(username);
    return person == known.end() ? stored(username, "pic") : person->picture;
}

QString People::searchedText(const QString &username) const
{
    return QStringList{username, nameOf(username), known.value(username).nickname}.join('\n');
}

void People::show(const QString &username, BaseTableViewCell &cell) const
{
    cell.fill(nameOf(username), plainHead, pictureOf(username));
}

void People::show(const QString &username, CPRemarkImageView &head) const
{
    head.setRemark(nameOf(username));
    head.setImage(plainHead, pictureOf(username));
}

// Asking

void People::want(const QStringList &usernames, const Listener<People> &told)
{
    QStringList others;
    for (const QString &username : usernames) {
        // Skips whoever was asked for already and anonymous chatters, whose nick is part of the
        // chatter itself.
        if (username.isEmpty() || asked.contains(username) || !nickOf(username).isEmpty())
            continue;
        asked << username;
        others << username;
    }
    if (!others.isEmpty())
        await(others);
    wanted << others;
    // The listener is queued even when nobody new has to be asked for; ask() then tells it on its
    // next run.
    if (told.owner)
        waiting << Waiting{usernames, told};
    askSoon();
}

void People::await(const QStringList &usernames)
{
    awaited.unite({usernames.begin(), usernames.end()});
    QTimer::singleShot(longestWait, this, [=, this] {
        // When all the names have come in, there is nothing to redraw. Otherwise the waiting ends
        // here, and nameOf() changes from empty to the user name.
        if (std::ranges::none_of(usernames, std::bind_front(&People::isAwaited, this)))
            return;
        awaited.subtract({usernames.begin(), usernames.end()});
        emit changed();
        tellWhoWaits();
    });
}

void People::withNameOf(const QString &username, const Listener<QString> &tell)
{
    const QString name = lastNameOf(username);
    if (name.isEmpty())
        return want({username}, {tell.owner, [=](const People &people) { tell(people.nameOf(username)); }});
    // A name from the disk may be old, so the card is wanted too, while the caller gets the
    // present name without waiting.
    want({username});
    tell(name);
}

void People::askSoon()
{
    // The timer of 0 ms lets all calls of one turn of the event loop gather in wanted and share a
    // request.
    if (!wanted.isEmpty() || !waiting.isEmpty())
        QTimer::singleShot(0, this, &People::ask);
}

// One request at a time: the list of friends makes most others needless. Beside one that hangs goes one for a few
// without a name: what seems to hang may be that list on a narrow line, and more would take the few connections to the
// service from all else.
void People::ask()
{
    tellWhoWaits();
    // patience runs for two seconds from the first request. Until then nothing goes beside it, and
    // after that one more may, but not a third.
    if (requests > 1 || (requests == 1 && patience.isActive()))
        return;
    QStringList usernames = std::exchange(wanted, {});
    // Those without a name move to the front and at most 50 of them go out. Of 70 wanted, 60 of
    // them nameless, 50 are asked for and 20 stay in wanted.
    if (requests > 0) {
        const auto others = std::ranges::stable_partition(
            usernames, [this](const QString &username) { return lastNameOf(username).isEmpty(); });
        const auto count = std::min<qsizetype>(others.begin() - usernames.begin(), mostBeside);
        wanted = usernames.mid(count);
        usernames.resize(count);
    }
    if (usernames.isEmpty())
        return;
    api().offlinefriendwithuser_code(usernames.join(','),
                                     whileStudentStays([=, this](const Reply &reply) { keepCards(usernames, reply); }));
}

void People::tellWhoWaits()
{
    const auto stillWaits = [this](const Waiting &each) {
        return std::ranges::any_of(each.usernames, std::bind_front(&People::isAwaited, this));
    };
    const auto ready = std::ranges::stable_partition(waiting, stillWaits);
    // The ready ones are copied and taken out before the calls, because a listener may call want()
    // and so alter waiting.
    const QList<Waiting> told(ready.begin(), ready.end());
    waiting.erase(ready.begin(), ready.end());
    for (const Waiting &each : told)
        each.told(*this);
}

// A late answer about the last student's people changes nothing.
Completion People::whileStudentStays(const std::function<void(const Reply &)> &take)
{
    if (requests++ == 0)
        patience.start(longestWait);
    return {this, [=, this, asker = student](const Reply &reply) {
                // clear() has set the count to 0 already, so an answer for an earlier student must
                // return before it is lowered.
                if (asker != student)
                    return;
                --requests;
                take(reply);
                emit changed();
                askSoon();
            }};
}

void People::load(const Completion &done)
{
    if (!session::isSignedIn())
        return done(Reply(Reply::Failure::Cancelled));
    // Set when asking and not when answered, so that refresh() starts no second load meanwhile. A
    // refusal takes it back.
    fresh.setRemainingTime(freshness);
    const Completion answered = whileStudentStays([this, number = ++loads](const Reply &reply) {
        if (!reply.isAccepted())
            fresh = {};
        else if (number == loads)
            keep(reply);
    });
    // The list is updated before the caller hears of it. The caller is told even when the answer
    // came too late to count.
    api().getStu_FriendAndClassCompleteBlock({this, [=](const Reply &reply) {
                                                  answered(reply);
                                                  done(reply);
                                              }});
}

void People::refresh()
{
    if (fresh.hasExpired())
        load();
}

// Keeping

void People::keep(const Reply &reply)
{
    const bool hadList = std::exchange(isLoaded, true);
    if (const QVariantMap own = reply.results("own").toMap(); !own.isEmpty()) {
        settings().set(keys::own, own);
        keepOwn(own);
    }
    if (const QList<MyBuddy> friends = MyBuddy::listFrom(reply.response["results"]["detail"]); !friends.isEmpty())
        listed = friends;
    // A first answer without anybody leaves the note names recalled from disk; any other clears
    // them, and the loop below brings back those of present friends.
    if (hadList || !listed.isEmpty())
        for (MyBuddy &person : known) // a note name ends with the friendship, also with the last one
            person.note_name.clear();
    // Everybody else may be asked for again from here on, and those whose request failed are
    // queued anew.
    asked.clear();
    wanted << std::exchange(missed, {});
    for (const MyBuddy &buddy : listed) {
        known[buddy.user_code] = buddy;
        asked << buddy.user_code;
    }
    // At this point asked holds just the friends, whose cards came with the list. With A and B
    // wanted and A a friend, B remains and is then marked as asked, so that want() does not queue
    // B twice.
    wanted.removeIf([this](const QString &username) { return asked.contains(username); });
    asked.unite({wanted.begin(), wanted.end()});
}

void People::keepOwn(const QVariantMap &card)
{
    const QString username = settings().text(keys::username), name = card["full_name"].toString().trimmed();
    known[username] = {.user_code = username,
                       .fullname = name.isEmpty() ? settings().text(keys::nick) : name,
                       .picture = card["head_pic"].toString()};
}

void People::recall()
{
    if (!session::isSignedIn())
        return;
    // A record of 2,000,000 bytes or more is passed over, and the next store() replaces it with
    // whoever is known by then.
    if (const QByteArray record = folders::readFile(recordPath()); record.size() < longestRecord)
        for (const MyBuddy &person : MyBuddy::listFrom(QJsonDocument::fromJson(record).array()))
            known[person.user_code] = person;
    // The own card comes after the record, so it wins over an older entry there.
    if (const QVariantMap own = settings().value(keys::own).toMap(); !own.isEmpty())
        keepOwn(own);
}

void People::keepCards(const QStringList &usernames, const Reply &reply)
{
    // The waiting ends whatever the answer is, so that a refusal shows user names and no blanks.
    awaited.subtract({usernames.begin(), usernames.end()});
    if (!reply.isAccepted()) {
        fresh = {};
        // They stay in asked, so want() passes them over until an accepted friends list queues
        // them again.
        missed << usernames;
        return;
    }
    const QVariantMap cards = reply.results().toMap();
    for (const QString &username : usernames) {
        const QVariantMap card = cards[username].toMap();
        if (card.isEmpty())
            continue;
        MyBuddy &person = known[username]; // a note name stays
        person.user_code = username;
        person.fullname = card["full_name"].toString().trimmed();
        person.nickname = card["nick"].toString().trimmed();
        person.picture = card["pic"].toString();
    }
}

void People::remove(const QString &username)
{
    // known keeps the person, so that old messages still show a name.
    if (listed.removeIf([&](const MyBuddy &buddy) { return buddy.user_code == username; }))
        emit changed();
}

void People::change(const MyBuddy &buddy)
{
    const auto isSame = [&](const MyBuddy &other) { return other.user_code == buddy.user_code; };
    std::ranges::replace_if(listed, isSame, buddy);
    known[buddy.user_code] = buddy;
    emit changed();
}

void People::clear()
{
    // Answers under way compare this number and find themselves outdated.
    ++student;
    requests = 0;
    isLoaded = false;
    fresh = {};
    listed.clear();
    known.clear();
    asked.clear();
    wanted.clear();
    awaited.clear();
    missed.clear();
    waiting.clear();
    // Comes after the clearing, and reads the record of whoever is signed in now.
    recall();
    emit changed();
}

// What a start without a network will show.
void People::store()
{
    // One write at a time; what changes meanwhile is picked up when it ends.
    if (isStoring || !session::ownsMessaging())
        return;
    QHash<QString, CPGroupPtr> groups;
    for (const CPGroupPtr &group : Chirpa::sharedInstance().groups.groupList())
        groups[group->groupId] = group;

    QList<std::pair<CPConversationPtr, QJsonObject>> changes;
    for (const CPConversationPtr &conversation : Conversations::sharedInstance().conversations()) {
        const QString chatter = conversation->chatter();
        const QJsonObject before = conversation->ext();
        QJsonObject ext = before;
        const CPMessageType type = conversation->conversationType();
        // The type is checked beside the id, so that a person and a group of the same name are not
        // mixed up.
        if (const CPGroupPtr group = groups.value(chatter); group && type == CPMessageType::GroupChat) {
            ext["groupSubject"] = group->groupSubject();
            ext["isPublic"] = group->isPublic();
        } else if (known.contains(chatter) && type == CPMessageType::Chat) {
            ext["totalname"] = nameOf(chatter);
            ext["pic"] = pictureOf(chatter);
            ext["user_code"] = chatter;
            ext["mypic"] = pictureOf(settings().text(keys::username));
        }
        // Unchanged conversations are left out, which also lets the call that follows each write
        // come to an end.
        if (ext != before)
            changes.emplace_back(conversation, ext);
    }
    if (changes.isEmpty() && isRecorded)
        return;
    // Marked before the write begins: a changed() during it clears isRecorded again, and the
    // closing store() then writes once more.
    isStoring = isRecorded = true;
    // The path and the people are copied here, so a change of student during the write cannot mix
    // two accounts.
    const auto write = [changes, path = recordPath(), people = known] {
        for (const auto &[conversation, ext] : changes)
            conversation->setExt(ext);
        return folders::writeFile(path, recordOf(people));
    };
    inBackground(write, this, [this](bool) {
        isStoring = false;
        store(); // what was told meanwhile
    });
}
