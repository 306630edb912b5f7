#pragma once

#include <QDate>
#include <QVariant>

#include <optional>

/// The notices that the service has for the start of the client: at most one at a start, and through a day's starts
/// each of them once.
namespace startnotices {

enum class Mode { Version = 1, Page = 2, SharedPage = 3 };

/// What a tap on the notice is for.
[[nodiscard]] Mode modeOf(const QVariantMap &notice);

/// The notice whose turn it is; nothing when none is left for today. Where no notice may be shown, only the day is
/// taken note of.
[[nodiscard]] std::optional<QVariantMap> next(const QVariantList &notices, bool mayShow,
                                              QDate today = QDate::currentDate());

}
