#pragma once

#include <QPointer>

#include <functional>

/// Who wants to hear of something, and what it then does: {this, [this](const Reply &reply) { … }}.
/// Once the owner is gone, nothing is called.
template <typename Value>
struct Listener {
    QPointer<QObject> owner;
    std::function<void(const Value &)> action;

    void operator()(const Value &value) const
    {
        if (owner && action)
            action(value);
    }
};
