#pragma once

#include "service/messaging/ChatServer.h"
#include "tests/messaging/chat/Chatting.h"
#include "tests/messaging/xmpp/ObservedLink.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

inline const QString third = "stu10003";

inline QStringList idsOf(const QList<CPGroupPtr> &groups)
{
    QStringList ids;
    for (const CPGroupPtr &group : groups)
        ids << group->groupId;
    return ids;
}

/// The engine at Prosody. It is each account in turn, so the others learn afterwards what it did; one that must be
/// there meanwhile is a bare link.
class Together : public Chatting
{
protected:
    Together()
    {
        EXPECT_EQ(service.startChat(), std::nullopt);
        service.configureClient();
        registerEngine();
        chat.options.setOfflineMessageCacheSeconds(1);
        QObject::connect(&chat, &CPChatManager::didReceiveOfflineMessages, &listener,
                         [this](const QList<CPMessagePtr> &batch) { received << batch; });
    }

    ~Together() override { chat.logoffWithUnbindDeviceToken(false); }

    void become(const QString &account)
    {
        chat.logoffWithUnbindDeviceToken(false);
        settle();
        received.clear();
        ASSERT_TRUE(logIn(account).info);
    }

    /// Every link writes its login into the one configuration.
    qint64 logInBeside(ObservedLink &link, const QString &account)
    {
        const CPLoginInfo own = config.loginInfo();
        const qint64 code = link.logIn(address(account), "im-" + account.mid(3));
        config.loginInfo = own;
        return code;
    }

    /// Notes each such event as its name and its first text.
    template <typename Sender, typename Signal>
    void note(const Sender &sender, Signal signal, const QString &name)
    {
        QObject::connect(&sender, signal, &listener, [=, this](const QString &first) { told << name + ' ' + first; });
    }

    bool tells(const QString &event)
    {
        return waitFor([&] { return told.removeOne(event); });
    }

    qint64 say(const QString &chatter, CPMessageType type, const QString &text = "hi")
    {
        const CPMessagePtr message = messageTo(chatter, CPTextMessageBody(text));
        message->messageType = type;
        return codeOf(chat.sendMessage(message));
    }

    /// The next message that is shown.
    CPMessagePtr heard()
    {
        return runClockUntil([&] { return !received.isEmpty(); }, 100ms) ? received.takeFirst() : messageTo("nobody");
    }

    static QString address(const QString &name) { return CPUsernameConverter::username2Key(name); }

    LocalService service;
    CPGroupManager &groups = engine.groups;
    CPChatroomManager &chatrooms = engine.chatrooms;
    CPBuddyManager &contacts = engine.contacts;
    QStringList told;
};
