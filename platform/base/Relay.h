#pragma once

#include <QObject>

#include <functional>
#include <memory>

/// Hands work from any thread to the thread of a listener: later, in order, and only while the listener lives.
class Relay : public QObject
{
    Q_OBJECT

public:
    explicit Relay(const QObject *listener)
    {
        moveToThread(nullptr);
        connect(
            this, &Relay::post, listener, [](const std::function<void()> &work) { work(); }, Qt::QueuedConnection);
    }

signals:
    void post(const std::function<void()> &work);
};

/// The function as any thread may call it: it runs later, on the thread of the listener. An empty one does nothing.
template <typename... Values>
std::function<void(Values...)> relayed(const QObject *listener, std::function<void(Values...)> function)
{
    if (!listener || !function)
        return [](Values...) {};
    return [relay = std::make_shared<Relay>(listener), function](Values... values) {
        emit relay->post([=] { function(values...); });
    };
}
