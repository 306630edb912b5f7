#pragma once

#include "messaging/message/CPMessageBody.h"

#include <QJsonObject>

/// A message body has two JSON forms: one in the store, one that travels.
enum class BodyForm { Stored, Wire };

/// The body's fields, without the one that names its kind.
QJsonObject fieldsOf(const CPMessageBody &body, BodyForm form);

/// What is missing, or of another type than it should be, keeps the value of a new body.
CPMessageBody bodyFromFields(const QJsonObject &fields, CPMessageBodyType kind, BodyForm form);
