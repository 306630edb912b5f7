#pragma once

#include <cstdint>
#include <ctime>
#include <deque>

/// File handles that the server has handed out in advance.
class FileHandleMgr
{
public:
    [[nodiscard]] std::int32_t count() const { return std::int32_t(handles.size()); }
    void Add(std::uint32_t handle) { handles.push_back(handle); }
    /// The oldest; the time of day when there is none.
    std::uint32_t Take()
    {
        if (handles.empty())
            return std::uint32_t(std::time(nullptr));
        const std::uint32_t oldest = handles.front();
        handles.pop_front();
        return oldest;
    }
    void Clear() { handles.clear(); }

    std::int32_t wanted = 5;

private:
    std::deque<std::uint32_t> handles;
};
