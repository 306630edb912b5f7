/*
 * Checks the upload service against the test server and against a node played by the test itself:
 * the bytes that arrive, the order of the reports, and the retries. Given the server's URL, the
 * service first asks for a node; given a node's address, it connects there directly. Reports are
 * kept as name, status and percentage, where 1 means running, 2 done and -1 failed, and a test can
 * act from inside a report through a callback. Pauses and pacing follow a clock that the tests
 * advance themselves.
 */
#include "classroom/conference/services/UploadService.h"

#include "classroom/conference/services/UploadFile.h"
#include "classroom/net/tp/TPAcceptor.h"
#include "tests/classroom/support/RecordingSink.h"
#include "tests/classroom/support/ServerTest.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <numeric>

using namespace std::chrono_literals;
using testing::ElementsAre;
namespace fs = std::filesystem;

namespace {

// An http address is taken for its host alone, with port 443 instead of its own port and path,
// while a tcp address keeps its port. A value that is no string, or a text that is cut off, gives
// an empty address.
TEST(UploadNodes, AreFoundInTheAnswerOfAPick)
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

    // The new service is built before the old one is destroyed. Called from inside a report, this
    // deletes the service that is reporting.
    void use(const std::string &address)
    {
        service = std::make_unique<CUploadService>(*this, ConferenceIdentity{"c", 7, 9, 2, "alb:1"}, address);
    }

    // Repeats the bytes 0 to 250 by doubling and cuts the result to size. As 65536 is 261 * 251 +
    // 25, each block of 65536 bytes starts 25 values further on than the one before, so swapped or
    // repeated blocks show.
    static std::string content(std::size_t size)
    {
        std::string bytes(251, 0); // a prime, so that neighbouring blocks differ
        std::iota(bytes.begin(), bytes.end(), 0);
        while (bytes.size() < size)
            bytes += bytes;
        bytes.resize(size);
        return bytes;
    }

    std::string file(const std::string &name, std::size_t size) const
    {
        // The stream is a temporary, so the file is written and closed at the end of this
        // statement, before its path is handed out. An older file of that name is replaced.
        std::ofstream(folder / name) << content(size);
        return folder / name;
    }

    // Waits until the newest report is the given one, then takes the reports gathered so far. A
    // further report in the same turn hides the awaited one, and the wait goes on.
    std::vector<std::string> upTo(const std::string &last)
    {
        EXPECT_TRUE(pumpUntil([&] { return !reports.empty() && reports.back() == last; })) << last;
        return std::exchange(reports, {});
    }

    void OnUploadStatus(const std::string &path, int status, int percentage) override
    {
        reports.push_back(fs::path(path).filename().string() + ' ' + std::to_string(status) + ' '
                          + std::to_string(percentage));
        // The callback gets a reference into reports, so it has to be done with its argument
        // before it does anything that may add a report.
        reported(reports.back());
    }

    // The process id keeps test programs that run at the same time out of each other's files.
    const fs::path folder = fs::temp_directory_path() / ("upload-" + std::to_string(getpid()));
    std::unique_ptr<IUploadService> service;
    std::vector<std::string> reports;
    // Does nothing by default, because calling an empty std::function would throw.
    std::function<void(const std::string &)> reported = [](const std::string &) {};
};

TEST_F(Upload, FilesGoOneAfterTheOtherAlsoWhenTheSecondComesLate)
{
    use(server.url());
    // The later files are added while the first is being sent. The cancelled one has not begun yet
    // and so must not appear in the reports.
    reported = [&](const std::string &report) {
        if (report == "a 1 0") {
            service->Upload(file("gone", 1), 0, false, "");
            service->Upload(file("empty", 0), 5, true, "notes");
            service->Cancel(folder / "gone");
        }
    };
    service->Upload(file("a", 60000), 0, true, "");
    // 60000 bytes fit into one block, yet the report stops at 99 until the end is confirmed. An
    // empty file has no block and goes from 0 straight to 100.
    EXPECT_THAT(upTo("empty 2 100"), ElementsAre("a 1 0", "a 1 99", "a 2 100", "empty 1 0", "empty 2 100"));
    EXPECT_EQ(server.uploaded("a"), content(60000));
    EXPECT_EQ(server.uploaded("empty"), "");
    // The upload type 5 is sent with the bit 0x8000 added: 32768 + 5 = 32773.
    EXPECT_EQ(Describe(server.last<CUpLoadRequestExPdu>()), R"(40 7 9 "empty" 0 "c" "" "alb:1" 1 32773 "notes")");
}

TEST_F(Upload, ALargeFileIsPacedAndBeginsAnewAfterALoss)
{
    use(server.uploadNode());
    // Without an answer to the end request the upload cannot complete, which leaves time to break
    // the connection after the last byte.
    server.ignore(CUploadEndRequest::type);
    service->Upload(file("a", 6553600), 0, false, "");
    // A busy link takes fewer than the five blocks of a turn, and gets a further turn when it has room again.
    ASSERT_TRUE(pumpUntil([&] { return reports.size() >= 2; }));
    // 6553600 bytes are 100 blocks of 65536, so one block is one percent.
    EXPECT_THAT(reports[1], testing::MatchesRegex("a 1 [1-5]"));
    server.restart();
    ASSERT_TRUE(waitsFor(5s));

    // The connection is lost once more, after the last byte.
    const std::size_t ends = server.count(CUploadEndRequest::type);
    // Blocks go out in timed turns, so the clock has to move for the transfer to get on.
    ASSERT_TRUE(pumpUntil([&] {
        clock.advance(20ms);
        return server.count(CUploadEndRequest::type) > ends;
    }));
    server.restart();
    server.mend();
    ASSERT_TRUE(waitsFor(5s));
    ASSERT_TRUE(pumpUntil([&] {
        clock.advance(20ms);
        return reports.back() == "a 2 100";
    }));
    EXPECT_EQ(server.uploaded("a"), content(6553600));
    // One start for the first attempt and one after each of the two losses.
    EXPECT_EQ(std::ranges::count(reports, "a 1 0"), 3);
}

TEST_F(Upload, WhatCannotBeUploadedFailsAndTheNextFileGoes)
{
    const std::string huge = file("huge", 0);
    // 4 << 30 is 4294967296, one more than a 32-bit file size can hold. Resizing sets this length
    // without writing the content.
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
    // The file shrinks after its size was announced, so reading must fall short. A failure mends
    // the server before the next file needs it.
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

TEST_F(Upload, GoesOnWhereTheNodeSaysAndLosesNothingWhileItIsBusy)
{
    // The node claims to hold 1000 bytes already, so the sending must begin at that offset.
    constexpr std::uint32_t size = 3 << 20, held = 1000;
    RecordingSink node;
    CTPAcceptor acceptor([&](CSmartPointer<ITransport> link) { (node.transport = link)->Open(node); });
    ASSERT_EQ(acceptor.Open({"127.0.0.1", 0}), UC_OK);
    use(acceptor.GetLocalAddr().ToString());
    service->Upload(file("a", size), 0, false, "");
    ASSERT_TRUE(pumpUntil([&] { return !node.received.empty(); }));
    // Drops the upload request, so that what is compared below begins with the first block.
    node.received.clear();
    node.transport->SetOption(TP_OPT_TRANSPORT_PAUSE, 1);
    CDataPackage answer;
    ASSERT_EQ(Encode(CUploadReloadResponse{UC_OK, held}, answer), UC_OK);
    node.transport->SendData(answer);
    ASSERT_TRUE(pumpUntil([&] { return !reports.empty(); }));
    CMsgQueue &network = CThreadManager::Instance().GetDefaultNetworkThread()->GetMsgQueue();
    for (int tick = 0; tick < 10; ++tick) {
        network.Send([] {});
        ASSERT_TRUE(waitsFor(500ms));
    }
    // The paused node reads nothing, so the service must not have got rid of the whole file after
    // ten ticks.
    EXPECT_NE(reports.back(), "a 1 99");

    std::string expected;
    const std::string bytes = content(size);
    // Each message is the type byte # and up to 65536 bytes: 47 full blocks and a last one of
    // 64536.
    for (std::size_t at = held; at < size; at += 65536)
        expected += '#' + bytes.substr(at, 65536);
    // The length is given because the text contains zeros, at the first of which it would
    // otherwise end.
    expected += std::string("&\0\0\0\0\x30\0\0", 8);
    node.transport->SetOption(TP_OPT_TRANSPORT_PAUSE, 0);
    ASSERT_TRUE(pumpUntil([&] {
        clock.advance(100ms);
        return node.received.size() >= expected.size();
    }));
    EXPECT_TRUE(node.received == expected);
}

TEST_F(Upload, AFailingPickIsRepeatedAfterAPause)
{
    // An HTTP error is tried again after five seconds without a report, unlike an answer with a
    // nonzero rc, which fails the file.
    answerWith("/nodes/pick", "", 500);
    use(server.url());
    service->Upload(file("a", 9), 0, false, "");
    ASSERT_TRUE(waitsFor(5s));
    server.mend();
    EXPECT_TRUE(pumpUntil([&] {
        clock.advance(50ms);
        return !reports.empty();
    }));
    upTo("a 2 100");
}

TEST_F(Upload, MayBeCancelledOrDeletedInEachReport)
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
            // The second file ends the list with its three reports, 0, 99 and 100, so the fourth
            // from the end is the last one of the first file. It must be the report in which that
            // file was cancelled.
            EXPECT_EQ(all.at(all.size() - 4), when);
        }
    }
}

} // namespace
