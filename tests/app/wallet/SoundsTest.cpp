#include "app/common/utils/ZCAudioTool.h"
#include "tests/support/Screen.h"
#include "tests/support/SpeakerEar.h"

#include <gtest/gtest.h>

#include <QDataStream>
#include <QDir>
#include <QTemporaryDir>

#include <ranges>

namespace {

struct SoundsTest : testing::Test {
    SoundsTest() { tool.resources = folder.path(); }
    ~SoundsTest() override { tool.receiveMemoryWarning(); }

    // Ten seconds whose samples count up from the first, ten a second.
    void write(const QString &name, qint16 first)
    {
        QDir(folder.path()).mkpath("songs");
        QFile file(folder.filePath(name));
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(QByteArray::fromHex(
            "52494646 ec000000 57415645 666d7420 10000000 0100 0100 0a000000 14000000 0200 1000 64617461 c8000000"));
        QDataStream samples(&file);
        samples.setByteOrder(QDataStream::LittleEndian);
        for (qint16 index = 0; index < 100; ++index)
            samples << qint16(first + index);
    }

    bool reaches(int low, int high)
    {
        return waitFor([&] {
            const auto last = ear.heard(1);
            return !last.empty() && last[0] >= low && last[0] < high;
        });
    }

    SpeakerEar ear;
    QTemporaryDir folder;
    ZCAudioTool &tool = ZCAudioTool::sharedZCAudioTool();
};

TEST_F(SoundsTest, AKeyClicks)
{
    ZCAudioTool::initSystemSoundWithName("Tock").play();
    EXPECT_TRUE(waitFor([this] { return std::ranges::any_of(ear.heard(), [](int sample) { return sample > 3000; }); }));
}

TEST_F(SoundsTest, MusicGoesOnAfterAPauseAndBeginsAnewAfterAStop)
{
    tool.playAudioWithAudioName("a.wav"); // still missing
    write("a.wav", 1000);
    tool.playAudioWithAudioName("a.wav");
    ASSERT_TRUE(reaches(1002, 1100));
    const auto firstAfterPlay = [this] {
        const std::size_t before = ear.heard().size();
        tool.playAudioWithAudioName("a.wav");
        EXPECT_TRUE(waitFor([&] { return ear.heard().size() > before + 2000; }));
        const auto heard = ear.heard();
        return std::ranges::min(std::span(heard).subspan(before)
                                | std::views::filter([](int sample) { return sample > 0; }));
    };
    tool.pauseWithAudioName("a.wav");
    EXPECT_GE(firstAfterPlay(), 1002);
    tool.stopWithAudioName("a.wav");
    EXPECT_EQ(firstAfterPlay(), 1000);
}

TEST_F(SoundsTest, AnEffectIsReadOnceUntilMemoryIsShort)
{
    write("songs/b.wav", 2000);
    tool.playSoundWithSoundName("b.wav", "songs");
    write("songs/b.wav", 3000);
    tool.playSoundWithSoundName("b.wav", "songs");
    EXPECT_TRUE(reaches(2001, 2100));
    tool.receiveMemoryWarning();
    tool.playSoundWithSoundName("b.wav", "songs");
    EXPECT_TRUE(reaches(3000, 3100));
}

}
