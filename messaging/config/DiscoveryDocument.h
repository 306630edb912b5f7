#pragma once

#include "messaging/base/CPError.h"
#include "messaging/config/CPHostModel.h"

#include <QList>

#include <array>
#include <optional>
#include <variant>

enum class ServerType { Resolver, IM, REST };

/// The document in which the service names its servers.
struct DiscoveryDocument {
    /// Refuses what is no such document, with the XML reader's own error or an error of the engine.
    /// Hosts that have neither address nor name are left out.
    static std::variant<DiscoveryDocument, CPError> parse(const QByteArray &xml);

    QString fileVersion;
    /// In seconds since 1970.
    qint64 validBefore = 0;
    /// Nothing for a type of which the document does not speak.
    std::array<std::optional<QList<CPHostModel>>, 3> hosts;
};
