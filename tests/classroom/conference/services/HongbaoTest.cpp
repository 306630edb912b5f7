/*
 * Checks the envelope client in three ways: by the requests it sends to a raw listener, by the
 * diary lines that given answer bodies turn into, and by whole exchanges with the test server. A
 * call that is accepted returns before its answer is there; the answer arrives while the test
 * pumps, and the diary notes it as one line of text. So a test makes its calls first and then
 * takes the number of lines it expects. Clients are locals of the tests, so they are gone before
 * the fixture's diary is.
 */
#include "classroom/conference/services/HongbaoImp.h"

#include "tests/classroom/support/HongbaoDiary.h"
#include "tests/classroom/support/Loopback.h"
#include "tests/classroom/support/ServerTest.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class Hongbao : public ServerTest
{
protected:
    // Pumps until at least count lines are noted, then takes them out and leaves the diary empty,
    // so that the next call counts from zero. A surplus line is returned too and makes an exact
    // comparison fail.
    std::vector<std::string> answers(std::size_t count)
    {
        EXPECT_TRUE(pumpUntil([&] { return diary.lines.size() >= count; }));
        return std::exchange(diary.lines, {});
    }

    // The & and the : have to be escaped in a query. The second user id is the greatest 64-bit
    // number, which the diary lines show as -1.
    const ConferenceIdentity ann{"c&1", 7, 9, 2, "a:1"}, ben{"c&1", 7, 18446744073709551615u, 2, "a:1"};
    HongbaoDiary diary;
};

TEST_F(Hongbao, AsksAsTheServiceExpectsOneAfterTheOther)
{
    Listener service;
    const CSmartPointer client(new CHongbaoImp("http://" + service.address().ToString() + "/api", ann, "old", diary));
    // The name changes before the first request is served, so the requests below must carry A+n
    // and not old.
    client->UpdateUserName("A n");
    std::string id, second;
    client->QueryBalance();
    client->CreateHongbao(100, 3, 60, true, "好", id);
    client->CreateHongbaoToUser(5, 0, 11, "", "", second);
    client->GrabHongbao("x y");
    client->QueryHongbaoGrabLog("x&");
    client->QueryHongbaoList();
    client->QueryUserGrabLog();
    client->QueryTipTotalAmount();
    client->QueryTipTopList(10);
    // An empty id is refused at once and leaves no request behind: the list below has no entry for
    // it.
    EXPECT_EQ(client->GrabHongbao(""), UC_ERROR_INVALID_ARGUMENT);
    EXPECT_TRUE(id.ends_with("79") && id != second);

    const std::string conference = "siteid=7&confid=c%261&servicetype=2&alb=a%3A1", user = "&userid=9&username=A+n";
    // One entry is spelled std::string because the loop can deduce its list only if the entries
    // have one type; the others become strings by concatenation.
    for (const std::string &expected :
         {"getConfBalance?" + conference,
          "createHongbao?id=" + id + '&' + conference + user + "&sum=100&count=3&type=1&timelimit=60&comment=%E5%A5%BD",
          "createHongbao?id=" + second + '&' + conference + user
              + "&sum=5&count=1&type=3&timelimit=0&touserid=11&tousername=any",
          "grabHongbao?hongbaoid=x+y" + user, std::string("getHongbaoGrabLog?hongbaoid=x%26"),
          "getHongbaoList?" + conference, "getUserGrabLog?userid=9&" + conference,
          "getConfTipTotalAmount?" + conference, "getConfTipTuhaoList?" + conference + "&maxnbr=10"}) {
        std::string request;
        // Accepting and reading block, so the peer needs its own thread while this one pumps the
        // client. Even a 404 ends a request with one line and lets the next one go out.
        std::jthread serving([&] {
            Peer peer = service.accept();
            request = peer.read();
            peer.write("HTTP/1.1 404 No\r\nContent-Length: 0\r\n\r\n");
        });
        ASSERT_EQ(answers(1).size(), 1u);
        serving.join();
        EXPECT_THAT(request, testing::StartsWith("GET /api/" + expected + " HTTP"));
    }
}

TEST_F(Hongbao, ReadsWhateverComesBack)
{
    using enum HongbaoRequestType;
    struct Case {
        HongbaoRequestType type;
        const char *body, *line;
    };
    // Values of the wrong JSON type count as missing, numbers are cut or clamped to the field
    // (12.9 gives 12, 1e30 gives 4294967295), and an own grab without an envelope id is dropped. A
    // recipient is kept for type 2 but not for type 1.
    for (auto [type, body, line] : {
             Case{Balance, R"({"rc": 0, "response": {"balance": 250}})", "balance 0 250"},
             {Balance, R"({"rc": 5, "response": {"balance": 250}})", "balance 5 0"},
             {Balance, R"({"rc": 0, "response": {"balance": "250"}})", "balance 10001 0"},
             {Create, R"({"rc": 0})", "created 10001 e"},
             {Create, R"({"rc": "0", "response": 1})", "created 10001 e"},
             {TipTop, "<html>", "top 10001"},
             {Grab, R"({"rc": 0, "response": {"amount": 12.9}})", "grabbed 0 e 12"},
             {TipTotal, R"({"rc": 0, "response": {"total": 1e30}})", "tips 0 4294967295"},
             {GrabLog, R"({"rc": 0, "response": [{"userid": 4, "amount": -1, "best": 1}, 7]})",
              "grabs e [0  0 0] [0  0 0]"},
             {UserGrabLog, R"({"rc": 0, "response": [{"amount": 1}, {"hongbaoid": "h", "best": true}]})",
              "own [h 0 0  1]"},
             {List, R"({"rc": 0, "response": [{"type": 1, "touserid": "3"}, {"type": 2, "touserid": "3"}]})",
              "envelopes [ 0  0 0 0 1  0 0 0 0 ] [ 0  0 0 0 2  0 0 0 3 ]"},
         }) {
        ReportHongbaoAnswer(type, "e", body, diary);
        EXPECT_THAT(answers(1), ElementsAre(line)) << body;
    }
}

TEST_F(Hongbao, TwoUsersShareAnEnvelopeAndTip)
{
    const CSmartPointer first(new CHongbaoImp(server.url("/hongbao"), ann, "安", diary));
    const CSmartPointer second(new CHongbaoImp(server.url("/hongbao/"), ben, "Ben", diary));
    std::string id, tip, tooMuch;
    first->CreateHongbao(11, 2, 0, true, "新年 好", id);
    first->CreateHongbao(100000, 1, 0, false, "", tooMuch);
    first->GrabHongbao(id);
    // A repeated grab reports the first share of 5 again and takes nothing more, so 11 - 5 = 6
    // stays for the second user.
    first->GrabHongbao(id);
    first->QueryBalance();
    first->QueryHongbaoList();
    // Users start with 100000. After the first envelope 99989 are left, so the one over 100000 is
    // refused and costs nothing.
    EXPECT_THAT(answers(6),
                ElementsAre("created 0 " + id, "created 2 " + tooMuch, "grabbed 0 " + id + " 5",
                            "grabbed 0 " + id + " 5", "balance 0 99989",
                            "envelopes [" + id + " 9 安 11 2 0 1 新年 好 0 1 6 0 ]"));
    second->GrabHongbao(id);
    second->QueryHongbaoGrabLog(id);
    second->QueryUserGrabLog();
    second->CreateHongbaoToUser(8, 0, 9, "安", "", tip);
    second->GrabHongbao(tip);
    second->QueryTipTotalAmount();
    second->QueryTipTopList(3);
    // The tip of 8 is meant for user 9, so its sender is refused with 5. The totals count that tip
    // but not the shared envelope of 11.
    EXPECT_THAT(answers(7),
                ElementsAre("grabbed 0 " + id + " 6", "grabs " + id + " [9 安 5 0] [-1 Ben 6 1]",
                            "own [" + id + " 6 9 安 1]", "created 0 " + tip, "grabbed 5 " + tip + " 0", "tips 0 8",
                            "top 0 [-1 Ben 8]"));
}

TEST_F(Hongbao, ARefusedRequestHoldsNoOtherBack)
{
    const CSmartPointer client(new CHongbaoImp("no address", ann, "", diary));
    EXPECT_EQ(client->QueryBalance(), UC_ERROR_FAILURE);
    // The second call must be refused like the first; a refused request that still counted as
    // running would make it wait instead.
    EXPECT_EQ(client->QueryBalance(), UC_ERROR_FAILURE);
}

TEST_F(Hongbao, IsAdoptedOnlyInItsConferenceAndMayGoInItsOwnAnswer)
{
    CSmartPointer older(new CHongbaoImp(server.url("/hongbao"), ben, "", diary));
    CSmartPointer client(new CHongbaoImp(server.url("/hongbao"), ann, "", diary));
    // The older client goes after the newer one was made, and must not take the newer one's place
    // as the current client with it.
    older = nullptr;
    ConferenceIdentity elsewhere = ann;
    elsewhere.confId = "c2";
    EXPECT_EQ(CHongbaoImp::GetCurrent(ann), client);
    EXPECT_FALSE(CHongbaoImp::GetCurrent(elsewhere));

    // Drops the test's reference while the first answer is being reported. The client has to
    // survive until that report returns, and its waiting second request must leave no line.
    diary.noted = [&] { client = nullptr; };
    client->QueryBalance();
    client->QueryTipTotalAmount();
    EXPECT_THAT(answers(1), ElementsAre("balance 0 100000"));
    EXPECT_FALSE(CHongbaoImp::GetCurrent(ann));
}

} // namespace
