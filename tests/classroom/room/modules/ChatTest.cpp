#include "classroom/room/chat/chatTexts.h"
#include "tests/classroom/room/modules/ModuleTest.h"

using namespace std::string_literals;

namespace {

const std::string plain = "<SPAN style=\"FONT-SIZE: 10pt; FONT-WEIGHT: normal; COLOR: #000000; FONT-STYLE: normal\">";

TEST(ChatTexts, BecomeOneSpan)
{
    const std::string red =
        "<SPAN style=\"FONT-SIZE:12pt; FONT-WEIGHT:bold; COLOR:#FF0000; FONT-STYLE:italic;\">hi</SPAN>";
    const std::string font = "<FONT style=\"font-size:12pt;font-weight:bold;color:rgb(255, 0, 0);font-style:italic";
    const std::pair<std::string, std::string> cases[] = {
        {"<span", plain + "<span</SPAN>"},
        {"<sPan>a", "<sPan>a"},
        {"<b>bold</b>", plain + "<b>bold</b></SPAN>"},
        {font + ";\">hi</font>", red},
        {font + "\">hi</font>", red},
        {"<font style=\"color:rgb(1,2)\"></font>",
         "<SPAN style=\"FONT-SIZE:; FONT-WEIGHT:; COLOR:rgb(1,2); FONT-STYLE:;\"></SPAN>"},
        {"<font color=\"red\">a</font>", plain + " </SPAN>"},
        {"<font a=\"\">style=\"b</font>", plain + " </SPAN>"},
        {"<font style=\">a</font>", plain + " </SPAN>"},
        {"<font style=\"a\">b", plain + " </SPAN>"},
    };
    for (const auto &[text, html] : cases)
        EXPECT_EQ(FormatRichText(text), html) << text;
}

using Chat = ModuleTest;

// The session takes three messages in 5 ms.
bool soon(const std::function<bool()> &send) { return pumpUntil(send); }

TEST_F(Chat, ReachesEverybodyThePanelOrOneUser)
{
    playReady(
        [&](Party &tess) {
            EXPECT_TRUE(
                soon([&] { return tess->ChatSendToPublic("a\r\nb \xED\xA0\xBD\xED\xB8\x80 한", "<SPAN>r</SPAN>"); }));
            EXPECT_TRUE(hasSent("<?xml version=\"1.0\" encoding=\"utf-8\" ?>\n"
                                "<ems type=\"chat\" group=\"1\" sender=\"Tess\" senderId=\"1001\" senderRole=\"1\">\n"
                                "    <![CDATA[a\nb [Emoji] 한]]>\n    <richtext>\n        <![CDATA[<SPAN>r</SPAN>]]>\n"
                                "    </richtext>\n</ems>\n"));
            EXPECT_TRUE(soon([&] { return tess->ChatSendToPanelist("secret", ""); }));
            EXPECT_TRUE(soon([&] { return tess->ChatSendToUser("x]]>y", "", attendee); }));
            EXPECT_FALSE(tess->ChatSendToUser("to nobody", "", 77));
            ASSERT_TRUE(tess.meet());
            EXPECT_TRUE(tess.hearsAll({"chat 1002 Ann 1 <span>help</span> *", "chat 1002 Ann 0 <span>forged</span> "}));
            EXPECT_TRUE(tess->ChatEnableUser(attendee, false));
        },
        [&](Party &ann) {
            // She listens to every channel that she knows of.
            ann->GetRoom().users.own.role = ROLE_PANELIST;
            ann->GetRoom().FindModule(SESSION_CHAT)->OnUpdateResource({{UT_ADD, {26, "", 0, 3}}});
            EXPECT_TRUE(
                ann.hearsAll({"data chat.mode 1", "chat 1001 Tess 0 <span>a<br>b [Emoji] 한</span> <SPAN>r</SPAN>",
                              "chat 1001 Tess 2 <span>x]]>y</span> " + plain + "</SPAN>"}));
            EXPECT_EQ(ann.count("chat *"), 0u);
            ASSERT_TRUE(ann.meet());
            EXPECT_TRUE(ann->ChatSendToPanelist("help", ""));
            send(ann, SESSION_CHAT, "<ems sender='Tess' senderId='1001'>forged</ems>", DATA_XML);
            EXPECT_TRUE(ann.hears("may chat 0"));
        });
}

TEST_F(Chat, TakesAWholeCacheAndFromTheServerOnly)
{
    classroom.configuration = "<conf><icon>smileys</icon></conf>";
    playAlone([&](Party &tess) {
        EXPECT_FALSE(tess->ChatSendToPublic("early", ""));
        notes.attach(tess);
        ASSERT_TRUE(tess.joins() && tess.hearsAll({"icons smileys", "ready chat 1"}));
        const std::string cache = "\1\3\1\2\0"
                                  "\0\0\0\0\x24\0<ems senderId='7' sender='G'>a</ems>"
                                  "\0\0\0\0\6\0<ems/>"s;
        receive(tess, SESSION_CHAT, cache.substr(0, cache.size() - 1));
        receive(tess, SESSION_CHAT, cache, attendee);
        EXPECT_EQ(tess.count("chat *"), 0u);
        receive(tess, SESSION_CHAT, cache);
        EXPECT_TRUE(tess.hearsAll({"chat 7 G 0 <span>a</span> ", "chat 0  0 <span></span> "}));
    });
}

using Lottery = ModuleTest;

TEST_F(Lottery, IsTheStaffsAlone)
{
    playReady(
        [&](Party &tess) {
            EXPECT_TRUE(tess->LotteryBegin() && tess->LotteryCancel() && tess->LotteryEnd("Ann"));
            EXPECT_TRUE(hasSent("\1\6\x0A\2\3\0Ann"s));
            send(tess, SESSION_BC, "\1\6\x0A\4\0\0"s);
            send(tess, SESSION_BC, "<ems type='publicMsg'>break</ems>", DATA_XML);
            ASSERT_TRUE(tess.meet() && tess.hears("chat 1002 *"));
            EXPECT_EQ(tess.count("lottery *") + tess.count("notice *"), 0u);
        },
        [&](Party &ann) {
            EXPECT_TRUE(ann.hearsAll({"lottery 1 ", "lottery 3 ", "lottery 2 Ann", "notice break"}));
            EXPECT_EQ(ann.count("lottery *"), 0u);
            ASSERT_TRUE(ann.meet());
            EXPECT_TRUE(ann->LotteryEnd("Ann"));
            send(ann, SESSION_BC, "<ems type='publicMsg'>go home</ems>", DATA_XML);
            EXPECT_TRUE(ann->ChatSendToPublic("done", ""));
        });
}

} // namespace
