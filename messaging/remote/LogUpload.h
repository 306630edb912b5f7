#pragma once

#include "messaging/base/CPError.h"

/// Sends the engine's log files to the service, and waits for that. Without any, nothing is sent.
CPOutcome uploadLogToServer();
