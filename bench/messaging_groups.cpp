// What many groups and contacts cost a login, and whether listed groups leave anything behind. The chat server only
// lets the account in and tells its roster, so that the time is the client's.

#include "bench/compare.h"
#include "messaging/Chirpa.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/CPUsernameConverter.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "service/LocalService.h"
#include "tests/support/ScriptedPeer.h"

#include <QCoreApplication>
#include <QTemporaryDir>

#include <malloc.h>

namespace {

// Compares the login of an account that has 200 groups and 1,000 contacts stored with that of an
// account for which none were fetched, then lists 10,000 public groups five times and watches the
// heap. The groups come from routes set on a local service, the contacts from a scripted peer in
// the place of the chat server. logins() fetches everything once beforehand, so that the timed
// logins find it in the database. The client is configured before registering, and the peer and
// the routes are ready before the first login.
constexpr int groupCount = 200, memberCount = 40, contactCount = 1000, listedCount = 10'000;
const QString popular = "stu10001", lonely = "stu10003";

Chirpa &engine() { return Chirpa::sharedInstance(); }

void require(bool holds, const char *what)
{
    if (!holds)
        qFatal("%s failed", what);
}

QJsonArray entries(int first, int count)
{
    QJsonArray list;
    for (int id = first; id < first + count; ++id)
        list.append(QJsonObject{{"id", QString::number(id)}, {"name", QString("学习小组 %1").arg(id)}});
    return list;
}

void serveGroups(LocalService &service)
{
    const QString root = "/" + CPConfigManager::shareManager().urlAppkey() + "/";
    service.serve(root + "users/" + popular + "/joined_chatgroups", [](auto &) {
        return service::json({{"data", entries(1, groupCount)}});
    });
    service.serve(root + "chatgroups/", [](auto &) {
        QJsonArray members;
        for (int i = 0; i < memberCount; ++i)
            members.append(QString("stu2%1").arg(i));
        return service::json({{"data", QJsonArray{QJsonObject{{"owner", "tea20001"}, {"member", members}}}}});
    });
    // Never the same groups twice, so that whatever is kept of them adds up.
    service.serve(root + "publicchatgroups", [next = std::make_shared<int>(1000)](const service::Request &request) {
        // The cursor is the number of groups listed so far; a missing one reads as 0. With a limit
        // of 500 and the cursor 9500, end is 10,000, which is not below listedCount, so the answer
        // names no further page. The ids come from next instead, which runs on through all rounds.
        const int limit = request["limit"].toInt(), end = request["cursor"].toInt() + limit;
        return service::json(
            {{"data", entries(*next += limit, limit)}, {"cursor", end < listedCount ? QString::number(end) : ""}});
    });
}

QByteArray roster(const XMPPElement &request)
{
    // The request's own query is filled and sent back under the request's id, by which XMPP
    // matches an answer to its question.
    XMPPElement query = request.child("query", "jabber:iq:roster");
    if (!query)
        return {};
    for (int i = 0; i < contactCount; ++i) {
        const QString address = CPUsernameConverter::username2Key(QString("stu3%1").arg(i));
        query.add(XMPPElement("item").set("jid", address).set("subscription", "both"));
    }
    return XMPPElement::iq("result", {}, request.id()).add(query).toXml();
}

/// As far as the application goes before it shows the conversations.
void logIn(const QString &account)
{
    CPChatManager &chat = engine().chatManager;
    chat.logoffWithUnbindDeviceToken(false);
    require(chat.loginWithUsername(account, "im-" + account.mid(3)).info && !chat.loadDataFromDatabase(), "logging in");
    // Work that the login has put off to the event loop is done here, so that it counts towards
    // the login's time.
    QCoreApplication::processEvents();
}

void logins()
{
    // Whatever the first login of an account costs is spent here, before the comparison. The
    // popular account comes second, because the fetches below are made for whoever is logged in.
    logIn(lonely);
    logIn(popular);
    const double first = seconds([] {
        require(engine().groups.fetchMyGroupsList().value.size() == groupCount, "fetching the groups");
        require(engine().contacts.fetchBuddyList().value.size() == contactCount, "fetching the contacts");
    });
    std::printf("fetching and storing them the first time: %.1f ms\n", first * 1000);
    for (const CPGroupPtr &group : engine().groups.groupList())
        require(!engine().groups.fetchGroupInfo(group->groupId).error, "fetching the members");
    compare(
        "login, 200 groups and 1,000 contacts", [] { logIn(popular); }, [] { logIn(lonely); });
}

void listing(LocalService &service)
{
    // Large blocks are mapped on their own and are missing from uordblks; hblkhd adds them.
    const auto kilobytes = [] { return (mallinfo2().uordblks + mallinfo2().hblkhd) / 1024; };
    for (int round = 1; round <= 5; ++round) {
        QList<CPGroupPtr> listed;
        const double time = seconds([&] { listed = engine().groups.fetchAllPublicGroups().value; });
        require(listed.size() == listedCount, "listing");
        // Measured while listed still holds the groups. Then the list goes, and the service's
        // record of requests with it, which would otherwise grow in each round and look like
        // something the client keeps. A second figure that rises from round to round shows what is
        // left behind.
        const std::size_t held = kilobytes();
        listed = {};
        service.forgetRequests();
        std::printf("10,000 public groups, round %d: %.0f ms; heap %zu kB, and %zu kB when they are dropped\n", round,
                    time * 1000, held, kilobytes());
    }
}

}

int main(int argc, char **argv)
{
    const QTemporaryDir home;
    folders::setRoot(home.path());
    QCoreApplication application(argc, argv);
    LocalService service;
    service.configureClient();
    require(!engine().registerSDKWithAppKey(configuration::text("messagingAppKey")), "registering");
    ScriptedPeer peer;
    peer.configure();
    peer.answerWith(roster);
    serveGroups(service);

    logins();
    listing(service);
    engine().chatManager.logoffWithUnbindDeviceToken(false);
}
