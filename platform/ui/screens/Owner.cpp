#include "platform/ui/screens/Owner.h"

#include "platform/ui/screens/ViewController.h"
#include "platform/ui/screens/Window.h"

void whenOwnerLeaves(QObject *owner, QObject *listener, const std::function<void()> &action)
{
    QObject::connect(owner, &QObject::destroyed, listener, action);
    if (Window *window = Window::key())
        QObject::connect(window, &Window::rootLeaving, listener, action);
    while (owner && !qobject_cast<ViewController *>(owner))
        owner = owner->parent();
    if (owner)
        QObject::connect(static_cast<ViewController *>(owner), &ViewController::removed, listener, action);
}
