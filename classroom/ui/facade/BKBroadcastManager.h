#pragma once

#include "classroom/room/documents/RtAnno.h"
#include "classroom/ui/facade/delegates/BKBroadcastAudioDelegate.h"
#include "classroom/ui/facade/delegates/BKBroadcastChatDelegate.h"
#include "classroom/ui/facade/delegates/BKBroadcastDelegate.h"
#include "classroom/ui/facade/delegates/BKBroadcastDesktopShareDelegate.h"
#include "classroom/ui/facade/delegates/BKBroadcastDocumentDelegate.h"
#include "classroom/ui/facade/delegates/BKBroadcastHongbaoDelegate.h"
#include "classroom/ui/facade/delegates/BKBroadcastInvestigationDelegate.h"
#include "classroom/ui/facade/delegates/BKBroadcastLodDelegate.h"
#include "classroom/ui/facade/delegates/BKBroadcastQaDelegate.h"
#include "classroom/ui/facade/delegates/BKBroadcastVideoDelegate.h"
#include "classroom/ui/media/BKVideoRender.h"

#include <QPointer>

#include <source_location>

class BKBroadcastInitHelper;
class BKDocView;
class IRoutine;

/// The application's one door to a live classroom, for the window's thread. Events are signals of delegates that the
/// application owns:
///
///     connect(&room, &BKBroadcastDelegate::didReceiveBroadcastConnectResult, this, ... manager.join() ...);
///     manager.setBroadcastDelegate(&room);
///     manager.connectBroadcastWithConnectInfo({.domain = ..., .roomNumber = ..., .watchPassword = ...});
///     ...
///     manager.invalidate();
///
/// A listener may call any operation, also invalidate. An operation's true means that the request is on its way.
/// Without a lesson the answer is false, 0 or nothing, unless it says otherwise.
class BKBroadcastManager : public QObject, public BKCaptureFlags
{
public:
    using Text = const QString &;

    static BKBroadcastManager &sharedBroadcastManager();

    /// Each holds until invalidate, or until the delegate goes.
    void setBroadcastDelegate(BKBroadcastDelegate *delegate);
    void setChatDelegate(BKBroadcastChatDelegate *delegate);
    void setDocumentDelegate(BKBroadcastDocumentDelegate *delegate);
    void setAudioDelegate(BKBroadcastAudioDelegate *delegate);
    void setVideoDelegate(BKBroadcastVideoDelegate *delegate);
    void setDesktopShareDelegate(BKBroadcastDesktopShareDelegate *delegate);
    void setQaDelegate(BKBroadcastQaDelegate *delegate);
    void setInvestigationDelegate(BKBroadcastInvestigationDelegate *delegate);
    void setLodDelegate(BKBroadcastLodDelegate *delegate);
    void setHongbaoDelegate(BKBroadcastHongbaoDelegate *delegate);
    /// Before a lesson's first setDocumentDelegate.
    void setDocumentView(BKDocView *view);
    [[nodiscard]] BKDocView *documentView() const;

    // Coming and going. Each way to connect ends in didReceiveBroadcastConnectResult, perhaps before it returns.
    bool connectBroadcastWithConnectInfo(const BKConnectInfo &info);
    bool connectBroadcastWithLaunchCode(Text code);
    bool connectBroadcastWithKeyValueString(Text launchText);
    bool connetctBroadcastWithUserID(qint64 userID, qint64 siteID, Text webcastID, Text clientAPI);
    bool join();
    bool leaveAndShouldTerminateBroadcast(bool terminate);
    /// Ends the lesson, or the attempt to connect, at once: its connections close, and the delegates hear no more.
    void invalidate();
    [[nodiscard]] bool isHeartBeating() const { return mTimer.isActive(); }

    // Settings
    /// The whole process's output goes there, until it is sent back to where it went before.
    void redirectLogToFile();
    void redirectLogToTerminal();
    void setLogLevel(qint64 level);
    void setQaHistoryMode(qint64 mode);
    [[nodiscard]] qint64 qaHistoryMode() const { return historyMode; }
    void setHardwareAccelerateDecodeSupport(bool on);
    [[nodiscard]] bool hardwareAccelerateDecodeSupport() const { return decodesByHardware; }
    void setHardwareAccelerateEncodeSupport(bool on);

    // The room
    bool setStatus(BKBroadcastStatus status);
    bool setRecordingStatus(BKBroadcastStatus status);
    quint32 broadcastRunningTime();
    bool setBroadcastInfo(Text key, qint64 value);
    bool pushUserQuantity2Web(bool push);
    bool publishRoomNotifyBroadcastMsg(Text notice);
    bool checkinCountDownFrom(qint32 seconds);
    bool checkin();
    bool handUp(Text extraData);
    bool handDown();
    QList<BKIDCInfo> getIDCArray();
    QString currentIDC();
    void setCurrentIDC(Text id);
    void stopLod(Text id);

    // Its users
    std::optional<BKUserInfo> queryUserInfoByID(qint64 userID);
    std::optional<BKUserInfo> queryMyUserInfo();
    bool grantHost(qint64 userID);
    bool grantPresentor(qint64 userID);
    bool roomGrantPresentor(qint64 userID);
    bool activateUserMicrophone(qint64 userID);
    bool inactivateUserMicrophone(qint64 userID);
    bool activateUserCamera(qint64 userID);
    bool inactivateUserCamera(qint64 userID);
    bool ejectUser(qint64 userID);
    bool inviteWebUser(qint64 userID, bool toActivateMicrophone);
    bool setUser(qint64 userID, bool chatEnabled);

    // Sound
    bool activateMicrophone();
    bool inactivateMicrophone();
    bool muteMicrophone(bool mute);
    bool isMicrophoneMute();
    qint64 microphoneVolume();
    bool setMicrophoneVolume(qint64 volume);
    bool activateSpeaker();
    bool inactivateSpeaker();
    bool muteSpeaker(bool mute);
    bool isSpeakerMute();
    qint64 speakerVolume();
    bool setSpeakerVolume(qint64 volume);

    // Video
    bool activateCamera();
    bool inactivateCamera();
    void switchToBackCamera(bool back, bool landScape);
    bool displayVideo(qint64 userID);
    bool undisplayVideo(qint64 userID);
    bool setVideo(qint64 userID, bool active);

    // Chat and questions
    bool sendMessage(const BKChatMessage &message, qint64 toUser);
    bool sendMessageToPanelist(const BKChatMessage &message);
    bool sendMessageToPublic(const BKChatMessage &message);
    bool askQuestion(Text question);
    bool answerQuestion(Text questionID, Text answer);
    bool setQuestion(Text questionID, bool publish);

    // Documents. The first also begins the upload of the pages.
    static constexpr quint32 noDocument = 0xFFFFFFFF;
    quint32 publishDocOpen(Text fileName);
    BKDocumentPtr publishDocOpenTwo(Text fileName);
    BKDocumentPtr publishDocGetCurrentDoc();
    bool publishDocTranslateBegin(quint32 fileHandle);
    bool publishDocTranslataData(quint32 fileHandle, quint32 pageHandle, quint32 pageWidth, quint32 pageHeight,
                                 qint32 bitCounts, Text titleText, Text fullText, Text aniCfg, Text pageComment,
                                 const QByteArray &data);
    bool publishDocTranslateEnd(quint32 fileHandle, bool bSuccess);
    /// These eight answer true without a lesson.
    bool publishDocRemoteOpen(Text fileName);
    bool publishDocGotoPage(quint32 docID, quint32 pageId, bool sync2other);
    bool publishDocGotoAnimation(quint32 docID, quint32 pageId, qint32 step, bool sync2other);
    bool publishDocSaveToServer(quint32 docID);
    bool publishDocClose(quint32 docID);
    bool publishDocAddAnnotation(quint32 docID, quint32 pageId, RtAnno &anno); // which is given its ids
    bool publishDocRemoveAnnotation(quint32 docID, quint32 pageId, const RtAnno &anno);
    bool publishDocRemoveAllAnnotation(quint32 docID, quint32 pageId);

    // Votes and answer cards
    bool addInvestigation(const BKInvestigation &vote);
    bool deleteInvestigation(Text id);
    bool publishInvestigation(Text id, bool forceAnswer);
    bool publishInvestigationResult(Text id);
    bool investigationDeadLine(Text id);
    bool submitInvestigation(Text id, const QList<BKInvestigationMyAnswer> &answers);
    bool investigationAddThirdUrl(Text url);
    bool investigationImport(Text votes);
    /// True with a lesson, even if there was nothing to export.
    bool investigationExport(QString &votes);
    bool cardSubmit(const QList<qint32> &items);

    // Red packets. The first two answer the new one's id.
    QString createHongbaoRandom(quint32 total, quint32 count, quint32 timeLimit, bool fixed, Text comment);
    QString createHongbaoForSomeBody(quint32 amount, quint32 timeLimit, qint64 receiveUserID, Text receiveUserName,
                                     Text comment);
    bool grabHongbao(Text id);
    bool queryHongbaoGrabList(Text id);
    bool queryHonbaoList();
    bool queryMyHongbaoGrabList();
    bool queryHonbaoBalance();

    /// For the sinks: the delegate of that kind or null, and one of its signals.
    template <class Delegate>
    [[nodiscard]] Delegate *delegate() const
    {
        return std::get<QPointer<Delegate>>(delegates);
    }
    template <class Delegate, class... Parameters, class... Values>
    void tell(void (Delegate::*signal)(Parameters...), Values &&...values) const
    {
        if (Delegate *const listener = delegate<Delegate>())
            (listener->*signal)(std::forward<Values>(values)...);
    }

    bool cameraLandScape = false;
    bool isSelfOrgnizer = false;
    BKCameraEngine *avsession = nullptr; // the own camera, once it has run

private:
    class Call;
    struct Events;
    using Where = std::source_location;

    BKBroadcastManager();

    /// One call into the engine, with and without a line in the log.
    Call logged(const QString &tail = {}, Where where = Where::current());
    Call quiet(Where where = Where::current());

    IRoutine &routine();
    template <class Delegate, class Event, class Sink>
    Event &attach(Delegate *delegate, std::optional<Event> Events::*event, void (IRoutine::*set)(Sink *));
    BKBroadcastInitHelper &fetch(const BKConnectInfo &info);
    void dropFetch();
    void didReceiveResult(Text launchText);
    void didReceiveDic(const QVariantMap &values);
    void didFailwithError(BKConnectResult code);
    void chooseUsualCamera();
    void startHeartBeating();
    void heartBeat();

    template <class... Delegate>
    using Weak = std::tuple<QPointer<Delegate>...>;
    Weak<BKBroadcastDelegate, BKBroadcastChatDelegate, BKBroadcastDocumentDelegate, BKBroadcastAudioDelegate,
         BKBroadcastVideoDelegate, BKBroadcastDesktopShareDelegate, BKBroadcastQaDelegate,
         BKBroadcastInvestigationDelegate, BKBroadcastLodDelegate, BKBroadcastHongbaoDelegate>
        delegates;
    QPointer<QObject> docView;
    qint64 historyMode = 0;
    std::atomic<bool> decodesByHardware = false;

    IRoutine *mRoutine = nullptr;
    std::shared_ptr<Events> events; // for as long as the routine
    BKBroadcastInitHelper *initHelper = nullptr;
    QTimer mTimer;
    bool isConnected = false;
    int runningCalls = 0;
};
