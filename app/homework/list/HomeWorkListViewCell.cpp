#include "app/homework/list/HomeWorkListViewCell.h"

#include "app/common/DateTexts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int cardMargin = 12; // around and between the cards
constexpr QSize buttonSize(76, 26);
constexpr QColor stateColour(0xff, 0x80, 0x00);
constexpr QColor downloadColour(0x00, 0xcc, 0x32);
constexpr TextStyle dateStyle{.size = 12, .colour = theme::faint};

struct Action {
    const char *title = "";
    bool isEnabled = false;
};

Action actionFor(HomeworkState state)
{
    switch (state) {
    case HomeworkState::Open: return {"开始答题", true};
    case HomeworkState::Draft: return {"继续答题", true};
    case HomeworkState::HandedIn: return {"批改中", false};
    case HomeworkState::Corrected: return {"查看批改", true};
    case HomeworkState::Unknown: break;
    }
    return {};
}

ButtonLook lookOf(const QColor &text, const QColor &border)
{
    return {
        .text = text, .fill = theme::white, .border = border, .size = theme::detail, .radius = buttonSize.height() / 2};
}

}

HomeWorkListViewCell::HomeWorkListViewCell(QWidget *parent) : QWidget(parent)
{
    auto *card = new Panel({.radius = theme::radius}, this);
    place(card, [this] { return rect().adjusted(cardMargin, cardMargin, -cardMargin, 0); });
    const auto line = [card](Label *label, int top, int height, int right) {
        place(label, [=] { return QRect(cardMargin, top, card->width() - cardMargin - right, height); });
        return label;
    };
    const int besideButtons = buttonSize.width() + 2 * cardMargin;
    paperTitleLabel = line(new Label({}, {.bold = true}, card), 10, 24, cardMargin);
    nameLabel = line(new Label({}, {.size = theme::detail, .colour = theme::text}, card), 36, 20, besideButtons);
    startTimeLabel = line(new Label({}, dateStyle, card), 60, 18, besideButtons);
    submitTimeLabel = line(new Label({}, dateStyle, card), 80, 18, besideButtons);

    const auto button = [card](Button *button, int top) {
        place(button, [=] { return QRect({card->width() - cardMargin - buttonSize.width(), top}, buttonSize); });
        return button;
    };
    stateBtn = button(new Button(card), 42);
    downLoadBtn = button(new Button("下载", lookOf(downloadColour, downloadColour), card), 74);
    connect(stateBtn, &Button::clicked, this, [this] { homeworkButtonTapAction(); });
    connect(downLoadBtn, &Button::clicked, this, [this] { downLoadButtonTapAction(); });
}

void HomeWorkListViewCell::setupCell(const CommonModel &homework)
{
    const HomeworkState state = stateOf(homework);
    const bool isDone = isHandedIn(homework);
    paperTitleLabel->setText(homework.homework_name);
    nameLabel->setRuns(
        {{.text = homework.homework_teacher},
         {.text = "(" + (isDone ? homework.homework_state : QString("未提交")) + ")", .colour = stateColour}});
    nameLabel->setVisible(state != HomeworkState::Unknown);
    startTimeLabel->setText("发布时间:" + homework.homework_starttime);
    const QString submitted = state == HomeworkState::Draft ? QString("未提交") : homework.homework_submitStatus;
    submitTimeLabel->setText("提交时间:" + (isDone ? dates::timeStamp(homework.homework_endtime) : submitted));

    const Action action = actionFor(state);
    stateBtn->setVisible(state != HomeworkState::Unknown);
    stateBtn->setText(action.title);
    stateBtn->setEnabled(action.isEnabled);
    stateBtn->setLook(action.isEnabled ? lookOf(theme::accent, theme::accent) : lookOf(theme::text, theme::clear));
}
