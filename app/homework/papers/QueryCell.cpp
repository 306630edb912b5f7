#include "app/homework/papers/QueryCell.h"

#include "app/common/XGScheme.h"
#include "app/homework/question/XGQuestionModel.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"

#include <QRegularExpression>

// Frames are worked out from the cell's width.
struct QueryCell::Layout {
    using Frame = QRect (*)(int width);
    struct Text {
        Frame frame;
        TextStyle style;
    };

    std::vector<Text> texts;
    Frame icon = nullptr;
    bool hasArrow = true;
};

namespace {

using Layout = QueryCell::Layout;

constexpr int arrowSide = 18;
constexpr Qt::Alignment right = Qt::AlignRight | Qt::AlignVCenter;
constexpr TextStyle name{.size = 13, .lines = 0};

const Layout::Text count{[](int w) { return QRect(w * 240 / 320, 7, 50, 30); }, {.size = 13, .alignment = right}};

const Layout questionRow{{
    {[](int) { return QRect(20, 15, 150, 21); }, {}},
    {[](int w) { return QRect(w - 140, 15, 100, 21); }, {.size = 14, .colour = theme::accent, .alignment = right}},
    {[](int w) { return QRect(20, 40, w - 60, 44); }, {.colour = theme::text, .lines = 0}},
}};

const Layout downloadRow{
    {
        {[](int w) { return QRect(55, 14, w - 85, 21); }, {.size = 16}},
        {[](int w) { return QRect(55, 37, w - 85, 21); }, {.size = 13, .colour = theme::faint}},
    },
    [](int) { return QRect(15, 20, 30, 30); },
};

const Layout paperRow{
    {{[](int w) { return QRect(w * 15 / 320, 1, w * 240 / 320, 42); }, name}},
    [](int w) { return QRect(w * 255 / 320, 4, 35, 36); },
    false,
};

const Layout subjectRow{
    {{[](int) { return QRect(60, 7, 100, 30); }, name}, count},
    [](int) { return QRect(20, 4, 36, 36); },
};

const Layout knowledgeRow{{{[](int) { return QRect(20, 1, 220, 42); }, name}, count}};

const Layout listeningRow{{
    {[](int w) { return QRect(20, 10, w - 40, 21); }, {.size = 14, .colour = theme::accent}},
    {[](int w) { return QRect(20, 35, w - 50, 42); }, {.size = 13, .colour = QColor(107, 107, 107), .lines = 0}},
}};

}

void QueryCell::setupBaseCellWithItem(const XGQuestionModel &question)
{
    fill(questionRow,
         {question.quesType, question.quesSubject == "高中数学理" ? "高中数学" : question.quesSubject,
          question.quesText.chopped(isNumber(question.quesText).size())});
}

void QueryCell::setupBaseCellWithItem(const XGFileModel &file)
{
    fill(downloadRow, {file.paperName, file.createTime}, "person_file");
}

void QueryCell::setupBaseCellWithItem(const QVariantMap &item, Identifier identifier)
{
    const auto value = [&](const char *key) { return item[key].toString(); };
    const QString questions = QString::number(item["questionCount"].toLongLong());
    const QString subject = value("subjectName").mid(2); // without its section
    switch (identifier) {
    case cell_paperlist:
        return fill(paperRow, {value(item.contains("sys_topic") ? "sys_topic" : "paper_name")}, "go_yellow");
    case cell_subjectlist: return fill(subjectRow, {subject, questions}, subject);
    case cell_knowledgelist: return fill(knowledgeRow, {value("displayName"), questions});
    case cell_hearingpaperlist:
        return fill(listeningRow, {value("paper_year") + " [" + value("paper_area") + "]", value("sys_topic")});
    }
}

QString QueryCell::isNumber(const QString &text)
{
    static const QRegularExpression digits(R"(\d+\z)");
    return digits.match(text).captured();
}

void QueryCell::createCell(const Layout &layout)
{
    const auto put = [this](QWidget *view, Layout::Frame frame) { place(view, [=, this] { return frame(width()); }); };
    for (const Layout::Text &text : layout.texts)
        put(labels.emplaceBack(new Label({}, text.style, this)), text.frame);
    if (layout.icon)
        put(icon = new PictureView(this), layout.icon);
    if (layout.hasArrow)
        place(new PictureView("cell_arrow", this), [this] {
            return QRect(width() - theme::gap - arrowSide, (height() - arrowSide) / 2, arrowSide, arrowSide);
        });
}

void QueryCell::fill(const Layout &layout, const QStringList &texts, const QString &picture)
{
    if (labels.isEmpty())
        createCell(layout);
    for (qsizetype index = 0; index < labels.size(); ++index)
        labels[index]->setText(texts.value(index));
    if (icon)
        icon->setPicture(picture);
}
