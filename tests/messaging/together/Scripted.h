#pragma once

#include "messaging/group/XMPPRoom.h"
#include "tests/messaging/together/Together.h"

/// Rain is in the class, whose owner is tea20001, and has Ming as a contact.
class GroupsAtAScriptedServer : public AtAScriptedServer
{
protected:
    GroupsAtAScriptedServer()
    {
        EXPECT_TRUE(logIn().info);
        groups.fetchMyGroupsList();
        say(push(ming, "both"));
        catchUp();
    }

    static QString room(const QString &id) { return CPUsernameConverter::groupId2Key(id); }

    static XMPPElement push(const QString &name, const char *subscription)
    {
        const XMPPElement item = XMPPElement("item").set("jid", address(name)).set("subscription", subscription);
        return XMPPElement::iq("set", {}, "push").add(XMPPElement("query", "jabber:iq:roster").add(item));
    }

    static QByteArray notice(const QString &from, const QString &payload)
    {
        return QString("<message type='notify' presence_type='unavailable' from='%1'><x xmlns='%2'>%3</x></message>")
            .arg(from, muc::user, payload)
            .toUtf8();
    }

    /// What a room says that lets everybody come and go, and grants every request.
    static QByteArray consent(const XMPPElement &stanza)
    {
        XMPPElement answer =
            stanza.is("iq") ? XMPPElement::iq("result", {}, stanza.id()) : XMPPElement::presence(stanza.type());
        const bool isForRoom = !stanza.is("message") && stanza.to().domain().startsWith("conference");
        return isForRoom ? answer.set("from", stanza.attribute("to")).toXml() : QByteArray();
    }

    static QByteArray consentToPresences(const XMPPElement &stanza)
    {
        return stanza.is("presence") ? consent(stanza) : QByteArray();
    }

    /// Runs it on a worker; its code is in "ended" when it has.
    void start(const QString &name, const std::function<CPOutcome()> &operation)
    {
        inBackground(operation, &listener, [=, this](const CPOutcome &error) { ended[name] = codeOf(error); });
    }

    qint64 endOf(const QString &name)
    {
        return waitFor([&] { return ended.contains(name); }) ? ended.take(name) : -1;
    }

    bool hears(const QByteArray &text, int times = 1)
    {
        return waitFor([&] { return peer.heard().count(text) >= times; });
    }

    /// Nothing is under way for the groups any more.
    void catchUpWithWorkers()
    {
        catchUp();
        workerPool()->waitForDone();
        settle();
    }

    void expectAllAsBefore()
    {
        EXPECT_THAT(idsOf(groups.groupList()), UnorderedElementsAre("3001", "3002"));
        EXPECT_THAT(idsOf(store.groups.fetchAllGroupsForAccount(rain)), UnorderedElementsAre("3001", "3002"));
        EXPECT_THAT(contacts.buddyList(), ElementsAre(CPBuddy{ming}));
        EXPECT_THAT(store.buddies.fetchBuddiesForLoginAccount(rain), ElementsAre(CPBuddy{ming}));
    }

    CPGroupManager &groups = engine.groups;
    CPChatroomManager &chatrooms = engine.chatrooms;
    CPBuddyManager &contacts = engine.contacts;
    QMap<QString, qint64> ended;
};
