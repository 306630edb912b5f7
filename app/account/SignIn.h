#pragma once

#include <QString>

#include <functional>

class ViewController;

/// The sign-in at the service and then at the messaging engine, under the progress hint of the screen that asks for
/// it. The student is told of whatever fails.
struct SignIn {
    ViewController *screen = nullptr;
    std::function<void()> accepted = [] {}; // by the service
    std::function<void()> refused = [] {};  // by the service
    std::function<void()> done = [] {};

    void start(const QString &account, const QString &password) const;
};
