#pragma once

#include <QString>

class TextArea;

/// The service cannot store emoji, so texts that a student writes for it go without them.
namespace emoji {

[[nodiscard]] QString removed(const QString &text);
/// The start of a text, no longer than so many UTF-16 units and without half a character at its end.
[[nodiscard]] QString cut(const QString &text, qsizetype length);

/// Shows what is kept of a text that is being typed, with the cursor where it was.
void keep(const QString &kept, TextArea &area);

}
