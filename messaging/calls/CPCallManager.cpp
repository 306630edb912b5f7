/*
 * Runs calls with another user by joining the signalling, which agrees on a session, to the media,
 * which carry sound and pictures. A call stays with the signalling until its status becomes
 * Accepted; then connectMedia starts the media and a network check that sets itself anew after
 * each look. Once the signalling has no session left, didCallStatusChanged stops the media and
 * drops what belonged to the call. Failures of media or network go back through terminateSession.
 * The public methods check ids and hand over to Parts, and signals leave through emitLater.
 */
#include "messaging/calls/CPCallManager.h"

#include "messaging/calls/NetworkWatch.h"
#include "messaging/calls/connection/CallMedia.h"
#include "messaging/calls/ice/DXICEManager.h"
#include "messaging/calls/signalling/CallSignalling.h"
#include "messaging/config/CPUsernameConverter.h"
#include "messaging/xmpp/XMPPManager.h"

namespace {

constexpr int leastBitrate = 150, mostBitrate = 1000;

// The public view of a call: a copy of its state at this moment, with the peer's address turned
// back into a user name.
CPCallSession sessionOf(const XMPPCallSession &call)
{
    return {call.sessionId, CPUsernameConverter::key2Username(call.remotePeer.peerJid.bare()), call.callType,
            call.callStatus, call.remotePeer.path.type};
}

}

// Starts and stops the media as the signalling goes, and watches them meanwhile.
class CPCallManager::Parts
{
public:
    Parts(CPCallManager &manager, XMPPManager &link, const CPDeviceManager &deviceManager,
          const std::atomic<bool> &isLockedScreen)
        : manager(manager), link(link), isLockedScreen(isLockedScreen), signalling(link, deviceManager, ice)
    {
        connect(&signalling, &CallSignalling::didCallStatusChanged, &manager,
                std::bind_front(&Parts::didCallStatusChanged, this));
        connect(&signalling, &CallSignalling::didCallStatusPauseAndResume, &manager,
                std::bind_front(&Parts::didCallStatusPauseAndResume, this));
    }

    Placed makeCall(const QString &chatter, CPCallType type, unsigned timeout);
    bool isCurrent(const QString &sessionId) const;
    bool hasPath(const QString &sessionId) const;
    void setMuted(bool muted);
    void setVideoPaused(bool paused);

    CPCallManager &manager;
    XMPPManager &link;
    const std::atomic<bool> &isLockedScreen;
    // connectMedia hands these three to the media when a call is accepted. A sound or bitrate set
    // later waits for the next call.
    std::shared_ptr<CallSound> sound;
    DisplayView displayView;
    int bitrate = leastBitrate;

    // The media and the signalling are built from ice, so it must be declared before them. Members
    // go in reverse order, so a running call and its timer end before the parts they use.
    DXICEManager ice;
    CallMedia media{ice};
    CallSignalling signalling;

private:
    // A call from the moment that it is accepted.
    struct Running {
        explicit Running(const CPCallSession &session) : session(session), network(session.type) {}

        const CPCallSession session;
        NetworkWatch network;
        // It is destroyed with the call, so networkDetection may use running without a check.
        Alarm networkTimer;
        // Kept apart from the pause for an unseen screen, so that coming back to the screen does
        // not undo the user's choice.
        bool isPausedByUser = false;
        // What the other party was last told of the own video.
        std::optional<bool> toldPaused;
    };

    void didCallStatusChanged(const XMPPCallSession &call, CPCallReason reason, const CPOutcome &error);
    void didCallStatusPauseAndResume(CPCallDataStatus status);
    void connectMedia(const CPCallSession &session, const CallPath &path);
    CallMedia::Video video() const;
    void networkDetection();
    void tellNetwork(CPCallNetworkStatus status);
    void followVideoPause(std::optional<bool> assumed);
    bool isUnseen() const { return isLockedScreen || manager.isInBackground; }

    std::optional<Running> running;
};

CPCallManager::Placed CPCallManager::Parts::makeCall(const QString &chatter, CPCallType type, unsigned timeout)
{
    const QString callee = CPUsernameConverter::username2Key(chatter);
    // A link that is reconnecting passes as logged in and fails below with ServerNotReachable, so
    // the caller can tell a lost connection from a missing login.
    const bool isLoggedIn = link.isLoggedIn() || link.isReconnecting();
    if (chatter.isEmpty())
        return errors::InvalidUsernameNULL;
    if (!isLoggedIn)
        return errors::ServerNotLogin;
    // Bare addresses are compared, so a user cannot call another device of the same account.
    if (XMPPJID(callee) == link.myJID().bareJID())
        return errors::InvalidUsername;
    if (!link.isConnected())
        return errors::ServerNotReachable;
    if (const CPOutcome error = signalling.makeCall(callee, type, std::chrono::seconds(timeout)))
        return *error;
    // makeCall gave no error, so there is a session to read.
    return sessionOf(*signalling.session());
}

bool CPCallManager::Parts::isCurrent(const QString &sessionId) const
{
    return signalling.session() && signalling.session()->sessionId == sessionId;
}

// While the path has no audio part, the voice figures for this session are answered as 0.
// isCurrent comes first because it makes sure that there is a session to look into.
bool CPCallManager::Parts::hasPath(const QString &sessionId) const
{
    return isCurrent(sessionId) && !signalling.session()->remotePeer.path.audio.isEmpty();
}

void CPCallManager::Parts::didCallStatusChanged(const XMPPCallSession &call, CPCallReason reason,
                                                const CPOutcome &error)
{
    const CPCallSession session = sessionOf(call);
    // Accepted is not reported from here. The program hears of it from the started callback below,
    // when the media run or could not start.
    if (session.status == CPCallStatus::Accepted)
        return connectMedia(session, call.remotePeer.path);
    // The end of a call that nobody knows leaves the present one alone.
    if (!signalling.session()) {
        media.stop();
        running.reset();
        displayView = {};
    }
    emitLater(&manager, &CPCallManager::callSessionStatusChanged, session, reason, error);
}

void CPCallManager::Parts::connectMedia(const CPCallSession &session, const CallPath &path)
{
    // A new Running replaces an earlier one with its timer and its pause state, so nothing has
    // been told to the new party yet.
    running.emplace(session);
    running->networkTimer.set(NetworkWatch::interval, [this] { networkDetection(); });
    // A voice call passes no video at all, which is how the media know the kind of call.
    media.start({
        .sessionId = session.sessionId,
        .path = path,
        .sound = sound,
        .video = session.type == CPCallType::Video ? std::optional(video()) : std::nullopt,
        .started =
            [=, this](const CPOutcome &error) {
                // The captured session still says Accepted, so a start that failed shows in the
                // reason and the error: Hangup with the error, None without.
                emitLater(&manager, &CPCallManager::callSessionStatusChanged, session,
                          error ? CPCallReason::Hangup : CPCallReason::None, error);
            },
        .failed =
            [=, this](const CPError &error) {
                // The call is ended through the signalling rather than here, so that the clean-up
                // in didCallStatusChanged serves this case too.
                signalling.terminateSession(session.sessionId, CPCallReason::Failure, error);
            },
    });
}

CallMedia::Video CPCallManager::Parts::video() const
{
    // Render is copied, but isUnseen is asked for each picture: drawing stops and resumes with the
    // screen while the media go on.
    return {displayView.frameSize, bitrate, [this, render = displayView.render](const QImage &picture) {
                if (render && !isUnseen())
                    render(picture);
            }};
}

// One look at the network: it follows the video pause, weighs what arrives and ends a call whose
// network is lost. The alarm fires once, so each look must set the next.
void CPCallManager::Parts::networkDetection()
{
    // A copy, since terminateSession below may end the call, and running->session with it, while
    // the id is still in use.
    const CPCallSession session = running->session;
    const bool hasVideo = session.type == CPCallType::Video;
    // The other party takes the video to be running until told otherwise, hence false: a pause is
    // news to it, a video that simply runs is not.
    if (hasVideo)
        followVideoPause(false);
    // A video call is judged by its pictures alone, a voice call by its sound.
    const int arriving = hasVideo ? media.videoFigures().remoteBitrate : media.voiceFigures().remoteBitrate;
    const bool isSilent = media.isNetworkUnAvailable();
    if (isSilent)
        signalling.answerAgain();
    // Look answers a status just when there is one to tell; other looks stay silent.
    if (const auto status = running->network.look(isSilent, arriving))
        tellNetwork(*status);
    // Returning before the alarm is set ends the looks.
    if (running->network.isLost())
        return signalling.terminateSession(session.sessionId, CPCallReason::Failure);
    running->networkTimer.set(NetworkWatch::interval, [this] { networkDetection(); });
}

void CPCallManager::Parts::tellNetwork(CPCallNetworkStatus status)
{
    const CPOutcome error = status == CPCallNetworkStatus::Normal
        ? CPOutcome()
        : CPError(status == CPCallNetworkStatus::Bad ? networkBad : networkUnavailable, {});
    // The number is 1 for a normal network and 0 otherwise; the error then tells a bad network
    // from an unavailable one.
    emitLater(&manager, &CPCallManager::callSessionNetWorkStatusChanged, running->session, error ? 0 : 1, error);
}

void CPCallManager::Parts::didCallStatusPauseAndResume(CPCallDataStatus status)
{
    if (!running)
        return;
    // Whatever the network seemed to lack, it was this.
    const bool hasVideo = running->session.type == CPCallType::Video;
    // This is the pause that stops the very stream networkDetection measures: pictures in a video
    // call, sound in a voice call.
    if (status == (hasVideo ? CPCallDataStatus::VideoPause : CPCallDataStatus::Mute))
        tellNetwork(CPCallNetworkStatus::Normal);
    emitLater(&manager, &CPCallManager::callSessionDataStatusChanged, running->session, status);
}

// Without an accepted call this does nothing, and the wish is not kept for a later one.
void CPCallManager::Parts::setMuted(bool muted)
{
    if (!running)
        return;
    media.setMuted(muted);
    signalling.sendSessionInfo(muted ? CPCallDataStatus::Mute : CPCallDataStatus::Unmute);
}

void CPCallManager::Parts::setVideoPaused(bool paused)
{
    if (!running)
        return;
    running->isPausedByUser = paused;
    // Nothing is assumed, so the first pause or resume by the user is sent in any case: an empty
    // optional differs from both true and false.
    followVideoPause({});
}

// `assumed` is what a party believes that has been told nothing yet.
void CPCallManager::Parts::followVideoPause(std::optional<bool> assumed)
{
    // Either reason is enough to pause. A user who resumes while the screen is locked stays paused
    // until a later look finds the screen in view.
    const bool isPaused = running->isPausedByUser || isUnseen();
    media.setVideoEncodeFlag(!isPaused);
    // With nothing told and false assumed, a visible video sends nothing. In the background true
    // differs from false: VideoPause goes out and is noted, and the return sends VideoResume. When
    // sending fails nothing is noted, so the next look tries again.
    if ((running->toldPaused ? running->toldPaused : assumed) != isPaused
        && signalling.sendSessionInfo(isPaused ? CPCallDataStatus::VideoPause : CPCallDataStatus::VideoResume))
        running->toldPaused = isPaused;
}

CPCallManager::CPCallManager(XMPPManager &link, const CPDeviceManager &deviceManager,
                             const std::atomic<bool> &isLockedScreen)
    : parts(std::make_unique<Parts>(*this, link, deviceManager, isLockedScreen))
{
    // When the account leaves, for whichever of these reasons, the present call is hung up.
    for (const auto accountLeft : {&XMPPManager::xmppDidLogoff, &XMPPManager::xmppDidLoginFromOtherDevice,
                                   &XMPPManager::xmppDidRemovedFromServer})
        connect(&link, accountLeft, this, &CPCallManager::clearCallManager);
}

// Defined here because unique_ptr needs the complete Parts to delete it.
CPCallManager::~CPCallManager() = default;

CPCallManager::Placed CPCallManager::asyncMakeVoiceCall(const QString &chatter, unsigned timeout)
{
    return parts->makeCall(chatter, CPCallType::Voice, timeout);
}

CPCallManager::Placed CPCallManager::asyncMakeVideoCall(const QString &chatter, unsigned timeout)
{
    return parts->makeCall(chatter, CPCallType::Video, timeout);
}

// An empty outcome says only that an id was given. What becomes of the call arrives through
// callSessionStatusChanged.
CPOutcome CPCallManager::asyncAnswerCall(const QString &sessionId)
{
    if (sessionId.isEmpty())
        return errors::CallInvalidId;
    parts->signalling.acceptIncomingSession(sessionId);
    return {};
}

CPOutcome CPCallManager::asyncEndCall(const QString &sessionId, CPCallReason reason)
{
    if (sessionId.isEmpty())
        return errors::CallInvalidId;
    parts->signalling.terminateSession(sessionId, reason);
    return {};
}

void CPCallManager::clearCallManager()
{
    if (const XMPPCallSession *call = parts->signalling.session())
        asyncEndCall(call->sessionId, CPCallReason::Hangup);
}

// Destroys the signalling, the media and any running call. The other methods use parts without a
// check, so this must come last.
void CPCallManager::stop() { parts.reset(); }

void CPCallManager::setSound(std::shared_ptr<CallSound> sound) { parts->sound = std::move(sound); }

void CPCallManager::setDisplayView(const QString &sessionId, const DisplayView &view)
{
    // A view for another session is ignored. It is read at acceptance and cleared at the end of
    // the call, so it has to be set in between the start of the session and its acceptance.
    if (parts->isCurrent(sessionId))
        parts->displayView = view;
}

// Values outside the range are moved to its edge: 50 becomes 150, and 2000 becomes 1000.
void CPCallManager::setBitrate(int bitrate) { parts->bitrate = std::clamp(bitrate, leastBitrate, mostBitrate); }
int CPCallManager::bitrate() const { return parts->bitrate; }
void CPCallManager::setVideoAdaptive(bool adaptive) { parts->media.setVideoAdaptive(adaptive); }

CPOutcome CPCallManager::markCallSession(const QString &sessionId, bool asSilence)
{
    if (sessionId.isEmpty())
        return errors::CallInvalidId;
    // An id that is not the present call's changes nothing and is no error.
    if (parts->isCurrent(sessionId))
        parts->setMuted(asSilence);
    return {};
}

// The same path as markCallSession, but for whichever call is running, so the other party is told
// here too.
void CPCallManager::pauseVoiceTransfer() { parts->setMuted(true); }
void CPCallManager::resumeVoiceTransfer() { parts->setMuted(false); }
void CPCallManager::pauseVideoTransfer() { parts->setVideoPaused(true); }
void CPCallManager::resumeVideoTransfer() { parts->setVideoPaused(false); }
void CPCallManager::processPreviewData(media::Picture picture) { parts->media.processPreviewData(std::move(picture)); }

void CPCallManager::takeRemotePicture(const QString &path, std::function<void(bool isSaved)> done)
{
    parts->media.takeRemotePicture(path, std::move(done));
}
bool CPCallManager::videoStartRecord(const QString &folder) { return parts->media.videoStartRecord(folder); }
CPResult<QString> CPCallManager::videoStopRecord() { return parts->media.videoStopRecord(); }

int CPCallManager::getAudioLevel(const QString &sessionId) const
{
    return parts->hasPath(sessionId) ? parts->media.voiceFigures().level : 0;
}

int CPCallManager::getAudioLocalBitrate(const QString &sessionId) const
{
    return parts->hasPath(sessionId) ? parts->media.voiceFigures().localBitrate : 0;
}

int CPCallManager::getAudioRemoteBitrate(const QString &sessionId) const
{
    return parts->hasPath(sessionId) ? parts->media.voiceFigures().remoteBitrate : 0;
}

// The video figures take no session id; they are whatever the media report at the moment.
int CPCallManager::getVideoTimedelay() const { return parts->media.videoFigures().timedelay; }
int CPCallManager::getVideoFramerate() const { return parts->media.videoFigures().framerate; }
int CPCallManager::getVideoLostcnt() const { return parts->media.videoFigures().lostcnt; }
int CPCallManager::getVideoWidth() const { return parts->media.videoFigures().width; }
int CPCallManager::getVideoHeight() const { return parts->media.videoFigures().height; }
int CPCallManager::getVideoRemoteBitrate() const { return parts->media.videoFigures().remoteBitrate; }
int CPCallManager::getVideoLocalBitrate() const { return parts->media.videoFigures().localBitrate; }
