#pragma once

#include <atomic>

class CPMessage;

/// What a message can ask of the place where it lies.
class MessageStore
{
public:
    enum class Field { DeliveryState, Ext, Bodies };

    /// The store that was opened last; null before the first.
    static inline std::atomic<MessageStore *> current = nullptr;

    /// Writes the field into the message's row and, if there is one, pools the message. False unless the store of the
    /// message's own account is open.
    virtual bool write(CPMessage &message, Field field) = 0;

protected:
    ~MessageStore() = default;
};
