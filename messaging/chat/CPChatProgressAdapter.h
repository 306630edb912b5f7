#pragma once

#include "messaging/message/CPMessage.h"

#include <algorithm>
#include <functional>

/// Lets a file transfer, which knows only how far it is, tell the application of one message.
struct CPChatProgressAdapter {
    /// From 0 to 1.
    void setProgress(float progress) const
    {
        if (chatProgress)
            chatProgress(std::clamp(progress, 0.f, 1.f), message);
    }

    std::function<void(float progress, const CPMessagePtr &message)> chatProgress;
    CPMessagePtr message;
};
