#include "app/live/MoviePlayerViewController.h"

#include "app/live/PlayerControls.h"
#include "app/live/PlayerNotice.h"
#include "platform/base/Texts.h"
#include "platform/stream/LivePlayer.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/pictures/VideoView.h"
#include "platform/ui/screens/Layout.h"

MoviePlayerViewController::MoviePlayerViewController(const QString &path) : path(path) {}

MoviePlayerViewController::~MoviePlayerViewController() = default;

void MoviePlayerViewController::viewDidLoad()
{
    auto *video = new VideoView(this);
    place(video, [this] { return rect(); });
    player = std::make_unique<LivePlayer>(QUrl::fromLocalFile(path), stream::Playback::Options(), video->inlet());
    new PlayerNotice(*player, text("live.replayWaiting"), this);
    controls = new PlayerControls(*player, this);
    onTap(video, [this] { controls->showForAWhile(); });

    auto *close = new Button({}, {.fill = {0, 0, 0, 100}, .radius = 17}, this);
    close->setPicture("browser_close", {20, 20});
    close->setAccessibleName(text("live.close"));
    close->setGeometry(10, 20, 34, 34);
    connect(close, &Button::clicked, this, [this] { dismiss(); });
    onKey(this, Qt::Key_Escape, [close] { close->click(); });
}

void MoviePlayerViewController::viewWillDisappear() { controls->setPaused(true); }

void MoviePlayerViewController::viewRemoved() { player.reset(); }
