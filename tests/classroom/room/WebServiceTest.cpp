/*
 * Runs the web access object against a local HTTP server and checks what is posted, in which
 * order, and what comes back. The fixture is itself the sink and turns each callback into a line
 * of text in heard, so codes, ids, replies and their order are compared together. A test calls
 * Init, queues requests and then pumps, mostly while moving the clock, since reports and retries
 * wait for it.
 */
#include "classroom/base/TextUtils.h"
#include "classroom/room/web/IWebServiceAccess.h"
#include "tests/classroom/support/ServerTest.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

using namespace std::chrono_literals;
using service::classroom::WebAnswer;
using testing::ElementsAre;

namespace {

const std::string declaration = R"(<?xml version="1.0" encoding="UTF-8"?>)";

class WebService : public ServerTest, protected IWebServiceAccessSink
{
protected:
    WebService()
    {
        // The reply repeats path and body, so heard shows where a request went: "a" posted to /api
        // comes back as "/api a".
        server.serve("/api", [](const auto &request) { return WebAnswer{request.path + ' ' + request.body}; });
    }

    void OnSubmitQuestionResult(int code, const std::string &id) override
    {
        heard.push_back(std::to_string(code) + " question " + id);
    }
    void OnPostMessageResult(int result, const std::string &id, const std::string &reply) override
    {
        heard.push_back(std::to_string(result) + ' ' + id + ' ' + reply);
    }

    // A response lets the next request go at once, but the clock must move for that: in small steps, as a connection
    // has but ten seconds of it.
    bool hears(std::size_t count, EngineClock::duration step = 1us)
    {
        return pumpUntil([&] {
            clock.advance(step);
            return heard.size() >= count;
        });
    }

    const std::unique_ptr<IWebServiceAccess> web = CreateWebServiceAccess();
    std::vector<std::string> heard;
};

TEST_F(WebService, CollectsReportsAndSendsThemInItsOrder)
{
    ASSERT_EQ(web->Init(server.url("/webapi"), this, {}), UC_OK);
    web->ReportVodEnd("<a/>");
    web->Answer({"c\"1", 5, "q1", "x]]>y", 7, true, "Ann"});
    web->Answer({"c2", 6, "q2", "", 8, false, ""});
    web->ReportRecord("c1", 2, 5, "host", "a&b");
    web->ReportConfStatus("c1", 2, 5, 3);
    // The user id ~0ull must come out as 18446744073709551615, not as -1. The join ends the call
    // before the pump, which must still send nothing because the clock has not moved.
    std::thread([&] { web->SubmitQuestion("<c>", 5, ~0ull, "why?"); }).join();
    pump();
    EXPECT_THAT(server.posted(), testing::IsEmpty());

    clock.advance(5s);
    ASSERT_TRUE(pumpUntil([&] {
        clock.advance(1us);
        return server.posted().size() == 5;
    }));
    EXPECT_THAT(heard, ElementsAre("0 question 1"));
    // The question goes first though it was asked last, and the reports do not follow in the order
    // of the calls. Both answers share one qaAnswer, with siteId and confId from the first. As
    // "]]>" would end a CDATA section, "x]]>y" is split after "]]" into two. The empty answer and
    // user name of q2 leave nothing inside its element.
    EXPECT_THAT(
        server.posted(),
        ElementsAre(
            declaration
                + "<qaSubmit><siteId>5</siteId><confId>&lt;c&gt;</confId><userId>18446744073709551615</userId>"
                  "<question><![CDATA[why?]]></question></qaSubmit>",
            declaration
                + R"(<confStatusReport><confStatus siteId="5" confId="c1" servicetype="2" status="3"/></confStatusReport>)",
            declaration
                + R"(<confRecordReport><record siteId="5" confId="c1" servicetype="2" svrip="host" )"
                  R"(file="a&amp;b"/></confRecordReport>)",
            declaration
                + R"(<qaAnswer siteId="5" confId="c&quot;1"><answer id="q1" userId="7" published="true">)"
                  R"(<![CDATA[x]]]]><![CDATA[>y]]><username><![CDATA[Ann]]></username></answer>)"
                  R"(<answer id="q2" userId="8" published="false"></answer></qaAnswer>)",
            "<tkCreation><a/></tkCreation>"));
}

TEST_F(WebService, PostsToItsPathsAndToANewAddress)
{
    std::atomic<int> gets = 0;
    server.serve("/api/get", [&](const auto &request) {
        gets += request.text("a") == "1";
        return WebAnswer{};
    });
    EXPECT_EQ(web->PostMessage("early", "x", false), UC_ERROR_NOT_AVAILABLE);
    ASSERT_EQ(web->Init(server.url("/api"), this, {}), UC_OK);
    web->PostMessage("1", "a", false);
    web->PostMessageByPath("/x", "b");
    web->PostMessage("cancelled", "c", false);
    // "urgent" overtakes "/x" but not "1", which was queued first. "cancelled" is taken back while
    // it still waits, so the sink hears nothing of it.
    web->PostMessage("urgent", "d", true);
    web->CancelMessage("cancelled");
    web->SendMessageByGet("/get?a=1");
    EXPECT_EQ(web->SendMessageByGet(""), UC_ERROR_INVALID_ARGUMENT);
    ASSERT_TRUE(pumpUntil([&] {
        clock.advance(1us);
        return gets == 1;
    }));

    ASSERT_EQ(web->Init(server.url("/api2"), this, {}), UC_OK);
    web->SubmitQuestion("c", 1, 1, "no id in the reply");
    web->PostMessage("2", "e", false);
    ASSERT_TRUE(hears(5));
    EXPECT_THAT(heard, ElementsAre("0 1 /api a", "0 urgent /api d", "0 /x /api/x b", "10001 question ", "0 2 /api2 e"));
    EXPECT_FALSE(web->IsIdleFor(1));
    clock.advance(1s);
    EXPECT_TRUE(web->IsIdleFor(1));
}

TEST_F(WebService, TriesAgainOnlyWhenToldToOrCutOff)
{
    std::atomic<int> asked = 0, refusals = 1;
    server.serve("/api", [&](const auto &) {
        ++asked;
        return WebAnswer{"", refusals-- > 0 ? 500 : 200};
    });
    ASSERT_EQ(web->Init(server.url("/api"), this, {}), UC_OK);
    web->PostMessage("once", "a", false);
    ASSERT_TRUE(hears(1));

    // One refusal was enough to give up "once" with code 2. With keepFailed, two answers of 500
    // are followed by a 200, so "kept" takes requests 2 to 4.
    refusals = 2;
    ASSERT_EQ(web->Init(server.url("/api"), this, {.keepFailed = true, .timeoutSeconds = 0}), UC_OK);
    web->PostMessage("kept", "b", false);
    ASSERT_TRUE(hears(2, 20ms));
    EXPECT_EQ(asked, 4);

    // Request 5 gets no answer, and the restart cuts its connection. It is then sent again as
    // request 6, although keepFailed is not set here.
    server.serve("/api", [&](const auto &) { return ++asked == 5 ? std::nullopt : std::optional(WebAnswer{}); });
    ASSERT_EQ(web->Init(server.url("/api"), this, {.timeoutSeconds = 0}), UC_OK);
    web->PostMessage("cut", "c", false);
    ASSERT_TRUE(pumpUntil([&] { return asked == 5; }));
    server.restart();
    ASSERT_TRUE(hears(3, 20ms));
    EXPECT_THAT(heard, ElementsAre("2 once ", "0 kept ", "0 cut "));
}

TEST_F(WebService, NeverSpeaksInTheClearToAnHttpsAddress)
{
    // Just the "http" is replaced, so the address still leads to the server that speaks plain
    // HTTP. No TLS connection can come about, and after a second on the clock the message is
    // dropped with code 1.
    const std::string address = "https" + server.url("/webapi").substr(4);
    ASSERT_EQ(web->Init(address, this, {.timeoutSeconds = 1, .dropOnTimeout = true}), UC_OK);
    EXPECT_EQ(web->GetUrl(), address);
    web->PostMessage("1", "<a/>", false);
    ASSERT_TRUE(hears(1, 10ms));
    EXPECT_THAT(heard, ElementsAre("1 1 "));
    EXPECT_THAT(server.posted(), testing::IsEmpty());
}

TEST_F(WebService, DumpsIntoAFileOfItsOwnersAloneAndFollowsNoLink)
{
    namespace fs = std::filesystem;
    const fs::path home = testing::TempDir() + "home" + std::to_string(getpid()), bait = home / "bait";
    fs::create_directory(home);
    setenv("HOME", home.c_str(), 1);
    ASSERT_EQ(GetHomeDirectory(), home);
    // The name holds the low 32 bits of the object's address in hex: 0x7f0012345678 gives
    // webaccess_12345678.log.
    const fs::path dump = home
        / (std::ostringstream() << "webaccess_" << std::hex << std::uint32_t(std::uintptr_t(web.get())) << ".log")
              .str();
    // The bait does not exist, so writing through the link would create it.
    fs::create_symlink(bait, dump);

    ASSERT_EQ(web->Init(server.url("/api"), this, {.dump = true}), UC_OK);
    web->ReportConfStatus("c1", 2, 5, 3);
    clock.advance(300s);
    pump();
    EXPECT_FALSE(fs::exists(bait));
    // symlink_status looks at the name itself, so a link left in place would show its own
    // permissions, not those of its target.
    EXPECT_EQ(fs::symlink_status(dump).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_THAT((std::ostringstream() << std::ifstream(dump).rdbuf()).str(),
                testing::EndsWith("/></confStatusReport>\n"));
    fs::remove_all(home);
}

} // namespace
