#include "classroom/room/files/ftPayloads.h"
#include "tests/classroom/room/modules/ModuleTest.h"
#include "tests/classroom/room/modules/TestFile.h"

using namespace std::string_literals;

namespace {

using Files = ModuleTest;

TEST_F(Files, TravelWholeInBothDirections)
{
    constexpr std::size_t size = 17 * 65536 + 1; // more than is asked for at once
    playReady(
        [&](Party &tess) {
            const TestFile large("sums.tar.gz", size), copy("copy");
            EXPECT_FALSE(tess->FtSendFile(large.folder) || tess->FtSendFile(large.path + "~"));
            EXPECT_TRUE(tess->FtSendFile(large.path)
                        && hasSent("\x0B\0sums.tar.gz\2\0gz\xE9\3\0\0\0\0\0\0\1\0\x11\0"s));
            ASSERT_TRUE(tess.hearsAll({"file sums.tar.gz 1114113 1001", "sent 1"}));
            EXPECT_EQ(tess.count("sent *"), 17u);
            EXPECT_TRUE(tess->FtReceiveFile(notes.file, copy.path) && tess.hears("received 1 18")
                        && copy.isWhole(size));
            ASSERT_TRUE(tess.meet());
            EXPECT_TRUE(tess->FtNotifyFile(notes.file) && tess.hearsAll({"file end", "file empty 0 1002"}));
            EXPECT_FALSE(tess->FtReceiveFile(notes.file, copy.path));
            ASSERT_TRUE(tess.meet() && tess.hears("file block 65536 1002"));
            EXPECT_TRUE(tess->FtReceiveFile(notes.file, "/dev/full") && tess.hears("file end"));
            EXPECT_TRUE(tess->FtReceiveFile(notes.file, copy.path) && tess.hears("received 1 1")
                        && copy.isWhole(65536));
            EXPECT_TRUE(tess->FtNotifyFile2(notes.file));
        },
        [&](Party &ann) {
            const TestFile copy("copy"), empty("empty"), block("block", 65536);
            ASSERT_TRUE(ann.hears("file sums.tar.gz 1114113 1001"));
            EXPECT_FALSE(ann->FtReceiveFile(notes.file, copy.folder));
            EXPECT_TRUE(ann->FtReceiveFile(notes.file, copy.path) && ann->FtCancelFile(notes.file));
            receive(ann, SESSION_FT, ModulePdu::Encode(FtCommandPdu{notes.file}), 77); // it is not his
            IFileBlockSink &module = ann->GetRoom().module<ModuleFt>();
            EXPECT_TRUE(ann->FtReceiveFile(notes.file, copy.path));
            module.OnRequestCacheData(notes.file, 0, "short");
            EXPECT_TRUE(ann.hears("file end") && ann->FtReceiveFile(notes.file, copy.path));
            module.OnRequestCacheData(notes.file, 18, "beyond");
            ASSERT_TRUE(pumpUntil([&] { return ann.count("received *") > 0; }));
            module.OnRequestCacheData(notes.file, 0, std::string(65536, 'x')); // once more
            EXPECT_TRUE(ann.hears("received 1 18") && copy.isWhole(size));
            EXPECT_EQ(ann.count("received *"), 17u);
            ASSERT_TRUE(ann.meet() && ann.hears("file end") && ann->FtSendFile(empty.path) && ann.meet());
            EXPECT_TRUE(ann->FtSendFile(block.path) && ann.hears("file end"));
        });
}

} // namespace
