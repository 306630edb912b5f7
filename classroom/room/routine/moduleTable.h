#pragma once

#include "classroom/room/base/ModuleBase.h"

/// The module that works on sessions of that type, made on first use. Null when there is none.
[[nodiscard]] ModuleBase *ModuleOf(SessionType type, RoomBase &room);
