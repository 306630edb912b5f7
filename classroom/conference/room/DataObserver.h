#pragma once

#include "classroom/base/DataPackage.h"

#include <cstdint>

/// Is shown what a room and its sessions send.
class IDataObserver
{
public:
    /// The room itself has the session type 18.
    virtual void OnData(std::uint16_t sessionType, std::uint32_t destination, std::uint32_t flags,
                        CDataPackage data) = 0;
    virtual void OnRoomGone(std::uint32_t roomId) = 0;

protected:
    ~IDataObserver() = default;
};
