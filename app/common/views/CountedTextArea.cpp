/*
 * Tidies the text after every change: emoji are taken out, what is too long is cut, and the
 * counter shows the rest.
 */
#include "app/common/views/CountedTextArea.h"

#include "app/common/Emoji.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int counterHeight = 24;

}

CountedTextArea::CountedTextArea(const QString &placeholder, int limit, QWidget *parent)
    : TextArea(placeholder, parent), longest(limit),
      counter(new Label(
          {}, {.size = theme::detail, .colour = theme::faint, .alignment = Qt::AlignRight | Qt::AlignVCenter}, this))
{
    // Keeps the lowest strip free, or lines of text would run under the counter.
    setViewportMargins(0, 0, 0, counterHeight);
    place(counter, [this] { return QRect(0, height() - counterHeight - 2, width() - theme::gap, counterHeight); });
    connect(this, &QPlainTextEdit::textChanged, this, &CountedTextArea::tidy);
    // Shows the full limit before anything is typed.
    tidy();
}

void CountedTextArea::tidy()
{
    QString kept = emoji::removed(text());
    if (kept.size() > longest)
        kept = emoji::cut(kept, longest - 1);
    // Lengths are in UTF-16 units: with a limit of 200 and 30 units kept, the corner shows 170.
    counter->setText(QString("%1字").arg(longest - kept.size()));
    emoji::keep(kept, *this);
}
