#pragma once

#include "messaging/base/Async.h"
#include "messaging/calls/CPCallSession.h"

#include <QObject>
#include <QSize>

#include <atomic>
#include <variant>

class CallSound;
class CPDeviceManager;
class QImage;
class XMPPManager;
namespace media {
class Picture;
}

/// Voice and video calls as the application uses them, one at a time. It lives on the thread of the window and never
/// waits; an event comes later, never inside the call that caused it.
class CPCallManager : public QObject
{
    Q_OBJECT

public:
    using Placed = std::variant<CPCallSession, CPError>;
    /// The codes of the errors of callSessionNetWorkStatusChanged.
    static constexpr int networkUnavailable = 1046, networkBad = 1047;

    /// Where the other party's video goes.
    struct DisplayView {
        /// Of the pictures that are sent.
        QSize frameSize = {288, 352};
        /// Called on a thread of the player.
        std::function<void(const QImage &picture)> render = {};
    };

    CPCallManager(XMPPManager &link, const CPDeviceManager &deviceManager, const std::atomic<bool> &isLockedScreen);
    ~CPCallManager() override;

    /// The time-out is in seconds, and counts as 70 at least.
    [[nodiscard]] Placed asyncMakeVoiceCall(const QString &chatter, unsigned timeout);
    [[nodiscard]] Placed asyncMakeVideoCall(const QString &chatter, unsigned timeout);
    /// These fail only for an empty id; how it went comes as an event.
    CPOutcome asyncAnswerCall(const QString &sessionId);
    CPOutcome asyncEndCall(const QString &sessionId, CPCallReason reason);
    /// Hangs up whatever call there is.
    void clearCallManager();
    /// For the end of the program: waits until no thread works for a call any more. Nothing may be asked afterwards.
    void stop();

    // Before the call is answered.

    void setSound(std::shared_ptr<CallSound> sound);
    void setDisplayView(const QString &sessionId, const DisplayView &view);
    /// Of the own video, 150 to 1000 kbit/s.
    void setBitrate(int bitrate);
    int bitrate() const;
    void setVideoAdaptive(bool adaptive);

    // While it runs. The other party is told of a pause.

    CPOutcome markCallSession(const QString &sessionId, bool asSilence);
    void pauseVoiceTransfer();
    void resumeVoiceTransfer();
    void pauseVideoTransfer();
    void resumeVideoTransfer();
    /// A picture of the own camera, from any thread.
    void processPreviewData(media::Picture picture);

    /// Saves the next picture that comes, if the path ends in ".jpeg", and then tells on any thread how that went.
    void takeRemotePicture(const QString &path, std::function<void(bool isSaved)> done = {});
    [[nodiscard]] bool videoStartRecord(const QString &folder);
    /// The file; empty when nothing was recorded. With an error it holds only the beginning.
    CPResult<QString> videoStopRecord();

    /// 0 to 9, and kbit/s; 0 for a call without a path, -1 without a voice.
    int getAudioLevel(const QString &sessionId) const;
    int getAudioLocalBitrate(const QString &sessionId) const;
    int getAudioRemoteBitrate(const QString &sessionId) const;
    /// Milliseconds, pictures a second, losses in a hundred, pixels, and kbit/s; -1 without a video.
    int getVideoTimedelay() const;
    int getVideoFramerate() const;
    int getVideoLostcnt() const;
    int getVideoWidth() const;
    int getVideoHeight() const;
    int getVideoRemoteBitrate() const;
    int getVideoLocalBitrate() const;

    /// Like a locked screen, it pauses the video in both directions.
    std::atomic<bool> isInBackground = false;

signals:
    /// The caller hears of Inviting, Negotiating, Connected, Accepted and Idle; the callee of New, Connected (it is to
    /// ring), Accepted and Idle.
    void callSessionStatusChanged(const CPCallSession &session, CPCallReason reason, const CPOutcome &error);
    /// With reason 0 and an error when the network is gone or bad; with 1 when all is well again.
    void callSessionNetWorkStatusChanged(const CPCallSession &session, int reason, const CPOutcome &error);
    void callSessionDataStatusChanged(const CPCallSession &session, CPCallDataStatus status);

private:
    class Parts;
    std::unique_ptr<Parts> parts;
};
