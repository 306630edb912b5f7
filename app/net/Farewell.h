#pragma once

#include "app/net/Reply.h"

#include <QEventLoopLocker>

#include <chrono>
#include <optional>

/// For what must get through although the window is closed: the client runs on while one lives, for so long at most.
class StayRunning : public QObject
{
public:
    explicit StayRunning(std::chrono::seconds longest);

private:
    std::optional<QEventLoopLocker> client{std::in_place};
};

/// The same for a request whose screen goes too, such as the withdrawal of a question: until it is answered, for a few
/// seconds at most, and done() is called in any case.
Completion farewell(std::function<void(const Reply &)> done = {});
