#pragma once

#include "messaging/Chirpa.h"

/// The messaging engine, for short.
inline Chirpa &engine() { return Chirpa::sharedInstance(); }

/// The student's user name there; empty without a login.
inline QString ownUsername() { return engine().chatManager.loginInfo().value_or(CPLoginInfo()).username; }

inline bool isOwnUsername(const QString &username) { return !username.isEmpty() && username == ownUsername(); }
