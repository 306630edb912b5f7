#pragma once

#include "messaging/message/CPMessage.h"
#include "platform/base/Relay.h"

#include <algorithm>

/// Who wants to know how far the files of a message are: {this, [this](float progress, auto message, int body) { … }}.
/// It is told on its own thread, from 0 to 1 for each body with a file.
struct CPChatProgress {
    using Report = std::function<void(float progress, const CPMessagePtr &message, int body)>;

    CPChatProgress() = default;
    CPChatProgress(const QObject *listener, Report report) : report(relayed(listener, std::move(report))) {}

    Report report;
};

/// Lets a file transfer, which knows only how far it is, tell the application of one body of a message.
struct CPChatProgressAdapter {
    void setProgress(float progress) const
    {
        if (chatProgress.report)
            chatProgress.report(std::clamp(progress, 0.f, 1.f), message, body);
    }
    void setBytes(qint64 done, qint64 total) const { setProgress(total > 0 ? float(done) / float(total) : 0); }

    CPChatProgress chatProgress = {};
    CPMessagePtr message = {};
    int body = 0;
};
