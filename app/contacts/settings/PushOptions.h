#pragma once

#include "app/contacts/people/Engine.h"
#include "app/session/Notifications.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/ViewController.h"

/// Has a screen show how the account's pushes are set, now and when the account comes: not before that is certain, as a
/// change may still be on its way.
inline void followPushOptions(ViewController &screen, const std::function<void()> &show)
{
    const auto load = [&screen, show] {
        const CPPushManager &push = engine().pushManager;
        if (push.isCertain() || !engine().chatManager.isLoggedIn())
            return show();
        const auto fetched = [show](const CPIgnoredGroups &result) {
            show();
            if (result.error)
                ViewController::showHint(result.error->description);
        };
        push.asyncFetchIgnoreGroupIds(&screen, screen.withHud(text("loadData"), fetched));
    };
    QObject::connect(&Notifications::instance(), &Notifications::loginStateChange, &screen, load);
    load();
}
