/*
 * Counts the running calls to the application, so that it can be cut off without pulling objects
 * from under a call. Settings are queried and saved through the same counted path.
 */
#include "classroom/room/base/Sinks.h"

// Calls are counted apart by thread, because Silence may run inside a call on the main thread and
// would wait for itself forever.
Sinks::Call::Call(Sinks &sinks)
    : count(std::this_thread::get_id() == sinks.mainThread ? sinks.callsHere : sinks.callsElsewhere)
{
    ++count;
}

void Sinks::Silence()
{
    // The pointers go first: a call is counted before it reads its sink, so once the count is 0 no
    // other thread still uses an old one.
    std::apply([](auto &...sink) { ((sink = nullptr), ...); }, sinks);
    while (callsElsewhere > 0)
        std::this_thread::sleep_for(std::chrono::microseconds(200));
}

std::optional<std::int32_t> Sinks::SettingQueryNumber(const std::string &key)
{
    std::int32_t value = 0;
    // Nothing comes back both without a sink and when the application does not have the number.
    return Ask(&IRoomEvent::OnSettingQueryNumber, key, value).value_or(false) ? std::optional(value) : std::nullopt;
}

std::string Sinks::SettingQuery(const std::string &key)
{
    std::string value;
    Tell(&IRoomEvent::OnSettingQueryString, key, value);
    UC_LOG(Info, "RtRoutineImpl::SettingQuery, key = " << key << ", val = " << std::string_view(value).substr(0, 64));
    return value;
}

void Sinks::SettingSaveNumber(const std::string &key, std::int32_t value)
{
    Tell(&IRoomEvent::OnSettingSaveNumber, key, value);
}

void Sinks::SettingSaveString(const std::string &key, const std::string &value)
{
    Tell(&IRoomEvent::OnSettingSaveString, key, value);
}
