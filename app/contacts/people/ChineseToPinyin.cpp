#include "app/contacts/people/ChineseToPinyin.h"

#include "app/contacts/people/PinyinTables.h"

#include <algorithm>
#include <array>

namespace {

constexpr char16_t firstIdeograph = 0x4e00, lastIdeograph = 0x9fa5;
constexpr int cellsInRow = 94;
constexpr int firstRow = 16, firstRowOfLevel2 = 56, lastRow = 87, lastCodeOfLevel1 = 5589;

bool isIdeograph(char16_t character) { return character >= firstIdeograph && character <= lastIdeograph; }

// 0 for a character that GB2312 lacks.
int gbCodeOf(char16_t character)
{
    static const auto codes = [] {
        std::array<quint16, lastIdeograph - firstIdeograph + 1> all{};
        for (int place = 0; pinyin::characters[place]; ++place)
            if (isIdeograph(pinyin::characters[place]))
                all[pinyin::characters[place] - firstIdeograph] =
                    quint16((firstRow + place / cellsInRow) * 100 + place % cellsInRow + 1);
        return all;
    }();
    return isIdeograph(character) ? codes[character - firstIdeograph] : 0;
}

}

QString ChineseToPinyin::pinyinFromChineseString(const QString &name)
{
    QString key;
    for (const QChar each : name) {
        if (const char16_t character = each.unicode(); character < 0x80)
            key += QChar(character >= 0x60 ? character - 0x20 : character);
        else
            key += pinyinForGbCode(gbCodeOf(character));
    }
    return key.isEmpty() && !name.isEmpty() ? "#Tovani粉丝" : key;
}

QLatin1String ChineseToPinyin::pinyinForGbCode(int code)
{
    const int row = code / 100, cell = code % 100;
    if (row < firstRow || row > lastRow || cell < 1 || cell > cellsInRow)
        return {};
    if (row >= firstRowOfLevel2)
        return QLatin1String(+pinyin::level2[(row - firstRowOfLevel2) * cellsInRow + cell - 1]);
    if (code > lastCodeOfLevel1)
        return {};
    const pinyin::Run *next = std::ranges::upper_bound(pinyin::level1, code, {}, &pinyin::Run::firstCode);
    return QLatin1String(+std::prev(next)->syllable);
}

QChar ChineseToPinyin::sortSectionTitle(const QString &name)
{
    QChar first = name.isEmpty() ? QChar() : name.front();
    if (isIdeograph(first.unicode()))
        first = QLatin1Char(pinyin::firstLetters[first.unicode() - firstIdeograph]);
    return first.unicode() < 0x80 && first.isLetter() ? first.toUpper() : u'#';
}
