#pragma once

#include "messaging/conversation/CPConversation.h"

/// A conversation as the list shows it at one moment.
struct ConversationSummary {
    explicit ConversationSummary(const CPConversationPtr &conversation);

    /// The name of a person, group or room as far as this machine knows it, else the chatter itself.
    static QString nameOf(const QString &chatter, CPMessageType type = CPMessageType::Chat);
    /// What a body says, in one short line; empty for a file or a command.
    static QString lineOf(const CPMessageBody &body);

    QString placeholder() const;
    /// Empty for the placeholder.
    QString pictureAddress() const;
    QString preview() const;
    QString time() const;

    bool operator==(const ConversationSummary &) const = default;

    CPConversationPtr conversation;
    QJsonObject ext;
    QString name;
    CPMessagePtr latest;
    qint64 timestamp;
    int unreadCount;
};
