/*
 * Makes runs of a message's text, with its web addresses as links, and measures them. runsOf() and
 * wholeRunsOf() cut the text before they search it, which bounds the work, and add a closing run
 * if anything was cut. sizeOf() lays out with the same style, font and width as the text bubble;
 * if the two differed, the bubble would not fit its text.
 */
#include "app/chat/rows/MessageText.h"

#include "app/common/Emoji.h"
#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/TextBlock.h"

#include <QRegularExpression>

#include <cmath>

namespace messageText {
namespace {

// They fill some 150 lines, to which each paragraph adds its last, half empty one.
constexpr int mostLetters = 2000, mostParagraphs = 100;
constexpr int mostWholeLetters = 50'000;

// The marks of the sentence around an address are no part of it.
QString withoutTrailingMarks(QString address)
{
    // A closing bracket goes only while it has no partner: a_(b)). loses the full stop and one
    // bracket and stays a_(b). The text never runs empty, since a match holds a slash or a word
    // character at which the loop stops.
    while (QString(".,;:!?'").contains(address.back())
           || (address.endsWith(')') && address.count(')') > address.count('(')))
        address.chop(1);
    return address;
}

QList<TextRun> linked(const QString &shown)
{
    // An address ends with the first letter outside ASCII: Chinese goes on after it without a space.
    static const QRegularExpression address(R"((?<![\w./@])(?:https?://|(www\.)(?=\w))[\w\-.~:/?#@!$&'()*+,;=%]+)",
                                            QRegularExpression::CaseInsensitiveOption);
    QList<TextRun> runs;
    qsizetype done = 0;
    for (const QRegularExpressionMatch &match : address.globalMatch(shown)) {
        const QString written = withoutTrailingMarks(match.captured());
        const QString link = match.hasCaptured(1) ? "http://" + written : written;
        // Skipped before done moves on, so a rejected address stays part of the next plain run.
        if (!configuration::isWebAddress(QUrl(link)))
            continue;
        runs << TextRun{.text = shown.mid(done, match.capturedStart() - done)}
             << TextRun{.text = written, .link = link};
        // Counted from what was kept and not from the end of the match, so the trimmed marks open
        // the next plain run.
        done = match.capturedStart() + written.size();
    }
    runs << TextRun{.text = shown.mid(done)};
    return runs;
}

}

QList<TextRun> runsOf(const QString &content)
{
    // Both ends of section() are included, so 0 to 99 makes 100 paragraphs.
    const QString shown = emoji::cut(content, mostLetters).section('\n', 0, mostParagraphs - 1);
    QList<TextRun> runs = linked(shown);
    // Either cut leaves shown shorter, so one comparison finds both. The link wholeText is a
    // marker that the text bubble compares with and turns into WholeTextTap, not an address to
    // open.
    if (shown.size() < content.size())
        runs << TextRun{.text = "……\n"} << TextRun{.text = text("message.wholeText"), .link = wholeText};
    return runs;
}

QList<TextRun> wholeRunsOf(const QString &content)
{
    const QString shown = emoji::cut(content, mostWholeLetters);
    QList<TextRun> runs = linked(shown);
    if (shown.size() < content.size())
        runs << TextRun{.text = text("message.shortened"), .colour = theme::faint};
    return runs;
}

QSizeF sizeOf(const QList<TextRun> &runs)
{
    const QSizeF size = TextBlock(runs, style, theme::font(style.size), {widest, TextBlock::endless}).size();
    // Rounded up so that no part of a letter is lost: 87.2 by 16.5 becomes 88 by 17. The width
    // still never exceeds widest.
    return {std::min<double>(std::ceil(size.width()), widest), std::ceil(size.height())};
}

}
