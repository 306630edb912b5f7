/*
 * Tells the delegate when a shared screen begins and ends, and brings its frames by one of two
 * ways. With hardware decoding on and an OnAsData set on the delegate, encoded frames go straight
 * there; otherwise render takes them, and its signal passes the pictures on.
 */
#pragma once

#include "classroom/room/share/AsEvent.h"
#include "classroom/ui/facade/BKEvent.h"
#include "classroom/ui/media/BKDesktopShareRender.h"

/// Tells of a shared screen. This client shares none of its own.
class BKDesktopShareEvent final : public IAsEvent, BKEvent<BKBroadcastDesktopShareDelegate>
{
public:
    explicit BKDesktopShareEvent(BKBroadcastManager &manager) : BKEvent(manager)
    {
        // The connection has no context object; it may capture this because it goes when render, a
        // member, does.
        QObject::connect(&render, &BKDesktopShareRender::renderDesktopShareFrame,
                         [this](const QImage &frame) { tell(&Delegate::renderDesktopShareFrame, frame); });
    }

private:
    void OnAsJoinConfirm(bool isReady) override { tell(&Delegate::didReceiveDesktopShareModuleInitResult, isReady); }
    void OnAsBegin(UserId sharer) override { tell(&Delegate::didActivateDesktopShare, sharer); }
    void OnAsEnd() override { tell(&Delegate::broadcastManagerDidInactivateDesktopShare); }

    bool TakesEncodedFrames() override
    {
        return manager.hardwareAccelerateDecodeSupport() && delegate() && delegate()->OnAsData;
    }
    void OnAsData(media::ByteSpan frame, int width, int height) override
    {
        // Asked anew for each frame, so a change of setting or delegate takes effect in mid-share.
        if (TakesEncodedFrames())
            std::function{delegate()->OnAsData}(frame, width, height); // a copy: it may delete its delegate
        else
            render.renderDesktopShare(frame, width, height);
    }

    BKDesktopShareRender render;
};
