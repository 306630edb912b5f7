/*
 * Maps red packet events onto signals and keeps nothing of its own: results and amounts pass as
 * they came, while tell converts ids, packets and grabs.
 */
#pragma once

#include "classroom/ui/facade/BKEvent.h"

/// Tells of red packets. Tips are not passed on.
class BKHongbaoEvent final : public IHongbaoEvent, BKEvent<BKBroadcastHongbaoDelegate>
{
public:
    using BKEvent::BKEvent;

private:
    void OnHongbaoCreate(int result, Text id) override { tell(&Delegate::onHongbaoCreate, result, id); }
    void OnHongbaoGrab(int result, Text id, std::uint32_t amount) override
    {
        // result is not examined here, so a listener has to check it before using amount.
        tell(&Delegate::onHongbaoGrabHongbao, result, id, amount);
    }
    void OnHongbaoQueryList(const std::vector<CHongbaoInfo> &packets) override
    {
        tell(&Delegate::onHongbaoQueryHongbaoList, packets);
    }
    void OnHongbaoQueryGrabList(Text id, const std::vector<CGrabInfo> &grabs) override
    {
        tell(&Delegate::onHongbaoQueryHongbaoGrabList, grabs, id);
    }
    void OnHongbaoQuerySelfGrabList(const std::vector<CUserGrabInfo> &grabs) override
    {
        tell(&Delegate::onHongbaoQuerySelfGrabList, grabs);
    }
    void OnHongbaoQueryBalance(bool ok, std::uint32_t balance) override
    {
        // The signal takes balance first, the reverse of the event; bool and number convert into
        // each other, so a swap would compile.
        tell(&Delegate::onHongbaoQueryBalance, balance, ok);
    }
    void OnHongbaoComing(const CHongbaoInfo &packet) override { tell(&Delegate::onHongbaoComingNotify, packet); }
    void OnHongbaoGrabbed(Text id, const CGrabInfo &grab, std::int32_t type) override
    {
        tell(&Delegate::onHongbaoGrabbedNotify, id, grab, type);
    }
};
