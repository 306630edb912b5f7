#include "app/homework/papers/QueryCell.h"
#include "app/homework/question/XGQuestionModel.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/screens/ViewController.h"
#include "tests/support/Screen.h"

#include <gtest/gtest.h>

namespace {

class QueryCellTest : public testing::Test
{
protected:
    QueryCell &addCell(int height)
    {
        auto *cell = new QueryCell(window->root());
        cell->setGeometry(0, std::exchange(bottom, bottom + height), window->width(), height);
        cell->show();
        return *cell;
    }

    static QString textsOf(QueryCell &cell)
    {
        QStringList texts;
        for (QWidget *view : cell.findChildren<QWidget *>())
            view->show();
        for (const Label *label : cell.findChildren<Label *>())
            texts.append(label->text());
        return texts.join('|');
    }

    std::unique_ptr<Window> window = showScreen(new ViewController, {320, 568});
    int bottom = 0;
};

TEST_F(QueryCellTest, AQuestionLosesOnlyTheDigitsAtItsEnd)
{
    QueryCell &cell = addCell(90);
    XGQuestionModel question;
    question.quesType = "选择题";
    question.quesSubject = "高中数学理";
    for (const auto &[text, shown] : {std::pair("x12+12", "x12+"),
                                      {"abc", "abc"},
                                      {"12", ""},
                                      {"", ""},
                                      {"第3题：已知函数的图象经过原点，求它在区间上的最大值与最小值12",
                                       "第3题：已知函数的图象经过原点，求它在区间上的最大值与最小值"}}) {
        question.quesText = text;
        cell.setupBaseCellWithItem(question);
        EXPECT_EQ(textsOf(cell), QString("选择题|高中数学|") + shown);
    }
    savePicture(*window, "query-cell-question");
}

TEST_F(QueryCellTest, EachListShowsItsOwnEntries)
{
    struct Case {
        QueryCell::Identifier list;
        QVariantMap item;
        const char *shown;
    };
    for (const auto &[list, item, shown] : {
             Case{QueryCell::cell_paperlist, {{"paper_name", "期中卷"}}, "期中卷"},
             {QueryCell::cell_paperlist, {{"paper_name", "期中卷"}, {"sys_topic", "北京卷"}}, "北京卷"},
             {QueryCell::cell_subjectlist, {{"subjectName", "高中物理"}, {"questionCount", "12"}}, "物理|12"},
             {QueryCell::cell_subjectlist, {{"subjectName", "物"}}, "|0"},
             {QueryCell::cell_knowledgelist, {{"displayName", "浮力"}, {"questionCount", 3}}, "浮力|3"},
             {QueryCell::cell_hearingpaperlist,
              {{"paper_year", 2015}, {"paper_area", "北京"}, {"sys_topic", "听力"}},
              "2015 [北京]|听力"},
         }) {
        QueryCell &cell = addCell(list == QueryCell::cell_hearingpaperlist ? 80 : 44);
        cell.setupBaseCellWithItem(item, list);
        EXPECT_EQ(textsOf(cell), shown);
    }
    savePicture(*window, "query-cell-records");
}

}
