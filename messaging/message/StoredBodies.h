#pragma once

#include "messaging/message/CPMessageBody.h"

/// The text in which the store keeps the bodies of a message: a JSON array with an object for each body.
/// An object starts with "messageBodyType", and its text or address comes after, so that messages can be found in the
/// text by kind and by what they say: [{"messageBodyType":1,"text":"hi"}]. Without bodies the text is empty.
[[nodiscard]] QString storedBodies(const CPMessageBodies &bodies);

/// Objects of an unknown kind are skipped; a text that is no array holds no bodies.
[[nodiscard]] CPMessageBodies createMessageBodysFromDicts(const QJsonArray &objects);
[[nodiscard]] CPMessageBodies bodiesFromStored(const QString &text);
