#pragma once

#include <QObject>

#include <functional>

/// Brings answers from other threads to the thread that made it, unless it has been told to forget them meanwhile.
class Errands
{
public:
    /// The callback, for any thread to call for as long as this object lives.
    template <typename... Arguments>
    std::function<void(Arguments...)> bringBack(std::function<void(Arguments...)> callback)
    {
        return [this, callback, sent = round](Arguments... arguments) {
            const auto answer = [=, this] {
                if (sent == round && callback)
                    callback(arguments...);
            };
            QMetaObject::invokeMethod(&home, answer, Qt::QueuedConnection);
        };
    }

    void forget() { ++round; }

private:
    QObject home;
    unsigned round = 0;
};
