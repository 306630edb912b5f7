/*
 * Stands between the app and the classroom engine. The engine is made on first need, each delegate
 * setter plugs in a sink for its kind of event, and a timer gives the engine its beats. Connecting
 * by webcast ID or room number first fetches launch parameters through a helper, whose answer
 * leads to one of the launching methods; joining is a call of its own. In invalidate the fetch is
 * dropped and the engine released with its sinks, after which the timer runs out. The engine and
 * the sinks are made together and go together.
 */
#include "classroom/ui/facade/BKBroadcastManager.h"

#include "classroom/ui/diagnosis/BKDiagnosisInfo.h"
#include "classroom/ui/documents/BKDocView.h"
#include "classroom/ui/facade/BKAudioEvent.h"
#include "classroom/ui/facade/BKChatEvent.h"
#include "classroom/ui/facade/BKDesktopShareEvent.h"
#include "classroom/ui/facade/BKDocEvent.h"
#include "classroom/ui/facade/BKHongbaoEvent.h"
#include "classroom/ui/facade/BKInvestigationEvent.h"
#include "classroom/ui/facade/BKLodEvent.h"
#include "classroom/ui/facade/BKQaEvent.h"
#include "classroom/ui/facade/BKRoomEvent.h"
#include "classroom/ui/facade/BKVideoEvent.h"
#include "classroom/ui/facade/Call.h"
#include "classroom/ui/facade/proxies.h"
#include "classroom/ui/launch/BKBroadcastInitHelper.h"
#include "classroom/ui/media/soundDevices.h"
#include "platform/base/UserDefaults.h"

// A sink is empty until its delegate is first set. The engine is given plain pointers into these
// optionals, so a sink must not be moved or made anew while the engine uses it.
struct BKBroadcastManager::Events {
    std::optional<BKRoomEvent> room;
    std::optional<BKChatEvent> chat;
    std::optional<BKDocEvent> documents;
    std::optional<BKAudioEvent> audio;
    std::optional<BKVideoEvent> video;
    std::optional<BKDesktopShareEvent> share;
    std::optional<BKQaEvent> questions;
    std::optional<BKInvestigationEvent> votes;
    std::optional<BKLodEvent> lod;
    std::optional<BKHongbaoEvent> hongbao;
};

BKBroadcastManager &BKBroadcastManager::sharedBroadcastManager()
{
    static BKBroadcastManager &manager = *new BKBroadcastManager; // for good: the engine ends later than statics do
    return manager;
}

BKBroadcastManager::BKBroadcastManager()
{
    logged();
    installSoundDevices();
    isCanCaptureCameraOut = true;
    // The engine gets 50 beats a second; a coarse timer may be off by some percent.
    mTimer.setTimerType(Qt::PreciseTimer);
    mTimer.setInterval(20);
    mTimer.callOnTimeout(this, &BKBroadcastManager::heartBeat);
}

// Delegates

IRoutine &BKBroadcastManager::routine()
{
    // Runs on first use and again after invalidate. The new set of sinks is empty, so an engine
    // made after invalidate hears of no sink until the delegate setters are called again. Without
    // an engine the program ends here, which is why callers get a reference and need no check.
    if (!mRoutine) {
        mRoutine = RoutineInstance();
        if (!mRoutine)
            qFatal("The classroom engine has no thread to run on");
        events = std::make_shared<Events>();
    }
    return *mRoutine;
}

// The delegate's type picks its place among the delegates, and the member pointer picks the sink
// that belongs to it. The engine is told of the sink only when it is made; setting another
// delegate later swaps the pointer and leaves the sink in place.
template <class Delegate, class Event, class Sink>
Event &BKBroadcastManager::attach(Delegate *delegate, std::optional<Event> Events::*event,
                                  void (IRoutine::*set)(Sink *))
{
    std::get<QPointer<Delegate>>(delegates) = delegate;
    IRoutine &engine = routine();
    // This must follow routine(), which makes the events when there are none yet.
    std::optional<Event> &sink = *events.*event;
    if (!sink)
        (engine.*set)(&sink.emplace(*this));
    return *sink;
}

void BKBroadcastManager::setBroadcastDelegate(BKBroadcastDelegate *delegate)
{
    logged();
    attach(delegate, &Events::room, &IRoutine::SetRoomEvent);
}

void BKBroadcastManager::setChatDelegate(BKBroadcastChatDelegate *delegate)
{
    logged();
    attach(delegate, &Events::chat, &IRoutine::SetChatEvent);
}

void BKBroadcastManager::setDocumentDelegate(BKBroadcastDocumentDelegate *delegate)
{
    logged();
    attach(delegate, &Events::documents, &IRoutine::SetDocEvent);
}

void BKBroadcastManager::setAudioDelegate(BKBroadcastAudioDelegate *delegate)
{
    logged();
    attach(delegate, &Events::audio, &IRoutine::SetAudioEvent);
}

void BKBroadcastManager::setVideoDelegate(BKBroadcastVideoDelegate *delegate)
{
    logged();
    // Unlike the sink, which is made once, the receiver of raw frames is passed on at each call,
    // so that a new delegate gets them too.
    attach(delegate, &Events::video, &IRoutine::SetVideoEvent).takeRawFramesTo(delegate);
}

void BKBroadcastManager::setDesktopShareDelegate(BKBroadcastDesktopShareDelegate *delegate)
{
    logged();
    attach(delegate, &Events::share, &IRoutine::SetAsEvent);
}

void BKBroadcastManager::setQaDelegate(BKBroadcastQaDelegate *delegate)
{
    logged();
    attach(delegate, &Events::questions, &IRoutine::SetQaEvent);
}

void BKBroadcastManager::setInvestigationDelegate(BKBroadcastInvestigationDelegate *delegate)
{
    logged();
    attach(delegate, &Events::votes, &IRoutine::SetVoteEvent);
}

void BKBroadcastManager::setLodDelegate(BKBroadcastLodDelegate *delegate)
{
    attach(delegate, &Events::lod, &IRoutine::SetLodEvent);
}

void BKBroadcastManager::setHongbaoDelegate(BKBroadcastHongbaoDelegate *delegate)
{
    attach(delegate, &Events::hongbao, &IRoutine::SetHongbaoEvent);
}

void BKBroadcastManager::setDocumentView(BKDocView *view) { docView = view; }

// The cast holds because setDocumentView accepts nothing but a BKDocView.
BKDocView *BKBroadcastManager::documentView() const { return static_cast<BKDocView *>(docView.get()); }

// Coming and going

bool BKBroadcastManager::connectBroadcastWithConnectInfo(const BKConnectInfo &info)
{
    // True means only that a fetch has begun; its failure is told later through
    // didReceiveBroadcastConnectResult. When both a webcast ID and a room number are given, the
    // webcast ID wins.
    if (info.domain.isEmpty()) {
        logged("Domain is nil");
        return false;
    }
    if (!info.webcastID.isEmpty()) {
        logged("Using webcastID");
        fetch(info).fetchBroadcastInitParamWithWebcastID(info.webcastID);
        return true;
    }
    if (!info.roomNumber.isEmpty()) {
        logged("Using roomNumber");
        fetch(info).fetchBroadcastInitParamWithRoomNumber(info.roomNumber);
        return true;
    }
    logged("roomNumber or webcastID mustn't be nil");
    return false;
}

BKBroadcastInitHelper &BKBroadcastManager::fetch(const BKConnectInfo &info)
{
    // One fetch at a time: the answer to an earlier request must not launch a lesson once another
    // has been asked for.
    dropFetch();
    initHelper = new BKBroadcastInitHelper(info, this);
    proxies::useDesktops(info.domain, initHelper);
    connect(initHelper, &BKBroadcastInitHelper::didReceiveResult, this, &BKBroadcastManager::didReceiveResult);
    connect(initHelper, &BKBroadcastInitHelper::didReceiveDic, this, &BKBroadcastManager::didReceiveDic);
    connect(initHelper, &BKBroadcastInitHelper::didFailwithError, this, &BKBroadcastManager::didFailwithError);
    return *initHelper;
}

void BKBroadcastManager::dropFetch()
{
    if (!initHelper)
        return;
    // The helper lives on until the event loop deletes it, so it is disconnected first and a late
    // answer goes nowhere. Deleting it later also allows this to be called from within one of its
    // own signals.
    initHelper->disconnect(this);
    std::exchange(initHelper, nullptr)->deleteLater();
}

void BKBroadcastManager::didReceiveResult(Text launchText)
{
    logged("Fetching connecting params succeeded");
    if (!connectBroadcastWithKeyValueString(launchText))
        logged("BriskoSDK: connectBroadcastWithKeyValueString return NO");
}

void BKBroadcastManager::didReceiveDic(const QVariantMap &values)
{
    logged("Fetching connecting params succeeded");
    // A missing key reads as 0 or as an empty text and is passed on like that.
    if (!connetctBroadcastWithUserID(values["userId"].toLongLong(), values["siteId"].toLongLong(),
                                     values["webcastId"].toString(), values["clientApi"].toString()))
        logged("BriskoSDK: connetctBroadcastWithUserID return NO");
}

void BKBroadcastManager::didFailwithError(BKConnectResult code)
{
    logged(QString::number(int(code)));
    tell(&BKBroadcastDelegate::didReceiveBroadcastConnectResult, code);
}

bool BKBroadcastManager::connectBroadcastWithLaunchCode(Text code)
{
    // This comes before the launch, here and in the two methods below, because it makes the engine
    // if there is none.
    startHeartBeating();
    return logged().forward(&IRoutine::LaunchWithCode, code);
}

bool BKBroadcastManager::connectBroadcastWithKeyValueString(Text launchText)
{
    startHeartBeating();
    return logged().forward(&IRoutine::LaunchWithINI, launchText);
}

bool BKBroadcastManager::connetctBroadcastWithUserID(qint64 userID, qint64 siteID, Text webcastID, Text clientAPI)
{
    startHeartBeating();
    // The engine takes the values in another order than this method. Both ids are qint64, so
    // swapping them would still compile.
    return logged().forward(&IRoutine::LaunchWithParam, clientAPI, siteID, webcastID, userID);
}

bool BKBroadcastManager::join()
{
    // Each join starts with the usual camera, whatever was chosen in an earlier lesson.
    chooseUsualCamera();
    return logged().forward(&IRoutine::RoomJoin);
}

void BKBroadcastManager::chooseUsualCamera()
{
    if (!mRoutine)
        return;
    usingBackCamera = false;
    cameraLandScape = true;
}

bool BKBroadcastManager::leaveAndShouldTerminateBroadcast(bool terminate)
{
    return logged(QString("bTerminated: %1").arg(terminate)).forward(&IRoutine::RoomLeave, terminate);
}

void BKBroadcastManager::invalidate()
{
    const Call call = logged();
    dropFetch();
    isConnected = false;
    // The member is cleared before the release, so a second invalidate, even one that comes while
    // the release is running, ends here. The fetch has been dropped by then, as it can be under
    // way before there is an engine.
    if (!std::exchange(mRoutine, nullptr))
        return;
    RoutineRelease();
    if (events->video)
        events->video->StopCaptureVideo(); // the engine's own request no longer comes through
    // The sinks go after the release, because the engine holds pointers to them.
    events.reset();
}

void BKBroadcastManager::startHeartBeating()
{
    logged();
    routine();
    // The flag is set before the timer starts, as a beat that finds it false stops the timer.
    // Connecting again soon after invalidate thus keeps a timer that is still running.
    isConnected = true;
    if (!mTimer.isActive())
        mTimer.start();
}

// A routine that was released from within an event goes with the next beat, so the heart stops only after one more.
void BKBroadcastManager::heartBeat()
{
    // With a call still running, the beat is left out rather than nested inside it; the next one
    // is due 20 milliseconds later.
    if (runningCalls > 0)
        return;
    const Call call = quiet();
    if (!isConnected)
        mTimer.stop();
    RoutineHeartBeat();
}

// Settings

void BKBroadcastManager::redirectLogToFile() { BKDiagnosisInfo::shareInstance().redirectNSlogToDocumentFolder(); }

void BKBroadcastManager::redirectLogToTerminal() { BKDiagnosisInfo::shareInstance().restoreOutput(); }

void BKBroadcastManager::setLogLevel(qint64 level)
{
    // A level that does not fit into an int is ignored rather than cut: 4294967297 would otherwise
    // turn into 1.
    if (level == int(level))
        RoutineSetLogLevel(int(level));
}

void BKBroadcastManager::setHardwareAccelerateDecodeSupport(bool on)
{
    // The decoder setting reaches the engine at once, and is also kept in the member and in the
    // user's defaults.
    RoutineSetHardDecoder(on);
    decodesByHardware = on;
    UserDefaults::standard().set("HardWareAccelerateDecode", on);
}

void BKBroadcastManager::setHardwareAccelerateEncodeSupport(bool on)
{
    // Unlike the decoder setting, this one makes no call to the engine here; it is only noted in
    // the member and in the user's defaults.
    hardwareAccelerateEncodeSupport = on;
    UserDefaults::standard().set("HardWareAccelerateEncode", on);
}
