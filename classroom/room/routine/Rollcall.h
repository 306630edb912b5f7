#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/room/base/RoomBase.h"
#include "classroom/room/base/XmlMessage.h"

/// Both ends of a roll call: who calls keeps the table of answers, who is called shows in his status how it went.
class Rollcall
{
public:
    static constexpr const char *endTimeKey = "udk.last.rollcall.end.time";

    explicit Rollcall(RoomBase &room) : room(room) {}

    /// False until 35 seconds after the end of the last one, whoever has called it.
    bool Call(std::int32_t seconds);
    bool Answer();
    bool SaveResult();

    void OnCall(UserId by, std::int32_t seconds);
    void OnAnswer(UserId user);
    /// In the server's milliseconds; nothing when there is another server.
    void OnEndTime(std::optional<std::uint32_t> time) { lastEnd = time; }
    void Reset();

private:
    struct Entry {
        std::string name;
        bool hasAnswered = false;
    };

    bool SetStatus(std::uint32_t bits)
    {
        return room.SetMyStatus((room.GetMyStatus() & ~STATUS_ROLLCALL_MISSED) | bits);
    }
    [[nodiscard]] XmlElement Message(const char *type) const;

    RoomBase &room;
    std::map<UserId, Entry> table;
    std::uint32_t startTime = 0, endTime = 0; // seconds since 1970
    std::optional<std::uint32_t> lastEnd;
    UserId caller = 0;
    CTimerWrapper m_rollcallTimer;
};
