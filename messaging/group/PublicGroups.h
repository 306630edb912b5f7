#pragma once

#include "messaging/base/CPCursorResult.h"
#include "messaging/group/GroupEvents.h"

class ChatCore;

using CPGroupsPage = CPResult<CPCursorResult<CPGroupPtr>>;

/// The groups that anybody may find, as the service lists them. Both functions wait for it.
namespace publicgroups {

/// What follows the cursor of the page before; without a size, the service's first page.
CPGroupsPage fetchPage(const ChatCore &chat, const QString &cursor, qint64 pageSize);
CPGroupsResult fetchAll(const ChatCore &chat);

}
