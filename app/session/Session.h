#pragma once

#include "app/common/Listener.h"
#include "messaging/base/CPError.h"

#include <QVariantMap>

/// Who waits for the messaging engine, and what it then does.
using ChatCompletion = Listener<CPOutcome>;

/// The student's way in and out: what the client keeps of a sign-in at the service, and the sign-in at the messaging
/// engine that follows it.
namespace session {

/// The service's answer to a token that it does not know.
inline constexpr int notSignedIn = 2100;

/// Whether a student is signed in at the service.
[[nodiscard]] bool isSignedIn();

/// Keeps what every sign-in and re-login tells about the student. Without a token it was no sign-in: the answer is
/// false, and nothing is kept.
[[nodiscard]] bool keepProfile(const QVariantMap &results);

/// The same after a sign-in with a password, which may be another student's. The answer is false when it lacks what
/// the client needs to go on.
[[nodiscard]] bool keepSignIn(const QVariantMap &results);

/// Signs in to the messaging engine with the account that the service gave the student. When it worked, done() is
/// called and then everybody told; when not, the student is shown why, and done() gets the error.
void enterMessaging(const ChatCompletion &done = {});

/// Takes over what an older version of the engine stored for the account, and loads what is stored. It waits for the
/// disk.
CPOutcome loadMessagingData();

/// What to tell the student about a failed sign-in to messaging; text("login.fail") when nothing closer is known.
[[nodiscard]] QString messagingFailure(const CPError &error);

/// Signs out of the messaging engine. It counts as done when nobody was signed in there.
void leaveMessaging(bool unbindDevice, const ChatCompletion &done = {});

/// Signs out of the service and of messaging, and starts again with new tabs. A refusal is shown and changes nothing.
void signOut();

/// What follows when the service has ended the login: signs out of messaging, and starts again with new tabs.
void startAnew();

/// Nobody is signed in any more, whatever the servers think, and the settings hold nothing of who was.
void forget();

}
