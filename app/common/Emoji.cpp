/*
 * Takes emoji out of texts and shortens texts, going by whole characters as a reader sees them,
 * since one may span several UTF-16 units. keep() puts such a result back into a text area and
 * moves the cursor to match.
 */
#include "app/common/Emoji.h"

#include "platform/ui/controls/TextArea.h"

#include <QTextBoundaryFinder>

namespace emoji {
namespace {

bool isEmoji(QStringView character)
{
    constexpr char32_t first = 0x1d000, last = 0x1f77f;
    constexpr char16_t asPicture = 0xfe0f, keycap = 0x20e3;
    if (character.size() < 2)
        return false;
    // Outside the surrogates the second unit decides: a digit followed by either mark is an emoji,
    // a plain digit is not.
    if (!character[0].isHighSurrogate())
        return character[1] == asPicture || character[1] == keycap;
    const char32_t code = QChar::surrogateToUcs4(character[0], character[1]);
    return code >= first && code <= last;
}

}

QString removed(const QString &text)
{
    QString kept;
    QTextBoundaryFinder characters(QTextBoundaryFinder::Grapheme, text);
    for (qsizetype start = 0, end; (end = characters.toNextBoundary()) > 0; start = end)
        if (const QStringView character = QStringView(text).sliced(start, end - start); !isEmoji(character))
            kept += character;
    return kept;
}

QString cut(const QString &text, qsizetype length)
{
    if (text.size() <= length)
        return text;
    QTextBoundaryFinder characters(QTextBoundaryFinder::Grapheme, text);
    characters.setPosition(length);
    // If a character of two units begins at 9, a cut at 10 falls back to 9.
    return text.first(characters.isAtBoundary() ? length : characters.toPreviousBoundary());
}

void keep(const QString &kept, TextArea &area)
{
    if (kept == area.text())
        return;
    // Emoji before the cursor no longer count: behind two letters and an emoji it stood at 4 and
    // now goes to 2.
    const qsizetype position = removed(area.text().left(area.textCursor().position())).size();
    area.setText(kept);
    QTextCursor cursor = area.textCursor();
    cursor.setPosition(int(std::min(position, kept.size())));
    area.setTextCursor(cursor);
}

}
