#include "tests/classroom/conference/ConferenceTest.h"

#include "classroom/conference/idc/CheckIDC.h"
#include "service/classroom/ClassroomServer.h"

namespace {

class CheckIDCTest : public QuietTest, public IIDCCheckResult
{
protected:
    CheckIDCTest()
    {
        server.serve("/silent", [](const auto &) { return std::nullopt; });
        server.serve("/fast", [this](const auto &) {
            ++asked;
            return service::classroom::WebAnswer();
        });
    }

    void OnIDCResult(const std::string &id, std::uint32_t ispCode, std::uint32_t) override
    {
        reports.push_back(id + " " + std::to_string(ispCode));
        check.reset();
    }

    std::atomic<int> asked = 0;
    ClassroomServer server;
    std::optional<CCheckIDC> check;
    std::vector<std::string> reports;
};

TEST_F(CheckIDCTest, ReportsTheFirstToAnswerOrElseTheMainOne)
{
    const IDCEntry main{server.url("/fast"), "main", 4}, fast{server.url("/fast"), "fast", 6},
        silent{server.url("/silent"), "silent", 1}, missing{server.url("/missing"), "missing", 1}, bad{"no", "bad", 1};
    struct Case {
        std::vector<IDCEntry> entries;
        std::string report;
        int requests;
    };
    for (const auto &[entries, report, requests] : {
             Case{{{"", "only", 3}}, "only 1", 0},
             {{main, fast}, "main 4", 0},
             {{bad, fast}, "fast 2", 0},
             {{silent, missing, main, fast}, "fast 2", 2},
             {{missing, missing}, "main 128", 0},
         }) {
        check.emplace(entries, "main", *this, 15000, 2);
        EXPECT_THAT(reports, IsEmpty());
        EXPECT_TRUE(pumpUntil([&] { return !check; }));
        EXPECT_THAT(std::exchange(reports, {}), ElementsAre(report));
        EXPECT_EQ(asked.exchange(0), requests) << report;
    }
    check.emplace(std::vector{silent, missing}, "main", *this, 15000, 2);
    pass(14s);
    EXPECT_THAT(reports, IsEmpty());
    pass(2s);
    EXPECT_THAT(reports, ElementsAre("main 128"));
}

} // namespace
