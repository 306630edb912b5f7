#pragma once

#include "classroom/room/base/UserInfo.h"

/// On the main thread. Progress goes from 0 to 1.
class IFtEvent
{
public:
    virtual void OnFtJoinConfirm(bool /*isReady*/) {}
    virtual void OnFtParam(std::uint16_t /*maxCount*/, std::uint32_t /*maxSize*/) {}
    /// The name is one plain path component.
    virtual void OnFtFileNotify(std::uint32_t /*handle*/, const std::string & /*name*/, std::uint32_t /*size*/,
                                UserId /*sender*/)
    {
    }
    /// A transfer that has not reached 1 by now has failed.
    virtual void OnFtFileEnd(std::uint32_t /*handle*/) {}
    virtual void OnFtSendData(std::uint32_t /*handle*/, float /*progress*/) {}
    virtual void OnFtRecvData(std::uint32_t /*handle*/, float /*progress*/, float /*blocks*/) {}

protected:
    ~IFtEvent() = default;
};
