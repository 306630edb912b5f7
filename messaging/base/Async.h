#pragma once

#include "messaging/base/CPError.h"
#include "platform/base/Background.h"
#include "platform/base/Relay.h"

#include <functional>

/// How an operation ended that has something to give. Some give it together with an error.
template <typename Value>
struct CPResult {
    Value value = {};
    CPOutcome error = {};
};

/// Whether an event is also sent when somebody has asked for the result.
enum class Concerns { WhoeverAsked, Everybody };

/// The two further forms of a blocking operation, declared as one member beside it:
///
///     CPOutcome unblockBuddy(const QString &username);
///     const Async<&Contacts::unblockBuddy> asyncUnblockBuddy{this, &Contacts::didUnblockBuddy};
///
/// asyncUnblockBuddy(name) ends with the event, which is given the result and, if it takes them, the arguments.
/// asyncUnblockBuddy(name, asker, done) ends with done instead: on the asker's thread, if it still lives.
template <auto blocking>
class Async;

template <typename Owner, typename Result, typename... Arguments, Result (Owner::*blocking)(Arguments...)>
class Async<blocking>
{
public:
    template <typename Event>
    Async(Owner *owner, Event event, Concerns concerns = Concerns::WhoeverAsked)
        : owner(owner), tell(std::bind_front(&Async::send<Event>, owner, event)), concerns(concerns)
    {
    }
    /// For an operation that has no event.
    explicit Async(Owner *owner) : Async(owner, [](Owner *, const Result &) {}) {}

    void operator()(Arguments... arguments) const
    {
        run(arguments..., owner, [=, tell = tell](const Result &result) { tell(result, arguments...); });
    }

    void operator()(Arguments... arguments, const QObject *asker, std::function<void(const Result &)> done) const
    {
        if (concerns == Concerns::WhoeverAsked)
            return run(arguments..., asker, std::move(done));
        // The asker comes first, who may close what the others would close too.
        run(arguments..., owner, [=, owner = owner, tell = tell, first = relayed(asker, done)](const Result &result) {
            first(result);
            QMetaObject::invokeMethod(
                owner, [=] { tell(result, arguments...); }, Qt::QueuedConnection);
        });
    }

private:
    void run(Arguments... arguments, const QObject *asker, std::function<void(const Result &)> done) const
    {
        inBackground([=, owner = owner] { return (owner->*blocking)(arguments...); }, asker, std::move(done));
    }

    template <typename Event>
    static void send(Owner *owner, Event event, const Result &result, Arguments... arguments)
    {
        if constexpr (std::is_invocable_v<Event, Owner *, const Result &>)
            std::invoke(event, owner, result);
        else
            std::invoke(event, owner, result, arguments...);
    }

    Owner *owner;
    std::function<void(const Result &, Arguments...)> tell;
    Concerns concerns;
};
