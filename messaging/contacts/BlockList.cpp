/*
 * Mirrors one named privacy list of the server and edits it for the account. Background reads,
 * started by a login or a push, and the blocking read() hand their answer to take(), which
 * replaces the shared state. An edit runs inside alone(): rewrite() makes sure that the items are
 * known, changes a copy, sends the whole list and reads it back, so block() and unblock() judge by
 * what the server then shows.
 */
#include "messaging/contacts/BlockList.h"

#include "messaging/chat/Asking.h"
#include "messaging/xmpp/Addresses.h"
#include "messaging/xmpp/XMPPManager.h"

#include <QScopeGuard>

namespace {

const QString privacy = "jabber:iq:privacy", special = "special", waitKey = "fetch_blockedList_action";
constexpr std::chrono::seconds readTimeout{30};

XMPPElement named(const char *element) { return XMPPElement(element).set("name", special); }
bool isSpecial(const XMPPElement &element) { return element.attribute("name") == special; }
qint64 orderOf(const XMPPElement &item) { return item.attribute("order").toLongLong(); }

XMPPElement request(const char *type, const XMPPElement &child)
{
    return XMPPElement::iq(type).add(XMPPElement("query", privacy).add(child));
}

// Those that can be written back, in their order.
QList<XMPPElement> itemsOf(const XMPPElement &list)
{
    QList<XMPPElement> items = list.childrenNamed("item");
    items.removeIf([](const XMPPElement &item) {
        return item.type().isEmpty() || (item.type() == u"jid" && item.attribute("value").isEmpty());
    });
    // Stable, so items of equal order stay as the server sent them. The last one then has the
    // highest order, which block() builds on.
    std::ranges::stable_sort(items, {}, orderOf);
    return items;
}

}

BlockList::BlockList(ChatCore &chat) : chat(chat)
{
    connect(&chat.link, &XMPPManager::streamDidAuthenticate, this, &BlockList::didAuthenticate, Qt::DirectConnection);
    chat.link.handleIQs(this, [this](const XMPPElement &iq) { return takesPush(iq); });
}

void BlockList::didAuthenticate()
{
    // The names stay, so blockedList() still answers on a new stream, but without items isKnown()
    // is false and the next edit has to read first.
    state.change([](State &known) { known = {known.names, {}, false}; });
    const auto answered = [this](const XMPPElement &answer) {
        const XMPPElement &lists = answer.child("query", privacy);
        if (answer.type() != u"result")
            return;
        state.change([&](State &known) { known.isDefault = isSpecial(lists.child("default")); });
        // One that was there before this stream may have gone.
        if (std::ranges::any_of(lists.childrenNamed("list"), isSpecial) || !blockedList().isEmpty())
            readInBackground();
    };
    chat.link.request(XMPPElement::iq("get").add(XMPPElement("query", privacy)), chat.link.queue().context(), answered,
                      readTimeout);
}

bool BlockList::takesPush(const XMPPElement &iq)
{
    const XMPPElement &list = iq.child("query", privacy).child("list");
    if (iq.type() != u"set" || !list || !chat.link.isFromOwnServer(iq))
        return false;
    chat.link.send(XMPPElement::iq("result", iq.attribute("from"), iq.id()));
    // An operation ends with a read of its own.
    if (isSpecial(list) && !isBusy)
        readInBackground();
    return true;
}

void BlockList::readInBackground()
{
    // The session is taken when the request leaves, so an answer that comes after the account was
    // left changes nothing. take() returns an error or nothing, hence the negation: a failed read
    // is silent.
    const auto answered = [this, session = chat.session()](const XMPPElement &answer) {
        if (answer && !session.stop_requested() && !take(answer))
            emit didUpdate(blockedList());
    };
    chat.link.request(request("get", named("list")), chat.link.queue().context(), answered, readTimeout);
}

CPOutcome BlockList::take(const XMPPElement &answer)
{
    const XMPPElement &list = answer.child("query", privacy).child("list");
    const CPOutcome refusal = XMPPManager::errorWithXMPPMessage(answer);
    // NotFound means that the server has no such list, which counts as a known, empty one. Other
    // refusals leave the state as it was.
    const bool isMissing = refusal && refusal->errorCode == errors::NotFound.code;
    if (!isMissing && (answer.type() != u"result" || !isSpecial(list)))
        return refusal.value_or(errors::RequestRefused);

    State now{{}, isMissing ? QList<XMPPElement>() : itemsOf(list), !isMissing};
    for (const XMPPElement &item : *now.items)
        if (item.type() == u"jid")
            now.names << CPUsernameConverter::key2Username(item.attribute("value"));
    now.names.removeAll(QString());
    // The server applies a list once it is chosen, so the first read that finds it chooses it as
    // default and as active. With isDefault going from false to true two requests leave; the next
    // read finds true before and sends none.
    if (const State before = state.change([&](State &known) { return std::exchange(known, now); });
        now.isDefault && !before.isDefault)
        for (const char *use : {"default", "active"})
            chat.link.send(request("set", named(use)).set("id", XMPPManager::generateUUID()));
    return {};
}

CPOutcome BlockList::read()
{
    const auto [answer, error] = asking::ask(chat, waitKey, request("get", named("list")), {.timeout = readTimeout});
    if (error)
        return error->errorCode == errors::ServerNotReachable.code ? errors::NetworkNotConnected : error;
    return take(answer);
}

CPOutcome BlockList::alone(const std::function<CPOutcome()> &operation)
{
    // A second operation is refused at once instead of waiting. While the flag is set, takesPush()
    // starts no read either.
    if (isBusy.exchange(true))
        return errors::TooManyOperationsCancelled;
    const QScopeGuard done([this] { isBusy = false; });
    return operation();
}

CPResult<QStringList> BlockList::fetch()
{
    const QStringList before = blockedList();
    if (const CPOutcome error = alone([this] { return read(); }))
        return {.error = error};
    if (blockedList() != before)
        emit didUpdate(blockedList());
    return {blockedList()};
}

// The list is written as a whole, so it must be known.
CPOutcome BlockList::rewrite(const QString &username, bool isBlocked,
                             const std::function<void(QList<XMPPElement> &)> &change)
{
    const std::stop_token session = chat.session();
    return alone([&]() -> CPOutcome {
        if (const CPOutcome error = state().items ? CPOutcome() : read())
            return error;
        // Looked at again, because a new login may have reset the items since the check above.
        const std::optional<QList<XMPPElement>> known = state().items;
        if (!known)
            return errors::NetworkNotConnected;
        XMPPElement list = named("list");
        list.children = *known;
        change(list.children);
        state.change([](State &now) { now.items.reset(); }); // until it is read again
        CPOutcome error = asking::ask(chat, waitKey, request("set", list), {.hearsRefusals = false}).error;
        if (!error)
            error = read();
        // The check reads once more and gives nothing if that fails, otherwise whether the list is
        // as wanted: after unblocking bob, isBlocked is false and so is contains(), which makes it
        // true.
        error = asking::settled(error, session, [&] {
            return read() ? std::nullopt : std::optional(blockedList().contains(username) == isBlocked);
        });
        if (isKnown())
            emit didUpdate(blockedList());
        return error;
    });
}

CPOutcome BlockList::block(const QString &username, CPRelationship relationship)
{
    const QString address = addresses::ofUser(username);
    const CPOutcome error = rewrite(username, true, [&](QList<XMPPElement> &items) {
        auto item = std::ranges::find(items, address, [](const XMPPElement &it) { return it.attribute("value"); });
        if (item == items.end()) {
            // A new item goes behind the others: after orders 2 and 5 it gets 6, and in an empty
            // list 2.
            const qint64 order = items.isEmpty() ? 2 : orderOf(items.last()) + 1;
            item = items.insert(item, XMPPElement("item").set("type", "jid").set("value", address));
            item->set("action", "deny").set("order", QString::number(order));
        }
        // An item without children denies every kind of stanza, one with "message" just messages.
        // Clearing it first lets a user go from From to Both.
        item->children.removeIf([](const XMPPElement &child) { return child.is("message"); });
        if (relationship == CPRelationship::From)
            item->add(XMPPElement("message"));
    });
    return error || blockedList().contains(username) ? error : errors::BlockBuddyFailure;
}

CPOutcome BlockList::unblock(const QString &username)
{
    const CPOutcome error = rewrite(username, false, [&](QList<XMPPElement> &items) {
        // A list without items is deleted, which the default one cannot be.
        if (blockedList().size() < 2) {
            // A default element without a name gives up the default list. Clearing isDefault makes
            // take() choose the list again once it is back.
            chat.link.send(request("set", XMPPElement("default")).set("id", XMPPManager::generateUUID()));
            state.change([](State &known) { known.isDefault = false; });
        }
        items.removeIf([&](const XMPPElement &item) { return item.attribute("value") == addresses::ofUser(username); });
    });
    return error || !blockedList().contains(username) ? error : errors::UnblockBuddyFailure;
}
