#pragma once

#include "app/net/Reply.h"

class CFWebViewController;

/// A message that the service pushed to this device: a text, and the page behind it.
struct Push {
    qint64 id = 0;
    QString title = {};
    QString url = {};

    static Push fromPayload(const QVariantMap &payload);

    void reportAsRead(const Completion &done) const;

    /// Reports the push as read, then hands over its page. Any reply will do; without one the page is null.
    void open(QObject *asker, std::function<void(CFWebViewController *page)> show) const;
};

/// Keeps what a reply with the list of pushes says of unread ones, and tells the screens.
void takeUnreadPushes(const Reply &list);
