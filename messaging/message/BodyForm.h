#pragma once

#include "messaging/message/CPMessageBody.h"

#include <QJsonObject>

#include <optional>

/// The JSON forms of a message body: the one in the store, the one that travels, and the one that a developer reads,
/// which holds no secrets.
enum class BodyForm { Stored, Wire, Description };

/// The body's fields. The stored form comes without the one that names the kind.
QJsonObject fieldsOf(const CPMessageBody &body, BodyForm form);

/// What is missing, or cannot be read as what it should be, keeps the value of a new body.
CPMessageBody bodyFromFields(const QJsonObject &fields, CPMessageBodyType kind, BodyForm form);

/// What peers call the kinds: "txt", "img" and so on. What is no kind has an empty name.
QString messageBodyTypeToString(CPMessageBodyType kind);
std::optional<CPMessageBodyType> messageBodyTypeFromString(const QString &name);

/// Without white space, and with "/" and all letters as they are.
QString compactJson(const QJsonObject &object);
