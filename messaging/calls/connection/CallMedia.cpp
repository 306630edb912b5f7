#include "messaging/calls/connection/CallMedia.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/calls/connection/routes.h"
#include "messaging/calls/ice/DXICEManager.h"
#include "messaging/calls/pictures/CallRecorder.h"
#include "messaging/calls/sockets/KeptSockets.h"
#include "messaging/calls/transport/VideoWrapper.h"
#include "messaging/calls/voice/VoeClient.h"
#include "platform/base/Relay.h"
#include "platform/base/WorkQueue.h"

#include <QFileInfo>

namespace {

// What runs, and what is asked of it: that may be said before it has started.
struct Legs {
    std::unique_ptr<VoeClient> voice;
    std::unique_ptr<VideoWrapper> video;
    bool isMuted = false;
    bool sendsVideo = true;

    void obey() const
    {
        if (voice && isMuted)
            voice->Stop();
        else if (voice)
            voice->FullDuplexSpeech();
        if (video)
            video->SetVideoEncodeFlag(sendsVideo);
    }
};

}

struct CallMedia::Parts {
    DXICEManager &ice;
    // Hears how the present call fares; ending it ends that.
    std::unique_ptr<QObject> listener = {};
    CallRecorder recorder = {};
    std::atomic<bool> isAdaptive = false;
    // Made and ended on the queue, and outside the lock.
    Shared<Legs> legs = {};
    std::shared_ptr<CallSound> sound = {};
    // From the first call on.
    std::optional<WorkQueue> queue = {};

    void change(const std::function<void(Legs &)> &how)
    {
        legs.change([&](Legs &it) {
            how(it);
            it.obey();
        });
    }

    CPOutcome connectVoice(const Plan &plan, KeptSockets &kept);
    void connectVideo(const Plan &plan, KeptSockets &kept);
    void release();
};

CPOutcome CallMedia::Parts::connectVoice(const Plan &plan, KeptSockets &kept)
{
    const auto failedOnce = [failed = plan.failed, told = std::make_shared<std::atomic_flag>()](const QString &reason) {
        if (!told->test_and_set())
            failed({errors::CallConnectFailure.code, reason});
    };
    sound = plan.sound;
    const auto route = voiceRoute(plan.path);
    auto voice = route && sound ? VoeClient::Register(*route, kept, *sound, failedOnce) : nullptr;
    if (!voice) {
        qCWarning(chirpa, "The voice of the call %s cannot start.", qPrintable(plan.sessionId));
        return errors::CallConnectFailure;
    }
    change([&](Legs &it) { it.voice = std::move(voice); });
    return {};
}

void CallMedia::Parts::connectVideo(const Plan &plan, KeptSockets &kept)
{
    const auto route = videoRoute(plan.path);
    if (!route)
        return;
    const auto &[size, bitrate, render] = *plan.video;
    auto video = VideoWrapper::StartVideo({*route, size, bitrate, render, recorder, isAdaptive}, kept);
    if (!video)
        qCWarning(chirpa, "The video of the call %s cannot start.", qPrintable(plan.sessionId));
    change([&](Legs &it) { it.video = std::move(video); });
}

void CallMedia::Parts::release()
{
    legs.change([](Legs &it) { return Legs{std::move(it.voice), std::move(it.video)}; });
    sound.reset();
}

CallMedia::CallMedia(DXICEManager &ice) : parts(new Parts{ice}) {}

CallMedia::~CallMedia() { stop(); }

void CallMedia::start(Plan plan)
{
    stop();
    parts->change([](Legs &it) {
        it.isMuted = false;
        it.sendsVideo = true;
    });
    parts->listener = std::make_unique<QObject>();
    plan.started = relayed(parts->listener.get(), plan.started);
    plan.failed = relayed(parts->listener.get(), plan.failed);
    const auto sockets = std::make_shared<std::future<KeptSockets>>(parts->ice.takeSockets());
    if (!parts->queue)
        parts->queue.emplace("call media");
    parts->queue->async([parts = parts.get(), plan, sockets] {
        KeptSockets kept = sockets->get();
        const CPOutcome outcome = parts->connectVoice(plan, kept);
        if (!outcome && plan.video)
            parts->connectVideo(plan, kept);
        plan.started(outcome);
    });
}

void CallMedia::stop()
{
    parts->listener.reset();
    if (parts->queue)
        parts->queue->async([parts = parts.get()] { parts->release(); });
}

void CallMedia::setMuted(bool muted)
{
    parts->change([=](Legs &it) { it.isMuted = muted; });
}

CallMedia::VoiceFigures CallMedia::voiceFigures() const
{
    return parts->legs.change([](Legs &it) {
        return it.voice ? VoiceFigures{.level = it.voice->GetAudioLevel(),
                                       .localBitrate = it.voice->GetLocalBitrate(),
                                       .remoteBitrate = it.voice->GetRemoteBitrate()}
                        : VoiceFigures();
    });
}

bool CallMedia::isNetworkUnAvailable() const
{
    return parts->legs.change([](Legs &it) { return !it.voice || it.voice->NetworkDisconnected(); });
}

void CallMedia::processPreviewData(media::Picture picture)
{
    parts->legs.change([&](Legs &it) {
        if (it.video)
            it.video->DeliverYUV(std::move(picture));
    });
}

void CallMedia::setVideoEncodeFlag(bool sending)
{
    parts->change([=](Legs &it) { it.sendsVideo = sending; });
}

void CallMedia::setVideoAdaptive(bool adaptive) { parts->isAdaptive = adaptive; }

CallMedia::VideoFigures CallMedia::videoFigures() const
{
    return parts->legs.change([](Legs &it) {
        return it.video ? VideoFigures{.timedelay = it.video->GetVideoTimedelay(),
                                       .framerate = it.video->GetVideoFramerate(),
                                       .lostcnt = it.video->GetVideoLostcnt(),
                                       .width = it.video->GetVideoWidth(),
                                       .height = it.video->GetVideoHeight(),
                                       .localBitrate = it.video->GetVideoLocalBitrate(),
                                       .remoteBitrate = it.video->GetVideoRemoteBitrate()}
                        : VideoFigures();
    });
}

void CallMedia::takeRemotePicture(const QString &path, std::function<void(bool isSaved)> done)
{
    parts->legs.change([&](Legs &it) {
        if (it.video && QFileInfo(path).suffix() == "jpeg")
            it.video->TakeRemotePicture(path, std::move(done));
    });
}

bool CallMedia::videoStartRecord(const QString &folder) { return parts->recorder.VideoStartRecord(folder); }

CPResult<QString> CallMedia::videoStopRecord() { return parts->recorder.VideoStopRecord(); }
