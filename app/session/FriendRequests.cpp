/*
 * Holds friend requests from the service's answers and applications to groups from the settings,
 * and shows them as one list. Local edits go through change(): one to an application is written to
 * the settings at once, one to a friend request is applied, put into unlisted and replayed on
 * later answers until the service's list agrees. The version number tells the latest load from
 * those before it. An accepted answer and an edit both end in recount(), which updates the setting
 * before it tells the listeners.
 */
#include "app/session/FriendRequests.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Notifications.h"
#include "app/session/People.h"
#include "app/session/Session.h"
#include "app/session/Student.h"

namespace {

constexpr int betweenNews = 3000;

QString applicationsKey() { return "GroupApplications_" + settings().text(keys::username); }

QList<ApplyEntity> entitiesOf(const QVariantList &entries)
{
    QList<ApplyEntity> entities;
    for (const QVariant &entry : entries)
        entities << ApplyEntity::withEntry(entry.toMap());
    return entities;
}

}

FriendRequests &FriendRequests::shared()
{
    static FriendRequests requests;
    return requests;
}

FriendRequests::FriendRequests()
{
    news.setSingleShot(true);
    news.callOnTimeout(this, [this] {
        rest.setRemainingTime(betweenNews);
        load();
    });
    connect(&Notifications::instance(), &Notifications::red_news, this, &FriendRequests::loadSoon);
    connect(&Notifications::instance(), &Notifications::loadFriendListData, this, [this] { load(); });
}

void FriendRequests::loadSoon()
{
    // The rest starts out expired, so the first news is loaded without a wait, and later ones are
    // gathered. News at 0 ms loads; news at 1000 ms starts the timer with the 2000 ms that are
    // left; more at 2000 ms joins that wait.
    if (!news.isActive())
        news.start(int(rest.remainingTime()));
}

int FriendRequests::untreatedCount() const
{
    return int(std::ranges::count(dataSource(), ApplyEntity::Untreated, &ApplyEntity::Respond));
}

void FriendRequests::load(const Completion &done)
{
    if (!student::isSignedIn())
        return done(Reply(Reply::Failure::Cancelled));
    loadApplications();
    // The number is taken before the request goes out, so a later load or clear() outdates this
    // answer. Its caller is told all the same.
    const auto answered = [this, done, asked = ++version](const Reply &reply) {
        if (reply.isAccepted() && asked == version) {
            ofFriends = entitiesOf(reply.rows());
            // The edits run in the order in which they were made. One that finds nothing to change
            // is in the service's list already and is dropped.
            unlisted.removeIf([this](const Edit &edit) { return !edit(ofFriends); });
            recount();
        }
        done(reply);
    };
    api().stu_WillFrinedsCompleteBlock({this, answered});
}

void FriendRequests::loadApplications() { ofGroups = entitiesOf(settings().value(applicationsKey()).toList()); }

void FriendRequests::addNewApply(const ApplyEntity &application)
{
    if (session::isMessagingOfAnother())
        return;
    change(application, [&](QList<ApplyEntity> &list) {
        list.removeAll(application);
        list.prepend(application);
        return true;
    });
}

bool FriendRequests::beginAnswer(const ApplyEntity &request)
{
    const bool isFirst = !inAnswer.contains(request);
    if (isFirst)
        inAnswer << request;
    return isFirst;
}

void FriendRequests::setAnswer(const ApplyEntity &request, ApplyEntity::Answer answer)
{
    // The edit captures copies because unlisted may keep it long after this call has returned.
    change(request, [=](QList<ApplyEntity> &list) {
        const qsizetype index = list.indexOf(request);
        // A request that is gone or answered counts as no change, which also ends the replay.
        const bool isOpen = index >= 0 && list[index].Respond == ApplyEntity::Untreated;
        if (isOpen)
            list[index].Respond = answer;
        return isOpen;
    });
    if (answer == ApplyEntity::Accepted && !request.isForGroup())
        People::shared().load();
}

void FriendRequests::remove(const ApplyEntity &request)
{
    change(request, [request](QList<ApplyEntity> &list) { return list.removeOne(request); });
}

void FriendRequests::change(const ApplyEntity &request, const Edit &edit)
{
    if (!student::isSignedIn())
        return;
    if (request.isForGroup()) {
        loadApplications(); // one that waited at the server comes before the first load
        edit(ofGroups);
        QVariantList entries;
        for (const ApplyEntity &application : ofGroups)
            entries << application.groupEntry();
        settings().set(applicationsKey(), entries);
    } else {
        edit(ofFriends);
        unlisted << edit;
        load(); // one that is under way would bring back what was
    }
    recount();
}

// The applications stay in the settings under their account's key, where its next load finds them.
void FriendRequests::clear()
{
    ++version;
    ofFriends.clear();
    ofGroups.clear();
    unlisted.clear();
    inAnswer.clear();
    student = std::make_unique<QObject>();
    settings().remove(keys::addFriend);
    emit changed();
}

void FriendRequests::recount()
{
    const int count = untreatedCount();
    settings().set(keys::addFriend, count > 0);
    emit changed();
    if (count == 0)
        emit Notifications::instance().applycountIsEmpty();
}
