#pragma once

#include <QObject>

#include <functional>
#include <memory>

/// Hands work from any thread to the thread of a listener: later, in order, and only while the listener lives. Unlike
/// a posted call, it ends safely with a listener on another thread.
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

/// Sends a signal from any thread: later, in order, on the thread of its sender.
template <typename Sender, typename Signal, typename... Values>
void emitLater(Sender *sender, Signal signal, const Values &...values)
{
    QMetaObject::invokeMethod(
        sender, [=] { std::invoke(signal, sender, values...); }, Qt::QueuedConnection);
}
