#pragma once

#include "app/net/Reply.h"
#include "messaging/base/CPError.h"

/// Who waits for the messaging engine, and what it then does.
using ChatCompletion = Listener<CPOutcome>;

/// Who the student is. Here alone the client keeps and forgets a sign-in at the service, whose token decides; the
/// sign-in at the messaging engine follows it and may fail or be late. Notifications::studentChanged tells of each
/// change, and a student who takes another's place comes after that one has gone.
namespace session {

/// The service's answer to a token that it does not know.
inline constexpr int notSignedIn = Reply::notSignedIn;

/// Whether a student is signed in at the service.
[[nodiscard]] bool isSignedIn();

/// Whether what the messaging engine holds is the student's. It may still be the last one's for a while.
[[nodiscard]] bool ownsMessaging();
/// Whether it is indeed the last one's, who is leaving it: what the engine tells then is not for the next student.
[[nodiscard]] bool isMessagingOfAnother();

/// Keeps what every sign-in and re-login tells about the student. Without a token it was no sign-in: the answer is
/// false, and nothing is kept.
[[nodiscard]] bool keepProfile(const QVariantMap &results);

/// The same after a sign-in with a password; messaging follows by itself. Of another student who was signed in nothing
/// is left; the same one goes on where the login had ended. The answer is false when it lacks what the client needs to
/// go on.
[[nodiscard]] bool keepSignIn(const QVariantMap &results);

/// Whether the student has done the daily sign-in; the service tells of the day that it is then.
[[nodiscard]] bool hasSignedToday();
void keepSignStatus(const QVariant &status);

/// For the start of the client: shows the messages that the student's account has stored, and goes on with the sign-in
/// if the service says that it still holds. One that has ended is forgotten without a word.
void resume();

/// Signs in to the messaging engine with the account that the service gave the student, once the last one has left it
/// and the service has said that the student is still signed in: another device may have taken over.
/// When it worked, done() is called and then everybody told; when not, done() gets the error, and the message tab
/// tells. For want of a server it is tried again later, without a word.
void enterMessaging(const ChatCompletion &done = {});
[[nodiscard]] bool isTryingAgain();

/// For the engine, which would come back by itself. It may when its link was broken; after a start, or a sign-in that
/// has failed, the student comes by enterMessaging() alone.
void answerWhetherToReturn(const std::function<void(bool mayReturn)> &answer);

/// Takes over what an older version of the engine stored for the account, and loads what is stored. It waits for the
/// disk.
CPOutcome loadMessagingData();

/// What to tell the student about a failed sign-in to messaging; text("login.fail") when nothing closer is known.
[[nodiscard]] QString messagingFailure(const CPError &error);

/// Signs out of the messaging engine. It counts as done when nobody was signed in there.
void leaveMessaging(bool unbindDevice, const ChatCompletion &done = {});

/// Signs out of the service and of messaging. A refusal is shown and changes nothing.
void signOut();

/// What follows when the service has ended the login: forgets the student, and signs out of messaging.
void startAnew(bool unbindDevice = true);

/// Nobody is signed in any more, whatever the servers think, and the settings hold nothing of who was.
void forget();

}
