#pragma once

#include <QHash>
#include <QString>

#include <concepts>

enum class CPMessageType { Chat, GroupChat, ChatRoom };

/// A conversation is of the type of its messages.
using CPConversationType = CPMessageType;

/// Whose conversation it is: a person's, a group's or a chat room's. A name alone does not tell, since whoever founds
/// a group chooses its id, and may choose the name of a friend.
struct ConversationId {
    /// A name without a type is a person's.
    ConversationId(const std::convertible_to<QString> auto &name, CPConversationType type = CPConversationType::Chat)
        : name(name), type(type)
    {
    }

    bool isEmpty() const { return name.isEmpty(); }
    bool operator==(const ConversationId &) const = default;

    QString name;
    CPConversationType type;
};

inline size_t qHash(const ConversationId &id, size_t seed = 0) { return qHashMulti(seed, id.name, int(id.type)); }
