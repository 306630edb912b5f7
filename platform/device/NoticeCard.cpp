#include "platform/device/NoticeCard.h"

#include "platform/base/Texts.h"
#include "platform/device/Presence.h"
#include "platform/ui/Drag.h"
#include "platform/ui/Newcomer.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationBar.h"
#include "platform/ui/screens/Window.h"

#include <QTimer>

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr auto betweenLooks = 250ms, toRead = 5000ms;

}

NoticeCard::NoticeCard(Window &window) : QObject(&window), window(window) {}

NoticeCard &NoticeCard::of(Window &window)
{
    static QPointer<NoticeCard> card;
    if (!card || &card->window != &window)
        card = new NoticeCard(window);
    return *card;
}

void NoticeCard::add(const Notice &notice)
{
    notices.insert(notice.isUrgent ? notices.end() : std::ranges::find_if(notices, &Notice::isUrgent), notice);
    connect(notice.shown, &QObject::destroyed, this, [this, shown = notice.shown] {
        notices.removeIf([shown](const Notice &other) { return other.shown == shown; });
        tellLast();
    });
    tellLast();
}

// On a card of its own, so that a finger which is down on the one before opens neither.
void NoticeCard::tellLast()
{
    if (panel && notices.isEmpty())
        guardPlaceOf(panel);
    delete panel;
    if (notices.isEmpty())
        return;
    panel = new Panel({.border = theme::line, .radius = 10}, &window);
    place(panel, [this] {
        const QRect phone = window.phone();
        return QRect(phone.left() + 8, phone.top() + NavigationBar::barHeight + 8, phone.width() - 16, 60);
    });
    (new PictureView("icon_share", panel))->setGeometry(12, 12, 36, 36);
    const Notice last = notices.last();
    const qsizetype others = notices.size() - 1;
    place(new Label(last.text, {.size = theme::detail, .lines = others ? 1 : 2}, panel),
          [this, others] { return panel->rect().adjusted(60, 8, -12, others ? -30 : -8); });
    if (others)
        place(new Label(text("notification.more").arg(others), {.size = theme::small, .colour = theme::faint}, panel),
              [this] { return panel->rect().adjusted(60, 32, -12, -8); });

    // What the student puts away himself is gone at once.
    onChoice(panel, [this, tapped = last.tapped] {
        panel->hide();
        tapped();
    });
    connect(new Drag(panel, Drag::Axis::Vertical), &Drag::ended, this, [this] {
        panel->hide();
        putAway();
    });
    read = 0ms;
    auto *clock = new QTimer(panel);
    clock->callOnTimeout(this, &NoticeCard::look);
    clock->start(betweenLooks);
    panel->show();
    panel->raise();
    letBeSeen(panel);
}

// A call may lie over the card, or everything behind a lock. Beside a window in front it can be tapped, but who works
// there has not read it.
void NoticeCard::look()
{
    const Presence &presence = Presence::instance();
    const bool isShown = presence.isSeen() && panel->isAncestorOf(window.childAt(panel->geometry().center()));
    read = isShown && presence.isActive() ? read + betweenLooks : 0ms;
    if (read >= toRead)
        putAway();
}

// What a call has kept from being told comes after it.
void NoticeCard::putAway()
{
    for (const Notice &notice : notices)
        if (notice.isUrgent == notices.last().isUrgent)
            notice.shown->deleteLater();
}
