#include "classroom/conference/services/UploadService.h"

#include "classroom/conference/services/UploadFile.h"
#include "tests/classroom/support/ServerTest.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

using namespace std::chrono_literals;
using testing::ElementsAre;
namespace fs = std::filesystem;

namespace {

TEST(UploadNodes, areFoundInTheAnswerOfAPick)
{
    const std::pair<const char *, const char *> cases[] = {
        {R"({"upload_url": "http://10.0.0.1:8000/up", "ttl": 5})", "tcp://10.0.0.1:443"},
        {R"({"rc": 0, "node": {"upload_url":"http:\/\/node.example"}})", "tcp://node.example:443"},
        {R"({"upload_url": "http://node.example/a:b"})", "tcp://node.example:443"},
        {R"({"upload_url": "tcp://node.example:81"})", "tcp://node.example:81"},
        {R"({"upload_url": {"a": "b"}, "c": "upload_url"})", ""},
        {R"({"upload_url": "cut)", ""},
    };
    for (const auto &[json, address] : cases)
        EXPECT_EQ(CUploadFile::GetNodeAddress(CUploadService::ReadPickedNode(json)), address) << json;
}

class Upload : public ServerTest, public IUploadServiceSink
{
protected:
    Upload() { fs::create_directories(folder); }
    ~Upload() override { fs::remove_all(folder); }

    void use(const std::string &address)
    {
        service = std::make_unique<CUploadService>(*this, ConferenceIdentity{"c", 7, 9, 2, "alb:1"}, address);
    }

    static std::string content(std::size_t size)
    {
        std::string bytes(size, 0);
        std::ranges::generate(bytes, [next = 0]() mutable { return char(++next % 251); });
        return bytes;
    }

    std::string file(const std::string &name, std::size_t size) const
    {
        std::ofstream(folder / name) << content(size);
        return folder / name;
    }

    std::vector<std::string> upTo(const std::string &last)
    {
        EXPECT_TRUE(pumpUntil([&] { return !reports.empty() && reports.back() == last; })) << last;
        return std::exchange(reports, {});
    }

    void OnUploadStatus(const std::string &path, int status, int percentage) override
    {
        reports.push_back(fs::path(path).filename().string() + ' ' + std::to_string(status) + ' '
                          + std::to_string(percentage));
        reported(reports.back());
    }

    const fs::path folder = fs::temp_directory_path() / ("upload-" + std::to_string(getpid()));
    std::unique_ptr<IUploadService> service;
    std::vector<std::string> reports;
    std::function<void(const std::string &)> reported = [](const std::string &) {};
};

TEST_F(Upload, filesGoOneAfterTheOtherAlsoWhenTheSecondComesLate)
{
    use(server.url());
    reported = [&](const std::string &report) {
        if (report == "a 1 0") {
            service->Upload(file("gone", 1), 0, false, "");
            service->Upload(file("empty", 0), 5, true, "notes");
            service->Cancel(folder / "gone");
        }
    };
    service->Upload(file("a", 60000), 0, true, "");
    EXPECT_THAT(upTo("empty 2 100"), ElementsAre("a 1 0", "a 1 99", "a 2 100", "empty 1 0", "empty 2 100"));
    EXPECT_EQ(server.uploaded("a"), content(60000));
    EXPECT_EQ(server.uploaded("empty"), "");
    EXPECT_EQ(Describe(server.last<CUpLoadRequestExPdu>()), R"(40 7 9 "empty" 0 "c" "" "alb:1" 1 32773 "notes")");
}

TEST_F(Upload, aLargeFileIsPacedAndBeginsAnewAfterALoss)
{
    use(server.uploadNode());
    service->Upload(file("a", 655360), 0, false, "");
    EXPECT_THAT(upTo("a 1 50"), testing::Contains("a 1 0"));
    ASSERT_TRUE(pumpUntil([&] { return server.count(CUploadSendData::type) == 5; }));
    server.restart();
    ASSERT_TRUE(waitsFor(5s));
    upTo("a 1 50");

    // The connection is lost once more, after the last byte.
    server.ignore(CUploadEndRequest::type);
    ASSERT_TRUE(pumpUntil([&] { return clock.advance(20ms), server.count(CUploadEndRequest::type) == 1; }));
    server.restart();
    server.mend();
    ASSERT_TRUE(waitsFor(5s));
    ASSERT_TRUE(pumpUntil([&] { return clock.advance(20ms), reports.back() == "a 2 100"; }));
    EXPECT_EQ(server.uploaded("a"), content(655360));
}

TEST_F(Upload, whatCannotBeUploadedFailsAndTheNextFileGoes)
{
    const std::string huge = file("huge", 0);
    fs::resize_file(huge, 4ull << 30);
    const std::pair<std::string, std::function<void()>> cases[] = {
        {folder / "missing", [] {}},
        {huge, [] {}},
        {file("unwanted", 9), [&] { server.refuse(CUpLoadRequestExPdu::type, 1); }},
        {file("unstored", 9), [&] { server.refuse(CUploadEndRequest::type, 1); }},
        {file("homeless", 9), [&] { answerWith("/nodes/pick", R"({"rc": 1})"); }},
        {file("shrinking", 100000), [] {}},
    };
    use(server.url("/"));
    reported = [&](const std::string &report) {
        if (report == "shrinking 1 0")
            fs::resize_file(folder / "shrinking", 4);
        if (report.ends_with("-1 0"))
            server.mend();
    };
    for (const auto &[path, spoil] : cases) {
        spoil();
        service->Upload(path, 0, false, "");
        service->Upload(file("next", 9), 0, false, "");
        const std::string name = fs::path(path).filename();
        EXPECT_THAT(
            upTo("next 2 100"),
            testing::AllOf(testing::Contains(name + " -1 0"), testing::Not(testing::Contains(name + " 2 100"))));
    }
}

TEST_F(Upload, aFailingPickIsRepeatedAfterAPause)
{
    answerWith("/nodes/pick", "", 500);
    use(server.url());
    service->Upload(file("a", 9), 0, false, "");
    ASSERT_TRUE(waitsFor(5s));
    server.mend();
    EXPECT_TRUE(pumpUntil([&] { return clock.advance(50ms), !reports.empty(); }));
    upTo("a 2 100");
}

TEST_F(Upload, mayBeCancelledOrDeletedInEachReport)
{
    for (const std::string when : {"a 1 0", "a 1 99", "a 2 100"}) {
        for (const bool deletes : {false, true}) {
            use(server.uploadNode());
            reported = [&](const std::string &report) {
                if (report != when)
                    return;
                service->Cancel(folder / "a");
                if (deletes)
                    use(server.uploadNode());
                service->Upload(file("b", 9), 0, false, "");
            };
            service->Upload(file("a", 9), 0, false, "");
            const std::vector<std::string> all = upTo("b 2 100");
            EXPECT_EQ(all.at(all.size() - 4), when);
        }
    }
}

} // namespace
