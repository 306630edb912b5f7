#pragma once

#include <QVariantMap>

/// Who the student is: what the service tells with a sign-in, kept in the settings until the student goes. It knows
/// neither requests nor messaging. Others ask session::, which offers from here what concerns them.
namespace student {

/// The token decides.
[[nodiscard]] bool isSignedIn();

/// Whether the results of a sign-in have all that the client needs to go on, and whether they are of who is signed in.
[[nodiscard]] bool isSignIn(const QVariantMap &results);
[[nodiscard]] bool isSame(const QVariantMap &results);

/// The last student must have gone by now. Notifications::studentChanged tells of a new one.
void keepSignIn(const QVariantMap &results);

/// What every renewal tells as well. Without a token the answer is false, and nothing is kept.
[[nodiscard]] bool keepProfile(const QVariantMap &results);

/// Whether the last sign-in has worked to its end, at the service and at the messaging engine.
void keepFlags(bool isSignedIn);

/// The daily sign-in, which counts for the day on which the service told of it.
[[nodiscard]] bool hasSignedToday();
void keepSignStatus(const QVariant &status);

/// Leaves nothing but the account's name, which the login screen offers again. Notifications::studentChanged tells.
void forget();

}
