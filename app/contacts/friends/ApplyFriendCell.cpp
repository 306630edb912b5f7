#include "app/contacts/friends/ApplyFriendCell.h"

#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/Pictures.h"

namespace {

constexpr int headSide = 44;
constexpr int answerWidth = 104;
constexpr QSize buttonSize(48, 30);
constexpr int nameHeight = 20;

QString messageOf(const ApplyEntity &request)
{
    if (!request.isForGroup())
        return request.msg;
    return request.msg.isEmpty() ? text("group.asksToJoin").arg(request.groupname)
                                 : text("group.asksToJoinBecause").arg(request.groupname, request.msg);
}

}

ApplyFriendCell::ApplyFriendCell(QWidget *parent)
    : QWidget(parent), pic(new PictureView(this)), name(new Label({}, {.bold = true}, this)),
      message(new Label({}, {.size = theme::detail, .colour = theme::faint, .lines = 2}, this)),
      feedbacklabel(
          new Label({}, {.size = 12, .colour = theme::faint, .alignment = Qt::AlignRight | Qt::AlignVCenter}, this)),
      refuseButton(answerButton("reject", {.text = theme::text, .fill = theme::white, .border = theme::line},
                                ApplyEntity::Refused)),
      addButton(answerButton("accept", outlinedButton, ApplyEntity::Accepted))
{
    pic->setFit(PictureView::Fit::Filling);
    pic->setRadius(headSide / 2);
}

Button *ApplyFriendCell::answerButton(const char *title, const ButtonLook &look, ApplyEntity::Answer answer)
{
    auto *button = new Button(
        text(title), {.text = look.text, .fill = look.fill, .border = look.border, .size = theme::detail, .radius = 8},
        this);
    connect(button, &Button::clicked, this, [this, answer] { answered(answer); });
    return button;
}

void ApplyFriendCell::fill(const ApplyEntity &request)
{
    pictures::load(*pic, request.pic, request.isForGroup() ? "group_header" : "person_tovani");
    name->setText(request.name);
    message->setText(messageOf(request));
    showfeedback(request.Respond);
    arrange();
}

void ApplyFriendCell::showfeedback(qint64 answer)
{
    static const QStringList feedback{{}, "您已同意TA的请求", "您已拒绝TA的请求", "您已忽略TA的请求"};
    feedbacklabel->setText(feedback.value(answer));
    for (Button *button : {refuseButton, addButton})
        button->setVisible(answer == ApplyEntity::Untreated);
}

void ApplyFriendCell::arrange()
{
    pic->setGeometry(theme::margin, (height() - headSide) / 2, headSide, headSide);
    const int answerLeft = width() - theme::margin - answerWidth, buttonTop = (height() - buttonSize.height()) / 2;
    feedbacklabel->setGeometry(answerLeft, 0, answerWidth, height());
    refuseButton->setGeometry({{answerLeft, buttonTop}, buttonSize});
    addButton->setGeometry({{answerLeft + answerWidth - buttonSize.width(), buttonTop}, buttonSize});

    const int left = pic->geometry().right() + theme::gap, wide = answerLeft - left - theme::gap / 2;
    const int messageHeight = message->text().isEmpty() ? 0 : message->heightForWidth(wide) + 2;
    const int top = (height() - nameHeight - messageHeight) / 2;
    name->setGeometry(left, top, wide, nameHeight);
    message->setGeometry(left, top + nameHeight, wide, messageHeight);
}
