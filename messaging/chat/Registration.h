#pragma once

#include "messaging/base/CPError.h"

/// Creates an account at the messaging service, and waits for that. It neither logs in nor stores anything.
[[nodiscard]] CPOutcome registerAccount(const QString &username, const QString &password);
