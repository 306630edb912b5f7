#include "app/common/search/RealtimeSearchUtil.h"
#include "app/contacts/people/IndexedSections.h"

#include <gmock/gmock.h>

#include <QSemaphore>

using testing::ElementsAre;

TEST(ChineseToPinyin, MakesKeys)
{
    const std::pair<const char *, const char *> cases[] = {{"", ""},
                                                           {"Tom", "TOM"},
                                                           {"li lei", "LI LEI"},
                                                           {"Tom张", "TOMZHANG"},
                                                           {"张3", "ZHANG3"},
                                                           {"a_b{c}", "A_B[C]"},
                                                           {"驴女掠虐", "LUNULUENUE"},
                                                           {"长重行曾沈", "CHANGZHONGXINGZENGSHEN"},
                                                           {"呒嗯嗲", "MNDIA"},
                                                           {"啊座亍齄", "AZUOCHUZHA"},
                                                           {"，。", "#Tovani粉丝"},
                                                           {"。A", "A"},
                                                           {"😀陳明", "MING"}};
    for (const auto &[name, key] : cases)
        EXPECT_EQ(ChineseToPinyin::pinyinFromChineseString(name).toStdString(), key);
}

TEST(ChineseToPinyin, HasASyllableForEveryCharacterOfBothLevelsAndForNothingElse)
{
    int count = 0;
    for (int code = -1; code < 10000; ++code)
        count += !ChineseToPinyin::pinyinForGbCode(code).isEmpty();
    EXPECT_EQ(count, 3755 + 3008);
    const std::pair<int, const char *> cases[] = {{1602, "A"},    {1603, "AI"},  {1636, "AO"},  {1637, "BA"},
                                                  {5574, "ZUAN"}, {5581, "ZUN"}, {5589, "ZUO"}, {5590, ""},
                                                  {5603, "WU"},   {5604, "GAI"}, {6328, "M"},   {8794, "ZHA"}};
    for (const auto &[code, syllable] : cases)
        EXPECT_EQ(ChineseToPinyin::pinyinForGbCode(code), QLatin1String(syllable)) << code;
}

TEST(ChineseToPinyin, KnowsTheFirstLetterOfEveryIdeograph)
{
    QString letters;
    for (const char *name : {"一", "丁", "万", "沈", "曾", "陳", "tom", "3", "é", ""})
        letters += ChineseToPinyin::sortSectionTitle(name);
    EXPECT_EQ(letters, "YDWCCCT###");
    for (char16_t character = 0x4e00; character <= 0x9fa5; ++character)
        ASSERT_FALSE(QString("#IUV").contains(ChineseToPinyin::sortSectionTitle(QChar(character)))) << int(character);
}

TEST(IndexedSections, FileByInitialAndKeepTheOrderWithin)
{
    const IndexedSections<QString> book({"张三", "", "Zoe", "😀", "阿明", "9", "曾一"},
                                        IndexedSections<QString>::initialOf);
    EXPECT_EQ(book.headers().join(""), "AZ#");
    EXPECT_THAT((QStringList{book.at({25, 0}), book.at({25, 1}), book.at({25, 2})}),
                ElementsAre("张三", "Zoe", "曾一"));
    EXPECT_EQ(book.rowsIn(26), 3);
}

TEST(RealtimeSearchUtil, RequestsThatWaitTakeTheLatestListAndAreAnsweredAlsoAfterAStop)
{
    RealtimeSearchUtil &util = RealtimeSearchUtil::currentUtil();
    QSemaphore begun, goOn, answered;
    QList<QStringList> answers;
    util.realtimeSearchWithSource(QStringList(), "", std::identity(), [&](const QStringList &) {
        begun.release();
        goOn.acquire();
    });
    begun.acquire();
    util.realtimeSearchWithSource(QStringList{"old"}, "", std::identity(), [](const QStringList &) { ADD_FAILURE(); });
    util.realtimeSearchWithSource(QStringList{"Li Lei", "Lei", "", "ALICE"}, "li", std::identity(),
                                  [&](const QStringList &found) {
                                      answers << found;
                                      answered.release();
                                  });
    util.realtimeSearchStop();
    goOn.release();
    ASSERT_TRUE(answered.tryAcquire(2, 15000));
    EXPECT_THAT(answers, ElementsAre(QStringList{"Li Lei", "Lei", "", "ALICE"}, QStringList{"Li Lei", "ALICE"}));
}
