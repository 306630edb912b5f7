#include "app/chat/rows/MessageText.h"

#include "app/common/Emoji.h"
#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/TextBlock.h"

#include <QRegularExpression>

#include <cmath>

namespace messageText {
namespace {

constexpr int mostLetters = 2000;

/// The marks of the sentence around an address are no part of it.
QString withoutTrailingMarks(QString address)
{
    while (QString(".,;:!?'").contains(address.back())
           || (address.endsWith(')') && address.count(')') > address.count('(')))
        address.chop(1);
    return address;
}

}

QList<TextRun> runsOf(const QString &content)
{
    // An address ends with the first letter outside ASCII: Chinese goes on after it without a space.
    static const QRegularExpression address(R"((?<![\w./@])(?:https?://|(www\.)(?=\w))[\w\-.~:/?#@!$&'()*+,;=%]+)",
                                            QRegularExpression::CaseInsensitiveOption);
    const QString shown = emoji::cut(content, mostLetters);
    QList<TextRun> runs;
    qsizetype done = 0;
    for (const QRegularExpressionMatch &match : address.globalMatch(shown)) {
        const QString written = withoutTrailingMarks(match.captured());
        const QString link = match.hasCaptured(1) ? "http://" + written : written;
        if (!configuration::isWebAddress(QUrl(link)))
            continue;
        runs << TextRun{.text = shown.mid(done, match.capturedStart() - done)}
             << TextRun{.text = written, .link = link};
        done = match.capturedStart() + written.size();
    }
    runs << TextRun{.text = shown.mid(done)};
    if (shown.size() < content.size())
        runs << TextRun{.text = text("message.shortened"), .colour = theme::faint};
    return runs;
}

QSizeF sizeOf(const QList<TextRun> &runs)
{
    const QSizeF size = TextBlock(runs, style, theme::font(style.size), {widest, TextBlock::endless}).size();
    return {std::min<double>(std::ceil(size.width()), widest), std::ceil(size.height())};
}

}
