#pragma once

#include <QString>

/// Of the broadcast and of its recording.
enum class BKBroadcastStatus { Running = 1, Stopped, Paused };

enum class BKLeaveReason { Own, Ejected, TimeUp, Closed, EjectedWithReason };

/// What has changed about a user.
enum class BKUserUpdate { Roster, Role, Privilege, Status, Order };

/// One location of the classroom's servers.
struct BKIDCInfo {
    QString ID, Name;
    bool isCurrentIDC = false;
};
