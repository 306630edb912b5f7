#pragma once

#include "app/net/Reply.h"

/// Whether the service says in so many words that it did what it was asked. Where a password, a login or money hangs
/// on it, an answer without "err_no" is no yes.
[[nodiscard]] inline bool isConfirmed(const Reply &reply) { return reply.isAccepted() && !reply["err_no"].isNull(); }

/// Some operations say it in their message, whatever the number.
[[nodiscard]] inline bool saysSuccess(const Reply &reply) { return reply.err_msg() == "success"; }

/// Blocks the window with a progress hint until the reply has come, so that nothing is sent twice or left half done.
[[nodiscard]] Completion waiting(const QString &hint, QObject *owner, std::function<void(const Reply &)> answered);

/// Where something was refused because the login has ended, the student may sign in over what is open, and goes on
/// there. The shell knows the login screen.
[[nodiscard]] bool offersLogin(const Reply &refusal);

/// Tells the student why something was not done: a refusal in the given words, or else in the service's.
void tellRefusal(const Reply &reply, const QString &words = {});

/// The same as waiting() for one who only wants to hear a yes. Of anything else the student is told why.
[[nodiscard]] Completion waitingForYes(const QString &hint, QObject *owner,
                                       std::function<void(const Reply &)> confirmed);
