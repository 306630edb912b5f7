/*
 * Runs at most one recorder and one player, and an empty pointer means that nothing is going on. A
 * recording starts under a plain file name, collects samples in its recorder, and is saved in the
 * background as AMR once it is stopped. Playback hands a file to a new player and turns whichever
 * signal comes into one completion. Both are dropped when the application quits.
 */
#include "app/chat/voice/CPCDDeviceManager.h"

#include "app/chat/voice/CPAudioPlayerUtil.h"
#include "app/chat/voice/CPAudioRecorderUtil.h"
#include "app/chat/voice/CPVoiceConverter.h"
#include "app/common/utils/ZCAudioTool.h"
#include "platform/base/Background.h"
#include "platform/base/Folders.h"
#include "platform/base/Texts.h"

#include <QCoreApplication>
#include <QDir>

namespace {

RecordedVoice failure(VoiceError::Code code, const char *key) { return {.error = VoiceError{code, text(key)}}; }

RecordedVoice save(const std::vector<std::int16_t> &samples, const QString &path)
{
    const QString wav = CPVoiceConverter::twin(path, "wav"), amr = CPVoiceConverter::twin(path, "amr");
    // Each step needs the one before it: the folder, the WAV in it, then the AMR made from that
    // WAV.
    const bool saved = QFileInfo(path).dir().mkpath(".") && folders::writeFile(wav, CPVoiceConverter::wavFile(samples))
        && CPVoiceConverter::wavToAmr(wav, amr) > 0;
    // The WAV is only a step on the way, so it goes whether or not the conversion worked.
    QFile::remove(wav);
    if (!saved)
        return failure(VoiceError::Unconvertible, "error.saveRecordFail");
    // The division cuts: 20,000 samples at 8000 a second are told as 2 seconds.
    return {amr, int(samples.size() / CPVoiceConverter::rate)};
}

}

CPCDDeviceManager::CPCDDeviceManager() : QObject(qApp)
{
    connect(qApp, &QCoreApplication::aboutToQuit, this, [this] {
        cancelCurrentRecording();
        stopPlaying();
    });
}

// Defined here because the header only declares the recorder and the player, and a unique_ptr
// needs the whole type to delete one.
CPCDDeviceManager::~CPCDDeviceManager() = default;

CPCDDeviceManager &CPCDDeviceManager::sharedInstance()
{
    // The first call needs a living application object, which becomes the parent.
    static auto *manager = new CPCDDeviceManager;
    return *manager;
}

bool CPCDDeviceManager::cpCheckMicrophoneAvailability() const
{
    return !device::OpenDevice::names(device::Kind::microphone).isEmpty();
}

std::optional<VoiceError> CPCDDeviceManager::asyncStartRecordingWithFileName(const QString &name)
{
    if (recorder)
        return VoiceError{VoiceError::Recording, text("error.recordStoping")};
    // The name is appended to a folder's path, so it must be a plain one.
    if (!folders::isPlainName(name))
        return VoiceError{VoiceError::NotFound, text("error.notFound")};
    recordPath = folders::library() + "/appdata/chatbuffer/" + name;
    recorder = std::make_unique<CPAudioRecorderUtil>();
    connect(recorder.get(), &CPAudioRecorderUtil::failed, this, [this](const QString &reason) {
        // The recorder is still emitting its signal here, so it is deleted later. isRecording() is
        // already false when the listeners hear of the failure.
        recorder.release()->deleteLater();
        emit recordingFailed(reason);
    });
    return {};
}

void CPCDDeviceManager::asyncStopRecordingWithCompletion(QObject *asker,
                                                         std::function<void(const RecordedVoice &)> done)
{
    if (!recorder)
        return done(failure(VoiceError::NotRecording, "error.recordNotBegin"));
    // The member is emptied first, so a completion that comes at once finds no recording and may
    // start the next.
    auto samples = std::exchange(recorder, {})->stop();
    // With a minimum of 1 second, 7999 samples are too short and 8000 are enough.
    if (samples.size() < recordMinDuration * CPVoiceConverter::rate)
        return done(failure(VoiceError::TooShort, "error.recordTooShort"));
    inBackground([samples = std::move(samples), path = recordPath] { return save(samples, path); }, asker, done);
}

void CPCDDeviceManager::cancelCurrentRecording() { recorder.reset(); }

double CPCDDeviceManager::cpPeekRecorderVoiceMeter() const { return recorder ? recorder->meter() : 0; }

void CPCDDeviceManager::asyncPlayingWithPath(const QString &path, QObject *asker, Played done)
{
    const auto finish = [this, asker = QPointer(asker), done](const std::optional<VoiceError> &error) {
        // Letting go before the completion runs lets that start another playback, and the player
        // outlives its own signal.
        player.release()->deleteLater();
        if (asker)
            done(error);
    };
    // Replacing a player deletes the old one and its connections with it, which is why its
    // completion stays away.
    player = std::make_unique<CPAudioPlayerUtil>(path);
    connect(player.get(), &CPAudioPlayerUtil::unreadable, this, [finish] {
        finish(VoiceError{VoiceError::Unconvertible, text("error.palyFail")});
    });
    connect(player.get(), &CPAudioPlayerUtil::ended, this, [finish](const QString &failure) {
        finish(failure.isEmpty() ? std::nullopt : std::optional(VoiceError{VoiceError::Device, failure}));
    });
}

void CPCDDeviceManager::stopPlaying() { player.reset(); }

void CPCDDeviceManager::playNewMessageSound() { ZCAudioTool::initSystemSoundWithName("Message").play(); }
