#pragma once

#include "classroom/room/base/RoomEvent.h"

#include <atomic>
#include <optional>
#include <thread>
#include <tuple>

class IChatEvent;
class IDocEvent;
class IAudioEvent;
class ILodEvent;
class IVideoEvent;
class IFtEvent;
class IVoteEvent;
class IAsEvent;
class IQaEvent;

/// The one way from the room and its modules to the application, on any thread:
///
///     sinks.Tell(&IChatEvent::OnChatEnable, true);
///
/// Without the sink nothing happens. The application may call any operation from there, also RoutineRelease; then the
/// sinks fall silent, and the room and its modules live until the call that is running has returned.
class Sinks
{
public:
    template <class Sink>
    void Set(Sink *sink)
    {
        std::get<std::atomic<Sink *>>(sinks) = sink;
    }

    template <class Sink>
    [[nodiscard]] bool Has() const
    {
        return std::get<std::atomic<Sink *>>(sinks) != nullptr;
    }

    template <class Sink, class... Parameters, class... Arguments>
    void Tell(void (Sink::*event)(Parameters...), Arguments &&...arguments)
    {
        const Call call(*this);
        if (Sink *const sink = std::get<std::atomic<Sink *>>(sinks))
            (sink->*event)(std::forward<Arguments>(arguments)...);
    }

    /// Nothing without the sink.
    template <class Answer, class Sink, class... Parameters, class... Arguments>
    std::optional<Answer> Ask(Answer (Sink::*question)(Parameters...), Arguments &&...arguments)
    {
        const Call call(*this);
        Sink *const sink = std::get<std::atomic<Sink *>>(sinks);
        return sink ? std::optional((sink->*question)(std::forward<Arguments>(arguments)...)) : std::nullopt;
    }

    [[nodiscard]] std::optional<std::int32_t> SettingQueryNumber(const std::string &key);
    [[nodiscard]] std::string SettingQuery(const std::string &key);
    void SettingSaveNumber(const std::string &key, std::int32_t value);
    void SettingSaveString(const std::string &key, const std::string &value);

    /// For the main thread. Silence waits for the calls that other threads have begun.
    [[nodiscard]] bool IsTelling() const { return callsHere > 0; }
    void Silence();

private:
    class Call
    {
    public:
        explicit Call(Sinks &sinks);
        ~Call() { --count; }

    private:
        std::atomic<int> &count;
    };

    template <class... Sink>
    using Pointers = std::tuple<std::atomic<Sink *>...>;

    Pointers<IRoomEvent, IChatEvent, IDocEvent, IAudioEvent, ILodEvent, IVideoEvent, IFtEvent, IVoteEvent, IAsEvent,
             IQaEvent, IHongbaoEvent>
        sinks;
    const std::thread::id mainThread = std::this_thread::get_id();
    std::atomic<int> callsHere = 0, callsElsewhere = 0;
};
