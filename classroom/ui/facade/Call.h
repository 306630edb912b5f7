#pragma once

#include "classroom/room/routine/IRoutine.h"
#include "classroom/ui/facade/BKBroadcastManager.h"

/// One call of the manager into the engine. While it lasts the heart does not beat, even if a listener runs an event
/// loop, and the sinks live, even if a listener invalidates.
///
///     return logged().forward(&IRoutine::RoomGrantHost, userID);
class BKBroadcastManager::Call
{
public:
    Call(BKBroadcastManager &manager, Where where, const std::optional<QString> &entry);
    ~Call() { --manager.runningCalls; }
    Call(const Call &) = delete;

    /// Texts go as UTF-8. Without a routine the answer is an empty one.
    template <class Operation, class... Values>
    auto forward(Operation operation, Values &&...values) const
    {
        const auto call = [&] {
            return std::invoke(operation, *manager.mRoutine, forEngine(std::forward<Values>(values))...);
        };
        return hasRoutine() ? call() : decltype(call()){};
    }

    template <class... Values>
    bool forwardOrYes(Values &&...values) const
    {
        return !hasRoutine() || forward(std::forward<Values>(values)...);
    }

    /// Says in the log if not.
    [[nodiscard]] bool hasRoutine() const;
    void log(const QString &tail) const;

private:
    template <class Value>
    static decltype(auto) forEngine(Value &&value)
    {
        if constexpr (std::is_same_v<std::remove_cvref_t<Value>, QString>)
            return value.toStdString();
        else
            return std::forward<Value>(value);
    }

    BKBroadcastManager &manager;
    const Where where;
    const std::shared_ptr<Events> events = manager.events;
};
