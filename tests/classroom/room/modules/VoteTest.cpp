#include "classroom/room/votes/voteXml.h"
#include "tests/classroom/room/modules/ModuleTest.h"

using namespace std::string_literals;

namespace {

using Votes = ModuleTest;

TEST_F(Votes, AreWrittenAndReadAsPeersKnowThem)
{
    Config config;
    config.m_llOwnerSiteID = 3;
    config.m_strConfID = "c";
    config.m_myInfo = {.m_dwUserID = 7, .name = "N"};
    CVoteGroup group = quiz();
    const std::string head = R"(<?xml version="1.0" encoding="utf-8" ?>
<module name="vote" siteid="3" confid="c" userid="7" live="true" )";
    EXPECT_EQ(encode_vote_submit(group, config), "");
    apply_own_answers({{"q", "b"}, {"q", "none"}, {"t", "", "so"}}, 7, group);
    EXPECT_EQ(encode_vote_submit(group, config), head + R"(username="N" ver="2">
    <command id="g" type="submit" userid="7">
        <question id="q" score="5">
            <item id="b" idx="1" />
        </question>
        <question id="t" score="0">
            <item idx="0">
                <![CDATA[so]]>
            </item>
        </question>
    </command>
</module>
)");
    const auto holds = [](const std::string &xml, std::initializer_list<std::string> parts) {
        for (const std::string &part : parts)
            EXPECT_THAT(xml, testing::HasSubstr(part));
    };
    holds(encode_vote_stream({&group, 1}, config),
          {head + R"(ver="2">)", R"(<command version="2" id="g" type="question" skip="true" timestamp="">)",
           R"(<question id="q" type="single" score="5" answer="2">)", R"(<item id="b" correct="true">)"});
    holds(encode_vote_result(group, config),
          {R"(<command id="g" type="publish" skip="true" total="1" timestamp="">)",
           R"(<question id="q" type="single" total="1" score="5" answer="2">)",
           R"(<item id="a" total="0" correct="false">)"});

    const auto read = decode_vote_stream("<module/><module name='survey'><command/><command type='simple' id='1' "
                                         "skip='TRUE'><question><item id='e'><user id='4'/></item>"
                                         "<item id='f' total='9'>x<user id='5'/></item><item "
                                         "id='f'>y</item></question></command><command type='question'/></module>",
                                         false);
    ASSERT_EQ(read.size(), 2u);
    EXPECT_TRUE(read[0].isForced && !read[1].isForced);
    EXPECT_EQ(read[0].users, std::vector<UserId>{5});
    ASSERT_EQ(read[0].questions.at(0).items.size(), 1u);
    EXPECT_EQ(read[0].questions[0].items[0].total, 9u);
}

TEST_F(Votes, GoFromTheirMakingToTheirEnd)
{
    playReady(
        [&](Party &tess) {
            CVoteGroup group = quiz();
            EXPECT_TRUE(tess->VoteAddGroup(group) && tess->VotePublishGroup("g", true));
            ASSERT_TRUE(
                tess.hearsAll({"vote added sums 1001 0", "vote published sums 1001 0", "vote submitted sums 1002 1"}));
            EXPECT_EQ(notes.group.questions.at(0).items.at(1).users, std::vector{attendee});
            EXPECT_TRUE(tess->VoteDeadlineGroup("g") && tess->VoteAddGroup(group)); // an edited one stays closed
            EXPECT_TRUE(tess->VoteSubmit("g", {{"q", "a"}}) && tess->VotePublishResultGroup("g"));
            EXPECT_TRUE(tess->VoteImport(tess->VoteExport()) && tess.hears("vote added sums 1001 0"));
            EXPECT_NE(notes.group.id, "g");
            EXPECT_TRUE(tess->VoteDelGroup("g") && tess->VoteAddThirdURL("http://v/")
                        && tess.hears("vote at http://v/ 1001"));
            EXPECT_EQ(tess.count("vote submitted *"), 0u);
            group.theme.assign(40'000, 'x');
            EXPECT_FALSE(tess->VoteAddGroup(group));
        },
        [&](Party &ann) {
            ASSERT_TRUE(
                ann.hearsAll({"vote added sums 1001 0", "vote added sums 1001 0", "vote published sums 1001 0"}));
            EXPECT_TRUE(notes.group.isForced);
            EXPECT_TRUE(ann->VoteSubmit("g", {{"q", "b"}}));
            ASSERT_TRUE(ann.hearsAll({"vote submitted sums 1002 1", "vote over sums 1001 1", "vote result sums 1001 0",
                                      "vote added sums 1001 0", "vote added sums 1001 0", "vote deleted sums 1001 0",
                                      "vote at http://v/ 0"}));
            EXPECT_EQ(ann.count("vote *"), 0u);
        });
}

TEST_F(Votes, ImportEachTemplateOnce)
{
    playAlone([&](Party &tess) {
        const auto one = [](const std::string &id) {
            return "<module name='vote'><command type='question' id='" + id + "'><subject>" + id
                + "</subject></command></module>";
        };
        server->serve("/first", [=](const auto &) { return service::classroom::WebAnswer{one("a") + one("a")}; });
        server->serve("/second", [=](const auto &) { return service::classroom::WebAnswer{one("a") + one("b")}; });
        classroom.configuration = "<conf><vote enable='true'><record>" + server->url("/first") + "</record><record>"
            + server->url("/second") + "</record></vote></conf>";
        server->open(classroom);
        EXPECT_FALSE(tess->VoteImport(one("early")));
        notes.attach(tess);
        ASSERT_TRUE(tess.joins() && tess.hearsAll({"vote added a *", "vote added b *"}));
        EXPECT_EQ(tess.count("vote added *"), 0u);
        EXPECT_EQ(notes.group.id.size(), 36u);
    });
}

TEST_F(Votes, CardsAreCountedByTheirPublisher)
{
    playReady(
        [&](Party &tess) {
            EXPECT_FALSE(tess->CardPublishResult({1}));
            EXPECT_TRUE(tess->CardPublish(CARD_MULTI, {{1, "A"}, {2, "B"}, {3, "C"}}, 30));
            EXPECT_TRUE(hasSent("\" type=\"multi\">\n            <item id=\"1\">\n                <![CDATA[A]]>\n"));
            ASSERT_TRUE(tess.meet() && tess.hears("card of 1002 3") && tess.hears("chat *"));
            const std::string ofWeb =
                "<module userid='9'><command type='submit_card'><question><item id='1'/></question></command></module>";
            receive(tess, SESSION_VOTE, ModulePdu::Encode(VoteCommandPdu{VOTE_CMD_FEEDBACK, "", 0, ofWeb}));
            EXPECT_TRUE(tess->CardPublishResult({3}) && tess->CardEnd());
        },
        [&](Party &ann) {
            ASSERT_TRUE(ann.hears("card 2 3 3 C 30") && ann.meet());
            const std::string stale = "<module userid='1002'><command id='old'><question/></command></module>";
            send(ann, SESSION_VOTE, ModulePdu::Encode(VoteCommandPdu{CARD_CMD_SUBMIT, "old", attendee, stale}));
            EXPECT_TRUE(ann->CardSubmit({1, 3, 8}) && ann->CardSubmit({2}) && ann->ChatSendToPublic("done", ""));
            EXPECT_TRUE(ann.hearsAll({"card result 2 2 2-0-1+", "card end"}));
            EXPECT_FALSE(ann->CardSubmit({1}));
        });
}

} // namespace
