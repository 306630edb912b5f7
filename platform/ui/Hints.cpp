#include "platform/ui/Hints.h"

#include "platform/ui/HintPanel.h"
#include "platform/ui/Window.h"

#include <QPointer>

namespace hints {
namespace {

QPointer<HintPanel> panel;

void show(const HintPanel::Hint &hint)
{
    delete panel;
    if (Window *window = Window::key())
        panel = new HintPanel(window, hint);
}

}

void showError(const QString &text) { show({.text = text, .kind = HintPanel::Kind::Error}); }
void showSuccess(const QString &text) { show({.text = text, .kind = HintPanel::Kind::Success}); }

void showProgress(const QString &text, QObject *waiter)
{
    show({.text = text, .kind = HintPanel::Kind::Progress});
    if (panel && waiter)
        QObject::connect(waiter, &QObject::destroyed, panel, &HintPanel::leave);
}

void showText(const QString &text, int offset)
{
    const int height = Window::key() ? Window::key()->height() : 0;
    show({.text = text, .below = (height == 568 ? 200 : 150) + offset});
}

void hide()
{
    if (panel)
        panel->leave();
    panel = nullptr;
}

QString current() { return panel ? panel->text() : QString(); }

}
