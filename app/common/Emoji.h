#pragma once

#include <QString>

/// The service cannot store emoji, so texts that a student writes for it go without them.
namespace emoji {

[[nodiscard]] QString removed(const QString &text);
/// The start of a text, no longer than so many UTF-16 units and without half a character at its end.
[[nodiscard]] QString cut(const QString &text, qsizetype length);

}
