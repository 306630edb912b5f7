#include "messaging/group/CPChatroom.h"

#include "messaging/base/Registry.h"

namespace {

// Never deleted: rooms may be held until the very end.
Registry<CPChatroom> &registry = *new Registry<CPChatroom>;

}

CPChatroomPtr CPChatroom::chatroomWithId(const QString &id)
{
    return isValidGroupId(id) ? registry.objectWithId(id, [&] { return new CPChatroom(id); }) : nullptr;
}

void CPChatroom::forgetAll() { registry.forgetAll(); }
