#include "platform/ui/screens/Hints.h"

#include "platform/ui/screens/HintPanel.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Owner.h"
#include "platform/ui/screens/Window.h"

#include <QPointer>

#include <ranges>

namespace hints {
namespace {

struct Progress {
    const QObject *owner;
    QPointer<HintPanel> panel;
};

QPointer<HintPanel> message;
QPointer<HintPanel> fading; // the last that has left
QList<Progress> running;    // the newest last

// All of them block, but only one hint is seen.
void showNewest()
{
    running.removeIf([](const Progress &progress) { return !progress.panel; });
    bool isFree = !message;
    for (const Progress &progress : running | std::views::reverse) {
        const bool waits = !progress.panel->parentWidget()->isWindow(); // with its screen
        progress.panel->setSeen(waits || std::exchange(isFree, false));
    }
    if (fading && !isFree)
        fading->hide(); // two that lie over each other would blink
}

void show(const HintPanel::Hint &hint)
{
    delete message;
    if (!Window::key())
        return;
    message = new HintPanel(Window::key(), hint);
    QObject::connect(message, &HintPanel::left, message, [panel = message] {
        fading = panel;
        if (message == panel)
            message = nullptr;
        showNewest();
    });
    showNewest();
}

}

void showError(const QString &text) { show({.text = text, .kind = HintPanel::Kind::Error}); }
void showSuccess(const QString &text) { show({.text = text, .kind = HintPanel::Kind::Success}); }

void showText(const QString &text, int offset)
{
    show({.text = text, .below = (screenSize().height() == 568 ? 200 : 150) + offset});
}

void hide()
{
    if (message)
        message->leave();
}

void showProgress(const QString &text, QObject *owner)
{
    delete message;
    endProgress(owner);
    if (!Window::key())
        return;
    auto *panel = new HintPanel(Window::key(), {.text = text, .kind = HintPanel::Kind::Progress});
    whenOwnerLeaves(owner, panel, [panel] { panel->leave(); });
    Window::key()->addOverlay(panel, owner);
    QObject::connect(panel, &HintPanel::left, panel, [panel] {
        fading = panel;
        running.removeIf([panel](const Progress &progress) { return progress.panel == panel; });
        showNewest();
    });
    QObject::connect(panel, &HintPanel::moved, showNewest);
    running.append({owner, panel});
    showNewest();
}

void endProgress(const QObject *owner)
{
    for (const Progress &progress : QList(running))
        if (progress.owner == owner && progress.panel)
            progress.panel->leave();
}

QString current()
{
    showNewest();
    return message ? message->text() : running.isEmpty() ? QString() : running.last().panel->text();
}

}
