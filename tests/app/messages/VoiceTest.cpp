#include "app/chat/voice/CPCDDeviceManager.h"
#include "app/chat/voice/CPVoiceConverter.h"
#include "tests/app/AppTest.h"
#include "tests/support/Screen.h"
#include "tests/support/SpeakerEar.h"

#include <QSignalSpy>
#include <QtEndian>

namespace {

QByteArray chunk(const QByteArray &name, const QByteArray &body)
{
    const quint32 size = qToLittleEndian(quint32(body.size()));
    return name + QByteArray(reinterpret_cast<const char *>(&size), 4) + body + QByteArray(body.size() % 2, 0);
}

class Voice : public AppTest
{
protected:
    Voice() { configuration::set("microphone", "tone"); }

    QString file(const QString &name, const QByteArray &bytes)
    {
        EXPECT_TRUE(folders::writeFile(folder.filePath(name), bytes));
        return folder.filePath(name);
    }

    RecordedVoice stop()
    {
        std::optional<RecordedVoice> voice;
        devices.asyncStopRecordingWithCompletion(&window, [&](const RecordedVoice &recorded) { voice = recorded; });
        EXPECT_TRUE(waitFor([&] { return voice.has_value(); }));
        return voice.value_or(RecordedVoice());
    }

    // The code of the error, or 0.
    int play(const QString &path)
    {
        std::optional<int> code;
        devices.asyncPlayingWithPath(path, &window, [&](const auto &error) { code = error ? error->code : 0; });
        EXPECT_TRUE(waitFor([&] { return code.has_value(); }));
        return code.value_or(1);
    }

    QTemporaryDir folder;
    CPCDDeviceManager &devices = CPCDDeviceManager::sharedInstance();
    const QByteArray magic = "#!AMR\n", frame = '\x3c' + QByteArray(31, 0);
};

TEST_F(Voice, EveryLayoutOfAWavFileBecomesWholeFrames)
{
    const QByteArray format = QByteArray::fromHex("0100 0100 401f0000 803e0000 0200 1000");
    const QByteArray sound = chunk("data", QByteArray(2 * 8100, 0));
    const std::pair<QByteArray, int> cases[] = {
        {chunk("fmt ", format) + sound, 50},
        {chunk("fmt ", format + QByteArray(2, 0)) + sound, 50},
        {chunk("fmt ", format + QByteArray(24, 0)) + chunk("LIST", "data!") + sound + chunk("tail", QByteArray(640, 0)),
         50},
        {chunk("fmt ", format) + sound.left(8 + 700), 2},
        {chunk("fmt ", format) + chunk("LIST", "no sound"), 0},
        {chunk("fmt ", format) + "JUNK\xff\xff\xff\xff" + sound, 0},
        {chunk("fmt ", format).left(14), 0},
    };
    for (int number = 0; const auto &[chunks, frames] : cases) {
        const QString amr = folder.filePath(QString("语音%1.amr").arg(++number));
        EXPECT_EQ(CPVoiceConverter::wavToAmr(file("in.wav", chunk("RIFF", "WAVE" + chunks)), amr), frames) << number;
        EXPECT_EQ(folders::readFile(amr).size(), frames ? 6 + 32 * frames : 0) << number;
        EXPECT_EQ(folders::readFile(amr).startsWith(magic + '\x3c'), frames > 0) << number;
    }
}

TEST_F(Voice, AnAmrFileIsDecodedAsFarAsItIsWhole)
{
    const std::pair<QByteArray, int> cases[] = {
        {magic + frame.repeated(3).chopped(1), 2},
        {magic + frame + '\x04' + QByteArray(12, 0) + '\x7c' + frame, 4},
        {magic + frame + '\x64' + frame, 1},
        {magic, 0},
        {"#!AMR" + frame, 0},
        {magic + frame.repeated(50), 50},
    };
    const QString wav = folder.filePath("out.wav");
    for (const auto &[bytes, frames] : cases) {
        QFile::remove(wav);
        EXPECT_EQ(CPVoiceConverter::amrToWav(file("in.amr", bytes), wav), frames) << bytes.size();
        EXPECT_EQ(folders::readFile(wav).size(), frames ? 48 + 320 * frames : 0) << bytes.size();
    }
    EXPECT_EQ(folders::readFile(wav).left(48).toHex().toStdString(),
              "52494646a83e000057415645666d74201400000001000100401f0000803e0000020010000000000064617461803e0000");
}

TEST_F(Voice, WhatWasRecordedIsHeardAgainAlthoughItsTwinIsBroken)
{
    const SpeakerEar ear;
    ASSERT_FALSE(devices.asyncStartRecordingWithFileName("1234"));
    EXPECT_EQ(devices.asyncStartRecordingWithFileName("5678")->code, VoiceError::Recording);
    ASSERT_TRUE(waitFor([&] { return devices.cpPeekRecorderVoiceMeter() > 0.2; }));
    // A speaker keeps the microphone's pace, so it tells when a second has been heard.
    devices.asyncPlayingWithPath(file("silence.amr", magic + frame.repeated(3000)), &window,
                                 [](const auto &) { ADD_FAILURE(); });
    ASSERT_TRUE(waitFor([&] { return ear.heard().size() > 55000; }));

    const RecordedVoice voice = stop();
    ASSERT_TRUE(voice.path.endsWith("/Library/appdata/chatbuffer/1234.amr"));
    EXPECT_GE(voice.duration, 1);
    EXPECT_EQ(voice.duration, (folders::readFile(voice.path).size() - 6) / 32 / 50);
    const QString twin = CPVoiceConverter::twin(voice.path, "wav");
    EXPECT_FALSE(QFile::exists(twin));

    ASSERT_TRUE(folders::writeFile(twin, "RIFF"));
    EXPECT_EQ(play(voice.path), 0);
    EXPECT_GT(amplitudeOf(440, ear.heard(48000), 48000), 2000);
    EXPECT_FALSE(devices.isPlaying());
}

TEST_F(Voice, WhatFailsIsTold)
{
    EXPECT_EQ(stop().error->code, VoiceError::NotRecording);
    for (const char *name : {"", "../away"})
        EXPECT_EQ(devices.asyncStartRecordingWithFileName(name)->code, VoiceError::NotFound);
    configuration::set("microphone", "none");
    EXPECT_FALSE(devices.cpCheckMicrophoneAvailability());
    ASSERT_FALSE(devices.asyncStartRecordingWithFileName("short"));
    EXPECT_EQ(stop().error->code, VoiceError::TooShort);

    QSignalSpy failed(&devices, &CPCDDeviceManager::recordingFailed);
    ASSERT_FALSE(devices.asyncStartRecordingWithFileName("deaf"));
    ASSERT_TRUE(waitFor([&] { return !failed.isEmpty(); }));
    EXPECT_FALSE(devices.isRecording());

    EXPECT_EQ(play(folder.filePath("gone.amr")), VoiceError::Unconvertible);
    EXPECT_EQ(play(file("text.amr", "<html>")), VoiceError::Unconvertible);
    configuration::set("speaker", "none");
    EXPECT_EQ(play(file("whole.amr", magic + frame)), VoiceError::Device);
}

}
