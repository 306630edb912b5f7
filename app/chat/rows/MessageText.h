#pragma once

#include "platform/ui/TextStyle.h"

/// How the text of a message is set in its bubble. Any thread may ask.
namespace messageText {

inline constexpr TextStyle style{.size = 14, .alignment = Qt::AlignLeft, .lines = 250};
inline constexpr TextStyle addressStyle{.size = 10, .colour = theme::white, .lines = 2};
inline constexpr int widest = 200;

/// The link of a shortened text that leads to all of it.
inline const QString wholeText = QStringLiteral("whole text");

/// Web addresses become links. Of a text that is longer than anybody reads in a bubble, the start and the way to the
/// rest.
QList<TextRun> runsOf(const QString &content);

/// The same of the whole text, up to a length that nobody has typed.
QList<TextRun> wholeRunsOf(const QString &content);

/// In whole points.
QSizeF sizeOf(const QList<TextRun> &runs);

}
