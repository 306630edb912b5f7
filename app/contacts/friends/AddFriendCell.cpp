#include "app/contacts/friends/AddFriendCell.h"

#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"

namespace {

constexpr QSize buttonSize(54, 30);
const ButtonLook look{
    .text = theme::accent, .fill = theme::white, .border = theme::accent, .size = theme::detail, .radius = 8};

}

AddFriendCell::AddFriendCell(QWidget *parent)
    : QWidget(parent), person(new BaseTableViewCell(this)), addLabel(new Button(text("add"), look, this))
{
    connect(addLabel, &Button::clicked, this, [this] { clickbtn(); });
}

void AddFriendCell::resizeEvent(QResizeEvent *)
{
    const int left = width() - theme::margin - buttonSize.width();
    person->setGeometry(0, 0, left, height());
    addLabel->setGeometry({{left, (height() - buttonSize.height()) / 2}, buttonSize});
}
