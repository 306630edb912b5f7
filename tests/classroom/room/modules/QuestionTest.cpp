#include "tests/classroom/room/modules/ModuleTest.h"

using namespace std::string_literals;

namespace {

using Questions = ModuleTest;

TEST_F(Questions, AreAskedAnsweredAndMarked)
{
    playReady(
        [&](Party &tess) {
            ASSERT_TRUE(tess.hears("question 0 a  b  c 0 0"));
            const std::string id = notes.question.id;
            EXPECT_EQ(id.size(), 36u);
            EXPECT_EQ(notes.question.serialNumber, 1u);
            EXPECT_EQ(notes.question.ownerName, "Ann");
            EXPECT_TRUE(tess->QaAddAnswer(id, "so") && tess.hears("question 2 *") && tess->QaPublish(id, false));
            EXPECT_TRUE(tess->QaPush2Panelist(id) && tess->QaAssign2Panelist(id, attendee));
            EXPECT_FALSE(tess->QaAssign2Panelist(id, 77) || tess->QaPublish("unknown", true));
            EXPECT_TRUE(tess->QaSetReplyByVoice(id, true) && tess->QaNowReplyingByVoice(id, true));
            EXPECT_TRUE(hasSent("\" name=\"Ann\">\n            <![CDATA[a  b  c]]>\n        </question>\n        "
                                "<answer uid=\"1001\" "));
            EXPECT_TRUE(tess->QaNowReplyingByVoice(id, false));
            EXPECT_TRUE(
                hasSent("<module name=\"qa\">\n    <qa id=\"" + id + "\" cmd=\"cancelHighlight\" />\n</module>\n"));
            EXPECT_TRUE(tess->QaNowReplyingByText(id, 9) && hasSent("\1\7\5\1\0\0\0\x09\0\0\0"s));
            EXPECT_TRUE(tess->QaPublish(id, true) && tess->QaSetState(false, true, true));
        },
        [&](Party &ann) {
            EXPECT_TRUE(ann->QaAddQuestion("a\r\nb\tc"));
            for (const char *status : {"0 a  b  c 0 0", "1 a  b  c 1 0", "2 *", "3 *", "4 *", "5 *", "6 a  b  c 1 1",
                                       "7 a  b  c 1 5", "7 a  b  c 1 3", "8 *", "2 *"})
                ASSERT_TRUE(ann.hears("question "s + status));
            EXPECT_EQ(notes.question.assignedUserName, "Ann");
            EXPECT_EQ(notes.question.answers.at(0).ownerName, "Tess");
            EXPECT_TRUE(ann.hears("switches 0 1 1") && ann->QaAddQuestion("next") && ann.hears("question 0 next *"));
            EXPECT_TRUE(notes.question.isPublished);
        });
}

TEST_F(Questions, ComeAsAHistoryAndAreReportedToTheWeb)
{
    playAlone([&](Party &tess) {
        classroom.configuration =
            "<conf><qa enable='true'><pushUrl>" + server->url("/webapi") + "</pushUrl></qa></conf>";
        server->open(classroom);
        notes.attach(tess);
        ASSERT_TRUE(tess.joins() && tess.hearsAll({"ready questions 1", "switches 1 0 1"}));
        const auto body = [](const std::string &letter) {
            return "\7\0\0\0\1\0"s + letter + "\1\0"s + letter
                + "\5\0\0\0\0\0\0\0"
                  "\0\0\0\0"
                  "\0"
                  "\1\0N"
                  "\x09\0\0\0"
                  "\0\4"
                  "\0\0\0\0\0\0\0\0\0\0"s;
        };
        const auto asked = [&](const std::string &letter) { return "\1\1\5" + body(letter); };
        const std::string answered = "\1\2\5" + body("a")
            + "\1\0i"
              "\6\0\0\0\0\0\0\0"
              "\0\0"
              "\1\0s"
              "\0\0\0\0"s;
        const auto tell = [&](const QaHistoryPdu &history, UserId by = 0) {
            receive(tess, SESSION_QA, ModulePdu::Encode(history), by);
        };

        RoutineSetQaHistoryMode(1);
        tell(PackHistory(asked("x")));
        RoutineSetQaHistoryMode(0);
        tell(PackHistory(asked("x")), attendee);
        tell({3, PackHistory(asked("x")).packed});
        tell({UINT32_MAX, "garbage"});
        receive(tess, SESSION_QA, asked("x"), attendee); // in the name of user 5
        tell(PackHistory(asked("a") + asked("b") + answered + answered + "\1\4\5" + asked("x")));
        receive(tess, SESSION_QA, asked("b") + asked("x"));
        ASSERT_TRUE(tess.hearsAll(
            {"question 0 a 0 1", "question 0 b 0 1", "question 1 a 1 1", "question 1 a 1 1", "question 0 b 0 1"}));
        EXPECT_EQ(tess.count("question *"), 0u);

        EXPECT_TRUE(tess->QaAddAnswer("a", "1<2"));
        ASSERT_TRUE(pumpUntil([&] {
            Party::skip(100ms);
            return !server->posted().empty();
        }));
        EXPECT_THAT(server->posted().back(),
                    testing::AllOf(testing::HasSubstr(
                                       "<webcast id=\"c1\">\n    <question id=\"a\" time=\"9\" uid=\"5\" uname=\"N\">"),
                                   testing::HasSubstr("uid=\"1001\" uname=\"Tess\">1&lt;2</answer>")));
    });
}

} // namespace
