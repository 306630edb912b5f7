/*
 * Turns the roster and presence stanzas of the link into signals, and requests about contacts into
 * stanzas. One object, fetching, is both the alarm of a running fetch and the receiver for what
 * runs on the link's queue. The answer to a fetch is handled as it comes, while pushes and
 * presences are put behind it with inTurn(), so signals keep the order of arrival. What has been
 * heard is merged into known and groups, which clear() empties.
 */
#include "messaging/contacts/XMPPRoster.h"

#include "messaging/xmpp/Addresses.h"

#include <QDateTime>

namespace {

const QString roster = "jabber:iq:roster", acceptanceMarker = "[resp:true]";
constexpr std::chrono::seconds fetchTimeout{60};

XMPPBuddyData entryOf(const XMPPElement &item)
{
    using enum CPBuddyFollowState;
    static const QHash<QString, CPBuddyFollowState> states{{"to", To}, {"from", From}, {"both", Both}};
    const CPBuddyFollowState state = states.value(item.attribute("subscription"), None);
    // A request can be open beside a subscription the other way: "from" with "ask" gives From and
    // pending. "remove" or an unknown word gives None.
    const bool isPending = (state == None || state == From) && item.attribute("ask") == u"subscribe";
    XMPPBuddyData entry{{addresses::userOf(XMPPJID(item.attribute("jid"))), state, isPending}, item.attribute("name")};
    for (const XMPPElement &group : item.childrenNamed("group"))
        entry.groups << group.text;
    return entry;
}

}

// The alarm is made on the queue, so it belongs to that thread and what is connected through it
// runs there, one piece after another.
XMPPRoster::XMPPRoster(XMPPManager &link) : link(link), fetching(link.queue().sync([] { return new Alarm; }))
{
    link.handleIQs(fetching, [this](const XMPPElement &iq) { return takesPush(iq); });
    connect(&link, &XMPPManager::streamDidReceivePresence, fetching, [this](auto &it) { didReceivePresence(it); });
    connect(&link, &XMPPManager::streamDidClose, fetching, [this] {
        if (fetching->isSet())
            emit didLoseFetch();
        fetching->cancel();
    });
}

// Whatever it has on the queue ends here. At the end of the program the queue has ended before.
XMPPRoster::~XMPPRoster()
{
    // Deleted on its own thread, between two pieces of work, because these use this roster.
    if (fetching->thread()->isRunning())
        link.queue().sync([this] { delete fetching; });
}

// Behind what is on its way through the queue.
void XMPPRoster::inTurn(std::function<void()> work)
{
    // Queued even when called on that thread already, where a direct call would overtake what is
    // waiting.
    QMetaObject::invokeMethod(fetching, std::move(work), Qt::QueuedConnection);
}

CPOutcome XMPPRoster::fetchRoster(const QString &version)
{
    return link.queue().sync([&]() -> CPOutcome {
        if (fetching->isSet())
            return errors::HasFetchedBuddyList;
        if (!link.isConnected())
            return errors::ServerNotReachable;
        // The alarm doubles as the mark of a running fetch. If it goes off, the fetch ends with
        // what is known instead of leaving its caller waiting.
        fetching->set(fetchTimeout, [this] { emit isUpToDate(false); });
        link.request(
            XMPPElement::iq("get").add(XMPPElement("query", roster).set("ver", version)), fetching,
            [this](const XMPPElement &answer) { didAnswerFetch(answer); }, fetchTimeout);
        return {};
    });
}

void XMPPRoster::didAnswerFetch(const XMPPElement &answer)
{
    // Without a result the alarm stays set and ends the fetch, or the closing stream does.
    if (answer.type() != u"result")
        return;
    fetching->cancel();
    const XMPPElement &query = answer.child("query", roster);
    // A result without a query says that the version sent is still the right one.
    if (!query)
        return emit isUpToDate(true);
    QList<XMPPBuddyData> entries;
    for (const XMPPElement &item : query.childrenNamed("item"))
        if (const XMPPBuddyData entry = entryOf(item); !entry.buddy.username.isEmpty())
            entries << keep(entry);
    regroup(entries);
    emit didPopulate(entries, query.attribute("ver"));
}

bool XMPPRoster::takesPush(const XMPPElement &iq)
{
    const XMPPElement &query = iq.child("query", roster);
    if (!query || iq.type() != u"set" || !link.isFromOwnServer(iq))
        return false;
    // Behind the answer to a fetch that came before it.
    inTurn([this, query] {
        for (const XMPPElement &item : query.childrenNamed("item"))
            takePushed(entryOf(item), item.attribute("subscription") == u"remove", query.attribute("ver"));
    });
    return true;
}

void XMPPRoster::takePushed(const XMPPBuddyData &entry, bool isRemoved, const QString &version)
{
    const QString &username = entry.buddy.username;
    if (username.isEmpty())
        return;
    // keep() puts even a removed contact into the map, for its presence to be in the signal; it is
    // taken out right after.
    emit didReceivePush(keep(entry), isRemoved, version);
    if (isRemoved)
        known.change([&](auto &all) { all.remove(username); });
    Groups now = groups();
    const qsizetype before = now.size();
    for (QStringList &members : now)
        if (isRemoved)
            members.removeAll(username);
    for (const QString &group : isRemoved ? QStringList() : entry.groups)
        if (!now[group].contains(username))
            now[group] << username;
    groups = now;
    // Removal empties lists but keeps their groups, so the count grows just when a push names a
    // new one: from 2 to 3 is announced, a new member of an old group is not.
    if (now.size() > before)
        emit didUpdateGroupList(now);
}

void XMPPRoster::regroup(const QList<XMPPBuddyData> &entries)
{
    Groups now;
    QStringList inNone;
    for (const XMPPBuddyData &entry : entries) {
        for (const QString &group : entry.groups)
            now[group] << entry.buddy.username;
        if (entry.groups.isEmpty())
            inNone << entry.buddy.username;
    }
    now["default"] = inNone;
    groups = now;
}

void XMPPRoster::didReceivePresence(const XMPPElement &presence)
{
    const QString username = addresses::userOf(presence.from()), type = presence.type(),
                  status = presence.child("status").text, resource = presence.from().resource();
    const int priority = presence.child("priority").text.toInt();
    if (username.isEmpty() || isOwn(username))
        return;
    // In order with the pushes. The service's "unavailable" does not mean that somebody has gone.
    inTurn([=, this] {
        const bool hasMarker = status == acceptanceMarker;
        if (type == u"subscribe")
            emit didReceivePresenceSubscriptionRequest(username, hasMarker ? QString() : status, hasMarker);
        else if (type == u"unsubscribed")
            emit didRemovedByBuddy(username);
        else if (type.isEmpty())
            emit didChangedOnlineStatus(true, heardOf(username, resource, priority));
    });
}

void XMPPRoster::clear()
{
    groups = Groups();
    known = QHash<QString, XMPPBuddyData>();
}

std::optional<XMPPBuddyData> XMPPRoster::buddyData(const QString &username) const
{
    const QHash<QString, XMPPBuddyData> all = known();
    return all.contains(username) ? std::optional(all[username]) : std::nullopt;
}

// What the server says of a contact leaves the presence as it was.
XMPPBuddyData XMPPRoster::keep(XMPPBuddyData entry)
{
    return known.change([&](auto &all) {
        XMPPBuddyData &kept = all[entry.buddy.username];
        const auto presence = [](XMPPBuddyData &data) {
            return std::tie(data.isOnline, data.resource, data.priority, data.lastResourceUpdateTime);
        };
        // The tie holds references, so this copies the four presence fields from the old entry
        // into the new one before it takes the old one's place. A push for bob, online at "desk",
        // leaves him online there.
        presence(entry) = presence(kept);
        kept = entry;
        return kept;
    });
}

XMPPBuddyData XMPPRoster::heardOf(const QString &username, const QString &resource, int priority)
{
    return known.change([&](auto &all) {
        XMPPBuddyData &kept = all[username];
        kept.buddy.username = username;
        // A resource of at least the same priority takes over, and the current one may lower its
        // own. With "desk" at 5, "phone" at 3 changes nothing and at 5 takes over; "desk" itself
        // may go down to 1.
        if (!kept.isOnline || resource == kept.resource || priority >= kept.priority) {
            kept.resource = resource;
            kept.priority = priority;
            kept.lastResourceUpdateTime = QDateTime::currentMSecsSinceEpoch();
        }
        kept.isOnline = true;
        return kept;
    });
}

bool XMPPRoster::isOwn(const QString &username) const { return addresses::ofUser(username) == link.myJID().bare(); }

bool XMPPRoster::sendItem(const XMPPElement &item)
{
    return link.send(XMPPElement::iq("set").add(XMPPElement("query", roster).add(item)));
}

bool XMPPRoster::sendPresence(const QString &type, const QString &username, const std::optional<QString> &status)
{
    XMPPElement presence = XMPPElement::presence(type, addresses::ofUser(username));
    return isOwn(username) ? link.isConnected() : link.send(status ? presence.addText("status", *status) : presence);
}

bool XMPPRoster::addUser(const QString &username, const QStringList &groups, const QString &reason)
{
    if (isOwn(username))
        return link.isConnected();
    XMPPElement item = XMPPElement("item").set("jid", addresses::ofUser(username));
    for (const QString &group : groups)
        item.addText("group", group);
    return sendItem(item) && sendPresence("subscribe", username, reason);
}

bool XMPPRoster::removeUser(const QString &username)
{
    if (isOwn(username))
        return link.isConnected();
    // For the server this also ends the subscriptions both ways.
    return sendItem(XMPPElement("item").set("jid", addresses::ofUser(username)).set("subscription", "remove"));
}

bool XMPPRoster::acceptPresenceSubscriptionRequestFrom(const QString &username, bool addToRoster)
{
    // The marker goes out when the user accepts by hand; answering a marked request with another
    // would keep both ends approving in circles.
    return sendPresence("subscribed", username) && (!addToRoster || addUser(username, {}, acceptanceMarker));
}
