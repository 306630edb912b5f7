#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/conference/units/UcPduBase.h"

#include <map>

class IChannelCallback
{
public:
    virtual void OnChannelData(const CUcPduBase &pdu) = 0;

protected:
    ~IChannelCallback() = default;
};

/// Who hears each channel. For a while after the join, units wait here for channels that nobody hears yet.
class ChannelTable
{
public:
    /// With `requested` the server has yet to confirm it. UC_ERROR_ALREADY_EXISTS: only the callback is new.
    int Register(std::uint32_t userId, std::uint32_t channel, IChannelCallback &callback, bool requested);
    int ConfirmJoin(std::uint32_t channel, std::uint32_t result);
    /// Without `confirmed` the channel is only marked as leaving, and is heard on.
    int RemoveChannel(std::uint32_t channel, bool confirmed);
    /// Answers those of the user's channels that the server knows of.
    std::vector<std::uint32_t> RemoveUser(std::uint32_t userId);
    /// For one who goes while its channels stay.
    void Forget(const IChannelCallback &callback);
    void Clear() { channels.clear(); }

    int HandleRoomData(const CUcPduBase &pdu);
    void StartHolding();
    void StopHolding();
    void FlushPendingRoomData();

private:
    struct Channel {
        std::uint32_t userId = 0;
        bool confirmed = false, requested = false, leaving = false;
        IChannelCallback *callback = nullptr;
    };
    /// As a message of its own: a unit may take up much more, and keep all that came with it.
    struct Held {
        std::uint32_t channel;
        std::string message;
    };

    bool Hold(const CUcPduBase &pdu);
    /// False when there is no such channel.
    bool Route(const CUcPduBase &pdu);

    std::map<std::uint32_t, Channel> channels;
    std::map<std::uint64_t, Held> held; // by arrival
    std::uint64_t nextArrival = 0;
    std::size_t heldWeight = 0;
    CTimerWrapper holdTimer;
};
