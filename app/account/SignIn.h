#pragma once

#include <QString>

#include <functional>

class ViewController;

/// The sign-in at the service, under the progress hint of the screen that asks for it; the messaging engine follows on
/// its own. The student is told of whatever fails.
struct SignIn {
    ViewController *screen = nullptr;
    std::function<void()> refused = [] {};
    std::function<void()> done = [] {};

    void start(const QString &account, const QString &password) const;
};
