/*
 * Turns the states of a LivePlayer into one line on a rounded dark panel. The constructor sets the
 * first words itself; after that each stateChanged either goes through say() or hides the panel. A
 * failing speaker is told as a hint instead, so it leaves the line as it is.
 */
#include "app/live/PlayerNotice.h"

#include "platform/base/Texts.h"
#include "platform/stream/LivePlayer.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Spinner.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/ViewController.h"

namespace {

constexpr int spinnerSide = 20;
constexpr int noticeHeight = 36;

}

PlayerNotice::PlayerNotice(LivePlayer &player, const QString &waitingText, QWidget *parent)
    : Panel({.fill = {0, 0, 0, 150}, .radius = noticeHeight / 2}, parent), spinner(new Spinner(theme::white, this)),
      label(new Label({}, {.size = theme::detail, .colour = theme::white}, this))
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    spinner->setGeometry(theme::margin, (noticeHeight - spinnerSide) / 2, spinnerSide, spinnerSide);
    say(text("live.connecting"), true);
    connect(&player, &LivePlayer::speakerFailed, this, [](const QString &why) { ViewController::showHint(why); });
    // The lambda outlives the constructor's arguments, so waitingText is copied into it. The
    // player is held by reference, which holds because the player itself sends this signal.
    connect(&player, &LivePlayer::stateChanged, this, [=, this, &player] {
        using enum LivePlayer::State;
        switch (player.state()) {
        case connecting:
        case buffering: return say(text("live.buffering"), true);
        case pictureless: return say(text("live.pictureless"), true);
        case waiting: return say(waitingText, true);
        case reconnecting: return say(text("live.reconnecting"), true);
        case unplayable: return say(text("live.unplayable"), false);
        case playing:
        case ended: return hide();
        }
    });
}

void PlayerNotice::say(const QString &words, bool isBusy)
{
    spinner->setVisible(isBusy);
    label->setText(words);
    // With a spinner the words begin 28 pixels further right, its 20 and a gap of 8. This comes
    // before place(), whose frame is measured from the label's right edge.
    label->setGeometry(theme::margin + (isBusy ? spinnerSide + 8 : 0), 0, label->sizeHint().width(), noticeHeight);
    place(this, [this] {
        QRect frame(0, 0, label->geometry().right() + theme::margin, noticeHeight);
        frame.moveCenter({parentWidget()->width() / 2, parentWidget()->height() / 4}); // hints take the middle
        return frame;
    });
    show();
}
