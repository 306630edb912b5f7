#pragma once

#include "messaging/base/CPError.h"

class ChatCore;

/// Moves what earlier versions of the engine stored to where it lies now, each thing once.
namespace olderstore {

/// The last login and the settings. At the registration, on the thread of the window.
void importConfigInfo();

[[nodiscard]] bool hasDataOf(const QString &account);
/// Into the account's open store. What could not be stored there stays where it is, for the next time.
[[nodiscard]] CPOutcome importDataOf(const QString &account, const ChatCore &chat);

}
