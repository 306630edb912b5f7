#include "platform/ui/screens/Owner.h"

#include "platform/ui/screens/ViewController.h"
#include "platform/ui/screens/Window.h"

#include <algorithm>

ViewController *screenOf(QObject *owner)
{
    while (owner && !qobject_cast<ViewController *>(owner))
        owner = owner->parent();
    return static_cast<ViewController *>(owner);
}

qsizetype placeOf(const ViewController *screen, const QList<ViewController *> &screens)
{
    const auto own = std::ranges::find_if(
        screens, [screen](const ViewController *each) { return each == screen || each->isAncestorOf(screen); });
    return own == screens.end() ? -1 : own - screens.begin();
}

void whenOwnerLeaves(QObject *owner, QObject *listener, const std::function<void()> &action)
{
    QObject::connect(owner, &QObject::destroyed, listener, action);
    if (Window *window = Window::key())
        QObject::connect(window, &Window::rootLeaving, listener, action);
    if (const ViewController *screen = screenOf(owner))
        QObject::connect(screen, &ViewController::removed, listener, action);
}
