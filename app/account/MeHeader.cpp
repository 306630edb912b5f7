#include "app/account/MeHeader.h"

#include "app/common/XGHelper.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int headerHeight = 142;
constexpr int avatarSide = 70;
constexpr int textLeft = 97;
constexpr QSize pill(78, 26);

}

MeHeader::MeHeader()
    : PictureView("person_background", nullptr), myImageView(new PictureView("person_tovani", this)),
      nameLable(new Label({}, {.size = theme::heading, .colour = theme::white, .bold = true}, this)),
      mobileLable(new Label({}, {.size = theme::detail, .colour = theme::white}, this))
{
    setFit(Fit::Stretched);
    resize(width(), headerHeight);
    onTap(this, [this] { emit tapped(); });
    myImageView->setGeometry(theme::margin, 47, avatarSide, avatarSide);
    myImageView->setFit(Fit::Filling);
    myImageView->setRadius(avatarSide / 2);
    myImageView->setBorder(theme::white, 2);

    const auto pillLeft = [this] { return width() - pill.width() - theme::margin; };
    place(nameLable, [=] { return QRect(textLeft, 54, pillLeft() - textLeft - 5, 26); });
    place(mobileLable, [=] { return QRect(textLeft, 86, pillLeft() - textLeft - 2, 22); });
    const auto addPill = [&](const QString &title, int top, auto signal) {
        auto *button = new Button(
            title, {.fill = theme::clear, .border = theme::white, .size = 12, .radius = pill.height() / 2}, this);
        place(button, [=] { return QRect({pillLeft(), top}, pill); });
        connect(button, &Button::clicked, this, signal);
        return button;
    };
    addPill("个人资料 >", 52, &MeHeader::tapped);
    signButton = addPill({}, 86, &MeHeader::signTapped);
}

void MeHeader::showProfile(const QVariantMap &profile)
{
    const QString mobile = profile["mobile"].toString();
    nameLable->setText(profile["full_name"].toString());
    mobileLable->setText(profile.isEmpty() ? ""
                                           : "手机:" + (mobile.isEmpty() ? "无" : XGHelper::maskedAccount(mobile)));
    pictures::load(*myImageView, profile["pic"].toString(), "person_tovani");
}

void MeHeader::showSigned(bool hasSignedToday)
{
    signButton->setText(hasSignedToday ? "已签到" : "签到");
    signButton->setEnabled(!hasSignedToday);
}
