/*
 * Draws a row of the profile from the whole model, with the tag choosing the label, value and
 * placeholder. The picture view is part of every cell and shown for the avatar row alone. The
 * arrow follows what can be edited, so it has to agree with ZZMyAccountViewController::edit().
 */
#include "app/account/profile/MyAccountTableViewCell.h"

#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int avatarSide = 55;
constexpr int arrowRoom = 36;
constexpr QColor placeholderColour(0xcc, 0xcc, 0xcc);
constexpr QStringView required = u"＊";

}

MyAccountTableViewCell::MyAccountTableViewCell(QWidget *parent) : ListCell(parent), avatarImgView(new PictureView(this))
{
    avatarImgView->setFit(PictureView::Fit::Filling);
    avatarImgView->setRadius(avatarSide / 2);
    place(avatarImgView, [this] {
        // Right-aligned with 36 left for the arrow, and centred in the height: in a row of 78 the
        // top is (78 - 55) / 2 = 11.
        return QRect(width() - arrowRoom - avatarSide, (height() - avatarSide) / 2, avatarSide, avatarSide);
    });
}

void MyAccountTableViewCell::confirnDataWithDic(ProfileField tag, const MyAccountModel &model)
{
    using enum ProfileField;
    switch (tag) {
    case Avatar:
        showRow("头像:", {});
        pictures::load(*avatarImgView, model.pic, MyAccountModel::noPicture);
        break;
    case Name: showRow("＊学生:", model.nick, "请输入姓名/昵称"); break;
    case School: showRow("＊所属学校:", model.school_t, "请输入所属学校"); break;
    // The order follows model.sex: 0 is 保密, 1 is 男, 2 is 女.
    case Sex: showRow("性别:", QStringList{"保密", "男", "女"}.value(model.sex)); break;
    case Account: showRow("账号:", model.mobile); break;
    case Address: showRow("家庭住址:", model.address, "请输入家庭住址"); break;
    }
    // Set on every call, so a cell that showed the avatar before hides it for another field.
    avatarImgView->setVisible(tag == Avatar);
    setArrow(tag != Account && (tag != School || model.school_t.isEmpty()));
}

void MyAccountTableViewCell::showRow(const QString &name, const QString &value, const QString &placeholder)
{
    // The mark is one unit long for "＊学生:" and zero for "性别:", whose first run is then empty.
    const qsizetype mark = name.startsWith(required) ? required.size() : 0;
    title()->setRuns({{name.first(mark), theme::danger}, {name.sliced(mark), theme::text}});
    detail()->setRuns(
        {value.isEmpty() ? TextRun{placeholder, placeholderColour} : TextRun{value.simplified(), theme::title}});
}
