#pragma once

#include <QVariant>

#include <optional>

/// Property lists as QVariant: dictionaries are QVariantMap, lists QVariantList, data QByteArray, dates QDateTime;
/// booleans, whole numbers, real numbers and texts keep their kind.
namespace propertylist {

/// Reads the XML and the binary form; nothing when the bytes are no property list.
[[nodiscard]] std::optional<QVariant> parse(const QByteArray &bytes);
[[nodiscard]] std::optional<QVariant> read(const QString &path);

/// Null values have no place in a property list and are left out of dictionaries and lists.
[[nodiscard]] QByteArray toXml(const QVariant &value);

/// Replaces the file at once or not at all. The file belongs to its owner alone.
[[nodiscard]] bool write(const QString &path, const QVariant &value);

}
