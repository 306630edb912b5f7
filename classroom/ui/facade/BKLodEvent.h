/*
 * Forwards playback events, with the item converted to BKLodItem by tell. The signals bear the
 * names of the overridden methods, so the Delegate qualifier is what picks the signal.
 */
#pragma once

#include "classroom/ui/facade/BKEvent.h"

/// Tells of what is played into the room.
class BKLodEvent final : public ILodEvent, BKEvent<BKBroadcastLodDelegate>
{
public:
    using BKEvent::BKEvent;

private:
    void OnLodJoinConfirm(bool isReady) override { tell(&Delegate::OnLodJoinConfirm, isReady); }
    void OnLodFailed(Text what) override { tell(&Delegate::OnLodFailed, what); }
    void OnLodStart(const LiveodItem &item) override { tell(&Delegate::OnLodStart, item); }
    void OnLodSkip(const LiveodItem &item) override { tell(&Delegate::OnLodSkip, item); }
    void OnLodPause(const LiveodItem &item) override { tell(&Delegate::OnLodPause, item); }
    void OnLodStop(const LiveodItem &item) override { tell(&Delegate::OnLodStop, item); }
    void OnLodPlaying(const LiveodItem &item) override { tell(&Delegate::OnLodPlaying, item); }
    void OnLodResourceAdd(const LiveodItem &item) override { tell(&Delegate::OnLodResourceAdd, item); }
    // Brings the id alone, unlike OnLodResourceAdd, so a listener that needs the rest of the item
    // has to have kept it.
    void OnLodResourceRemove(Text id) override { tell(&Delegate::OnLodResourceRemove, id); }
};
