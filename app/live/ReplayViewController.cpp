/*
 * Plays the recording at the item's replay_url in the picture of StreamScreen, with a notice and a
 * bar of controls laid over it. The window is kept awake according to pausedChanged, so a paused
 * recording lets the device sleep.
 */
#include "app/live/ReplayViewController.h"

#include "app/live/LiveShare.h"
#include "app/live/PlayerControls.h"
#include "app/live/PlayerNotice.h"
#include "app/web/CnTopShareView.h"
#include "platform/base/Texts.h"
#include "platform/stream/LivePlayer.h"
#include "platform/ui/Touch.h"
#include "platform/ui/pictures/VideoView.h"

ReplayViewController::ReplayViewController(const QVariantMap &item) : item(item) {}

ReplayViewController::~ReplayViewController() = default;

void ReplayViewController::viewDidLoad()
{
    StreamScreen::viewDidLoad();
    player = std::make_unique<LivePlayer>(item["replay_url"].toString(),
                                          stream::Playback::Options{.maxBufferTime = 10000}, video->inlet());
    new PlayerNotice(*player, text("live.replayWaiting"), this);
    controls = new PlayerControls(*player, this);
    controls->pausedChanged = [this](bool isPaused) { setAwake(!isPaused); };
    addCornerButton(1, "weike_share", "分享", [this] { CFShareView::show(liveShare::ofReplay(item), this); });
    onTap(video, [this] { controls->showForAWhile(); });
    onKey(this, Qt::Key_Escape, [this] { backBtnMethod(); });
}

void ReplayViewController::viewWillDisappear()
{
    controls->setPaused(true);
    StreamScreen::viewWillDisappear();
}

void ReplayViewController::viewRemoved()
{
    // The notice and the controls are children of this screen and outlive the player here. The
    // controls hold it in a QPointer, which becomes null.
    player.reset();
    StreamScreen::viewRemoved();
}
