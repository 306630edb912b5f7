#include "tests/messaging/xmpp/ObservedLink.h"

namespace {

using testing::ElementsAre;

class Stanzas : public AtAPeer
{
protected:
    void SetUp() override { ASSERT_EQ(logIn(), 0); }

    // Waits until the link has dealt with all of it, and the peer with the link's answers.
    void say(const QByteArray &xml)
    {
        const QString id = XMPPManager::generateUUID();
        peer.say(xml + "<iq type='get' id='" + id.toUtf8() + "'><last xmlns='last'/></iq>");
        ASSERT_TRUE(waitFor([&] { return peer.heard().contains(id.toUtf8()); }));
        link.settle();
    }

    template <typename Field>
    auto all(Field XMPPChatdata::*field)
    {
        QList<Field> values;
        for (const XMPPChatdata &chat : std::as_const(link.chats))
            values << chat.*field;
        return values;
    }

    QByteArray sentMessages()
    {
        say({});
        QByteArray xml;
        for (const XMPPElement &message : peer.stanzas("message"))
            xml += message.toXml();
        return xml;
    }

    static QByteArray chat(int id, const QByteArray &more = {}, const QByteArray &type = "chat")
    {
        return "<message type='" + type + "' from='Bob@localhost/nick' to='org#app_alice@localhost/mobile' id='"
            + QByteArray::number(id) + "'><body>text</body>" + more + "</message>";
    }

    static QByteArray delay(const QByteArray &second)
    {
        return "<delay xmlns='urn:xmpp:delay' stamp='1970-01-01T08:00:" + second + "+08:00'/>";
    }
};

TEST_F(Stanzas, GoOutAsTheServiceSpellsThem)
{
    link.sendMessage({.toJid = "b@x", .chatId = "1", .rawMessage = "<\"&\">\r\x01"});
    link.sendMessage(
        {.toJid = "g@y", .chatId = "2", .rawMessage = "t", .isEncrypted = true, .isGroup = true, .isChatroom = true});
    link.sendMessage({.toJid = "g@y/\"n\"", .chatId = "3", .rawMessage = "t", .isAnonymous = true});
    EXPECT_FALSE(link.sendMessage({.toJid = "b@x", .chatId = "4"}));
    link.sendAck({{.toJid = "g@y/n", .chatId = "5", .isAnonymous = true}});
    link.sendDelivered({{.toJid = "b@x", .chatId = "6"}});
    say({});
    EXPECT_THAT(
        peer.heard().toStdString(),
        testing::HasSubstr(
            R"(<message type="chat" to="b@x" id="1"><body>&lt;"&amp;"&gt;&#13;�</body></message>)"
            R"(<message type="groupchat" to="g@y" id="2"><body>t</body><encrypt/>)"
            R"(<roomtype xmlns="chirpa:x:roomtype" type="chatroom"/></message>)"
            R"(<message type="chat" to="g@y/&quot;n&quot;" id="3" isAnonymous="true"><body>t</body></message>)"
            R"(<message to="g@y/n" id="5" isAnonymous="true"><body>5</body>)"
            R"(<acked xmlns="urn:xmpp:receipts" id="5"/></message>)"
            R"(<message to="b@x" id="6"><body>6</body><delivery xmlns="urn:xmpp:receipts" id="6"/></message>)"));
}

TEST_F(Stanzas, BecomeChats)
{
    say(chat(1, "<encrypt/>") + chat(2, "<roomtype xmlns='r' type='chatroom'/>", "groupchat")
        + chat(3).replace("<message", "<message isAnonymous='TRUE'") + chat(4, "<subject>s</subject>", "groupchat")
        + chat(5, {}, "normal") + chat(6, {}, "notify"));
    EXPECT_THAT(all(&XMPPChatdata::chatId), ElementsAre("1", "2", "3"));
    EXPECT_THAT(all(&XMPPChatdata::fromJid), testing::Each("bob@localhost"));
    EXPECT_THAT(all(&XMPPChatdata::isEncrypted), ElementsAre(true, false, false));
    EXPECT_THAT(all(&XMPPChatdata::isChatroom), ElementsAre(false, true, false));
    EXPECT_THAT(all(&XMPPChatdata::isAnonymous), ElementsAre(false, false, true));
    EXPECT_THAT(all(&XMPPChatdata::anonymousNick), ElementsAre("", "nick", "nick"));
}

TEST_F(Stanzas, GetTheirReceiptsAndAChatOnlyOnceItIsKept)
{
    QStringList typing;
    QObject::connect(&link, &XMPPManager::chatStateDidChanged, &link.listener,
                     [&](const QString &jid) { typing << jid; });
    const QByteArray composing = "<composing xmlns='http://jabber.org/protocol/chatstates'/></message>";
    say(chat(1) + "<message id='2'><received xmlns='urn:xmpp:receipts' mid='m'>c</received><body/></message>"
        + "<message id='3' from='g@y/n' isAnonymous='true'><acked xmlns='urn:xmpp:receipts' id='a'/></message>"
        + "<message id='4' type='error'><acked xmlns='urn:xmpp:receipts' id='b'/><error code='404'/></message>"
        + "<message id='5' type='notify' from='g@y'/><message id='6' type='chat' from='b@x/r'>" + composing
        + "<message id='7' type='groupchat' from='g@y/carol'>" + composing);
    ASSERT_EQ(link.confirmations.size(), 1);
    EXPECT_EQ(link.confirmations[0].chatId + link.confirmations[0].mid, "cm");
    ASSERT_EQ(link.reads.size(), 1);
    EXPECT_EQ(link.reads[0].chatId + link.reads[0].anonymousNick, "an");
    EXPECT_EQ(link.failures.size(), 1);
    EXPECT_THAT(typing, ElementsAre("b@x", "carol@localhost"));

    link.sendReceipt(link.chats.value(0));
    link.sendReceipt({.toJid = "the-account-before@localhost", .receipt = XMPPElement::message({})});
    const auto receipt = [](const QByteArray &to, const QByteArray &id) {
        return "<message to=\"" + to + "\" id=\"" + id + "\"><received xmlns=\"urn:xmpp:receipts\" id=\"" + id
            + "\"/></message>";
    };
    EXPECT_EQ(sentMessages(),
              receipt("g@y/n", "3") + receipt("g@y", "5") + receipt("g@y/carol", "7")
                  + receipt("Bob@localhost/nick", "1"));
}

TEST_F(Stanzas, ThatComeTwiceWithinTenAreDroppedExceptARoomsHistory)
{
    for (int id = 0; id < 10; ++id)
        say(chat(id));
    say(chat(0));
    EXPECT_EQ(sentMessages(), "") << "the first may still be lost";
    for (const XMPPChatdata &kept : std::exchange(link.chats, {}))
        link.sendReceipt(kept);
    for (int id : {0, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9})
        EXPECT_EQ(peer.next("message").id(), QString::number(id));
    const QByteArray history = chat(9, "<roomtype type='chatroom'/>" + delay("00"), "groupchat");
    say(chat(0) + chat(10) + chat(0) + history + history);
    EXPECT_THAT(all(&XMPPChatdata::chatId), ElementsAre("10", "0", "9", "9"));
    EXPECT_EQ(peer.next("message").id(), "0"); // or the server would send it for ever
}

TEST_F(Stanzas, OfOneMomentKeepTheirOrder)
{
    int id = 0;
    for (const char *second : {"01", "01", "01", "01.001", "02", "02"})
        say(chat(++id, delay(second)));
    say(chat(++id, delay("02"), "groupchat"));
    EXPECT_THAT(all(&XMPPChatdata::timestamp), ElementsAre(1000, 1001, 1002, 1003, 2000, 2001, 2000));
    EXPECT_THAT(all(&XMPPChatdata::isOfflineMessage), testing::Each(true));
}

TEST_F(Stanzas, WaitForTheReconnectionOfTheirOwnAccountUnlessWithdrawn)
{
    link.scheduleReconnect();
    const QString alice = "org#app_alice@localhost";
    for (const auto &[from, id] : {std::pair{alice, "1"}, {"eve@localhost", "2"}, {alice, "3"}, {alice, "4"}})
        EXPECT_FALSE(link.sendMessage({.fromJid = from, .toJid = "b@x", .chatId = id, .rawMessage = "t"}));
    EXPECT_FALSE(link.sendAck({{.chatId = "5"}}));
    link.withdrawMessage("3");
    link.tryReconnect();
    ASSERT_TRUE(link.tells("reconnect"));
    EXPECT_EQ(sentMessages(),
              R"(<message type="chat" to="b@x" id="1"><body>t</body></message>)"
              R"(<message type="chat" to="b@x" id="4"><body>t</body></message>)");
}

TEST_F(Stanzas, AnswerARequestOnlyWhenFromTheOneAskedAndEveryRequestEnds)
{
    QStringList answers;
    for (const auto &[id, timeout] : {std::pair{"answered", 60s}, {"late", 60s}, {"cut", 600s}})
        link.request(
            XMPPElement::iq("get", "room@groups", id), &link.listener,
            [&, id = QString(id)](const XMPPElement &answer) { answers << id + ":" + answer.type(); }, timeout);
    link.settle();
    say("<iq type='error' id='answered' from='eve@localhost/x'/><iq type='result' id='answered' from='room@groups'/>");
    Clock::advance(60s);
    EXPECT_TRUE(reaches(answers, 2));
    peer.cut();
    EXPECT_TRUE(reaches(answers, 3));
    EXPECT_THAT(answers, ElementsAre("answered:result", "late:", "cut:"));
    EXPECT_EQ(peer.stanzas("iq").last().child("error").attribute("code"), "501");
}

TEST(Addresses, AreFoldedOrRefused)
{
    for (const auto &[text, full] : {std::pair{"Org#App_Ä@Example.COM/Ab/c@d", "org#app_ä@example.com/Ab/c@d"},
                                     {"example.com", "example.com"},
                                     {"a b@example.com", ""},
                                     {"a@b@c", ""},
                                     {"a@", ""}})
        EXPECT_EQ(XMPPJID(text).full(), full);
}

}
