/*
 * Follows a launch from a code or from parameters, through the web API and the ini files it points
 * to, up to the join. The tests with a server replace single replies and wait for the outcome,
 * which is told as "launched 1", "launched 0" or "upgrade" with an address. The return value of a
 * launch only tells whether it has started. The last two tests check the decoding of codes and ini
 * text directly.
 */
#include "classroom/base/TextUtils.h"
#include "classroom/room/launch/IniReader.h"
#include "tests/classroom/room/LessonTest.h"

using service::classroom::WebAnswer;
using testing::ElementsAre;

namespace {

class Launch : public LessonTest
{
protected:
    void answer(const std::string &path, const std::string &body, int status = 200)
    {
        // The handler runs after this method has returned, so it must hold copies of the body and
        // the status.
        server->serve(path, [=](const auto &) { return WebAnswer{body, status}; });
    }

    service::classroom::Invitation invite() { return server->invite("c1", {organizer, "Tess", ROLE_ORGANIZER}); }
};

TEST_F(Launch, LeadsIntoTheRoomByCodeAndByParameters)
{
    play(
        [&](Party &tess) {
            // The server has to know Ann before she launches. Her process was split off before the
            // server started, so the address of the web API reaches her as a message.
            const auto hers = server->invite("c1", {attendee, "Ann"});
            tess.say(hers.api);
            EXPECT_TRUE(tess->LaunchWithCode(invite().code));
            EXPECT_EQ(tess.settings["training.user.my.id"], "1001");
            ASSERT_TRUE(tess.hears("launched 1"));
            // The body must match to the last character. Other requests may have been posted as
            // well, hence Contains.
            EXPECT_THAT(
                server->posted(),
                testing::Contains(R"(<?xml version="1.0" encoding="UTF-8"?><getEventParam>)"
                                  "<eventId>c1</eventId><userId>1001</userId><siteId>1</siteId></getEventParam>"));
            EXPECT_EQ(tess.settings["web.api.url"], server->url("/webapi"));
            EXPECT_TRUE(tess->RoomJoin());
            EXPECT_TRUE(tess.hears("user 1002 Ann 8"));
        },
        [](Party &ann) {
            const std::string api = ann.listen().value_or("");
            // An address that is not a web address is refused at once, with no outcome told later.
            EXPECT_FALSE(ann->LaunchWithParam("file:///etc/passwd", 1, "c1", attendee));
            // The event id contains markup that would name user 1001 if it went into the request
            // as it is. The launch starts but must fail.
            EXPECT_TRUE(ann->LaunchWithParam(api, 1, "c1</eventId><userId>1001</userId><eventId>", attendee));
            ASSERT_TRUE(ann.hears("launched 0"));
            // The second takes the place of the first.
            EXPECT_TRUE(ann->LaunchWithParam(api + "/other", 2, "c1", attendee)
                        && ann->LaunchWithParam(api, 1, "c1", attendee));
            ASSERT_TRUE(ann.hears("launched 1"));
            EXPECT_EQ(ann.settings["training.user.my.name"], "Ann");
            EXPECT_TRUE(ann->RoomJoin());
            EXPECT_TRUE(ann.hears("user 1001 Tess 1"));
            // The launch that was replaced must not report anything, not even a failure.
            EXPECT_EQ(ann.count("launched *"), 0u);
        });
}

TEST_F(Launch, AdmitsTheVersionsOfItsPlatform)
{
    struct Case {
        const char *version, *range, *outcome;
    };
    playAlone([&](Party &tess) {
        for (const auto &[version, range, outcome] : {Case{"2.0.0.0", "1.0.0.0,2.0.0.0", "launched 1"},
                                                      {"2.0.0.1", "1.0.0.0,2.0.0.0", "upgrade http://new"},
                                                      {"0.9.9.9", "1.0.0.0,2.0.0.0", "upgrade http://new"},
                                                      {"10.2.0.0", "9.0.0.0,11.0.0.0", "launched 1"},
                                                      {"1.2.3", "1.2.1.0,2.0.0.0", "upgrade http://new"},
                                                      {"1.0.0.0", "", "launched 1"},
                                                      {"1.0.0.0", "1.0.0.0", "launched 0"},
                                                      {"", "", "launched 0"}}) {
            // The section for iosphone counts. If the one before it were read, the upgrade would
            // lead to "x". Mixed line ends and spaces around "=" must not matter.
            answer("/version.ini",
                   std::string("[iOS]\nVersionRange=7\nFile1=x\n[iosphone]\r\nFile1 = http://new\r\nVersionRange=")
                       + range);
            tess.settings["app.version"] = version;
            tess->LaunchWithCode(invite().code);
            ASSERT_TRUE(tess.hears(outcome)) << version << " in " << range;
            // An upgrade is an outcome of its own and must come without a launch result.
            EXPECT_EQ(tess.count("launched *"), 0u);
        }
    });
}

TEST_F(Launch, FailsOnAReplyThatIsOfNoUse)
{
    playAlone([&](Party &tess) {
        const std::string param = "<result>ok</result><param>YT0x</param>";
        const auto at = [&](const char *path) { return "<iniUrl>" + server->url(path) + "</iniUrl>"; };
        // In turn: broken XML, no address of an ini, an address that is none, one that leads
        // nowhere, and a reply without param.
        for (const std::string &inside : {std::string("<"), param, param + "<iniUrl>nonsense</iniUrl>",
                                          param + at("/missing"), "<result>ok</result>" + at("/version.ini")}) {
            answer("/webapi", "<getEventParamResponse>" + inside + "</getEventParamResponse>");
            // The request itself starts well, so the call returns true and the failure follows as
            // an event.
            EXPECT_TRUE(tess->LaunchWithCode(invite().code));
            ASSERT_TRUE(tess.hears("launched 0")) << inside;
        }
    });
}

TEST_F(Launch, GivesUpOnAServerThatRefusesIsSilentOrIsNotThere)
{
    playAlone([&](Party &tess) {
        answer("/refusing", "", 500);
        // No value means that the server gives no answer at all, so only running out of time can
        // end this launch.
        server->serve("/silent", [](const auto &) { return std::nullopt; });
        for (const std::string &api :
             {server->url("/refusing"), server->url("/silent"), std::string("http://127.0.0.1:1/")}) {
            EXPECT_TRUE(tess->LaunchWithParam(api, 1, "c1", organizer));
            EXPECT_TRUE(pumpUntil([&] {
                // Skips a second in each round, so that the time limit passes without a real wait
                // of that length.
                Party::skip(1s);
                return tess.count("launched 0") > 0;
            })) << api;
            // Otherwise the failure of this address would count for the next one.
            tess.forget();
        }
    });
}

TEST(LaunchTexts, NeedEveryLineOfACode)
{
    const std::string lines = "siteID=3\napi=A\nevtID=1\nuserID=2\nupdateRoot=\nproductName=\nproductLang=";
    // A single hex digit left over at the end is ignored.
    const LaunchCode code = DecodeLaunchCode(HexString(lines + '\n') + 'f').value();
    EXPECT_THAT((std::array{code.api, code.eventId, code.userId, code.siteId}), ElementsAre("A", "1", "2", "3"));
    // Without its line end the last key does not count, and the code is refused. A line end
    // written with a capital "A" does not help.
    EXPECT_FALSE(DecodeLaunchCode(HexString(lines)));
    EXPECT_FALSE(DecodeLaunchCode(HexString(lines) + "0A"));
    // Blanks in front are skipped, and decoding stops at the padding, so the second "YWJj" is
    // dropped.
    EXPECT_EQ(Base64Decode(" \tYWJjZA==YWJj"), "abcd");
}

TEST(LaunchTexts, FillTheConfiguration)
{
    Config config;
    // Must be gone after the reading, although the new text has no password.
    config.m_strConfPassword = "of the last lesson";
    // Keys ignore case and the first of two wins, so the id is 7. "3x" reads as 3 and -1 as all 64
    // bits set. ConfName stands in another section and is not found. Only the first "=" splits a
    // line, which leaves "u=v" as the address.
    ReadLaunchIni(
        "confid = 7 \r\nConfID=8\nUserName=a\xED\xA0\xBD\xED\xB8\x80\nGlobalUserID=18446744073709551615\nUserPri=-1\n"
        "UserRole=3x\nInvisibleUser=1\n[IDC]\nConfName=hidden\ncount=2\nid1=a\nname1=b\ntype1=4\nurl1=u=v",
        false, config);
    EXPECT_THAT((std::array{config.m_strConfID, config.m_strConfName, config.m_strConfPassword}),
                ElementsAre("7", "", ""));
    EXPECT_EQ(config.m_myInfo,
              (CUserInfo{.m_dwUserID = ~0ull, .role = 3, .privileges = ~0ull, .userType = 7, .name = "a*"}));
    EXPECT_TRUE(config.m_bInvisibleUser);
    // The count decides the length, so the second entry exists but is blank.
    EXPECT_THAT(config.m_idcList,
                ElementsAre(testing::FieldsAre("a", "b", 4, "u=v"), testing::FieldsAre("", "", 0, "")));
    // A huge count must not create as many entries; the list stays within 1000.
    ReadLaunchIni("[IDC]\ncount=2147483647", true, config);
    EXPECT_LE(config.m_idcList.size(), 1000u);
}

} // namespace
