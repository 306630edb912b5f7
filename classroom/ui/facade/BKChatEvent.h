#pragma once

#include "classroom/room/chat/ChatEvent.h"
#include "classroom/ui/facade/BKEvent.h"

/// Tells what others write, with its sender and its plain text.
class BKChatEvent final : public IChatEvent, BKEvent<BKBroadcastChatDelegate>
{
public:
    using BKEvent::BKEvent;

private:
    void OnChatJoinConfirm(bool isReady) override { tell(&Delegate::didReceiveChatModuleInitResult, isReady); }
    void OnChatMessage(UserId sender, Text senderName, ChatKind kind, Text text, Text richText) override;
    void OnChatEnable(bool isAllowed) override { tell(&Delegate::didSetChattingEnabled, isAllowed); }
};
