#pragma once

#include "messaging/conversation/CPConversation.h"

/// A conversation as the list shows it at one moment.
struct ConversationSummary {
    explicit ConversationSummary(const CPConversationPtr &conversation);

    /// What the student knows a person, a group or a room as.
    static QString nameOf(const QString &chatter, CPMessageType type);
    /// What a body says, in one short line; empty for a file or a command.
    static QString lineOf(const CPMessageBody &body);

    QString placeholder() const;
    QString preview() const;
    QString time() const;

    bool operator==(const ConversationSummary &) const = default;

    CPConversationPtr conversation;
    QString name;
    QString searched; // a person is found by their own name, too, where a note name stands
    QString picture;
    CPMessagePtr latest;
    qint64 timestamp;
    int unreadCount;
};
