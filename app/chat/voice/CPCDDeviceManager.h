#pragma once

#include <QObject>

#include <functional>
#include <memory>
#include <optional>

class CPAudioPlayerUtil;
class CPAudioRecorderUtil;

struct VoiceError {
    enum Code {
        TooShort = -100,
        Unconvertible = -101,
        Recording = -102,
        NotRecording = -103,
        NotFound = 1010,
        Device = 1038
    };

    Code code;
    QString text; // for the student
};

/// A recording as it is sent, or why there is none.
struct RecordedVoice {
    QString path = {}; // of the AMR file
    int duration = 0;  // whole seconds
    std::optional<VoiceError> error = {};
};

/// Records and plays voice messages, one of each at a time, and sounds the note of a new message. It lives on the main
/// thread; a completion comes there, and only while its asker lives.
class CPCDDeviceManager : public QObject
{
    Q_OBJECT

public:
    using Played = std::function<void(const std::optional<VoiceError> &error)>;

    static constexpr int recordMinDuration = 1; // seconds

    static CPCDDeviceManager &sharedInstance();
    ~CPCDDeviceManager() override;

    bool cpCheckMicrophoneAvailability() const;
    /// The file will lie in the chat buffer. A microphone that cannot be opened is told by recordingFailed().
    std::optional<VoiceError> asyncStartRecordingWithFileName(const QString &name);
    void asyncStopRecordingWithCompletion(QObject *asker, std::function<void(const RecordedVoice &)> done);
    void cancelCurrentRecording();
    bool isRecording() const { return recorder != nullptr; }
    /// From 0 to 1.
    double cpPeekRecorderVoiceMeter() const;

    /// Plays an AMR file. The completion of one that is stopped, or gives way to another, never comes.
    void asyncPlayingWithPath(const QString &path, QObject *asker, Played done);
    void stopPlaying();
    bool isPlaying() const { return player != nullptr; }

    void playNewMessageSound();

signals:
    /// The recording is over, and lost.
    void recordingFailed(const QString &reason);

private:
    CPCDDeviceManager();

    std::unique_ptr<CPAudioRecorderUtil> recorder;
    QString recordPath;
    std::unique_ptr<CPAudioPlayerUtil> player;
};
