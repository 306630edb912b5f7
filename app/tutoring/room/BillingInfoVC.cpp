#include "app/tutoring/room/BillingInfoVC.h"

#include "app/common/TextForm.h"
#include "app/common/VUDFileHelper.h"
#include "app/net/SocketManager.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

constexpr QColor timeColour{0x01, 0x9c, 0xff}, moneyColour{0xf5, 0x51, 0x00};
constexpr PanelLook divider{.fill = {0xdc, 0xdc, 0xdc}};
constexpr int panelHeight = 180;

}

BillingInfoVC::BillingInfoVC(const QVariantMap &socketDict) : socketDict(socketDict)
{
    setTitle("辅导详情");
    setLeftItem({.picture = "nav_back", .tapped = [this] { backBtnMethod(); }});
    setHidesTabBar(true);
    setBackground(theme::background);
}

void BillingInfoVC::viewDidLoad()
{
    createUI();
    noSocketData();
    connectSocketIO();
}

void BillingInfoVC::viewRemoved()
{
    settings().remove(keys::socketContent);
    SocketManager::closeSocket();
}

void BillingInfoVC::createUI()
{
    place(new Panel(this), [this] { return QRect(0, 0, width(), panelHeight); });
    totleTime = addColumn(1, "OTO_Time", "辅导时间为", timeColour);
    consumeMoney = addColumn(3, "OTO_Money", "辅导费用为", moneyColour);
    place(new Panel(divider, this), [this] { return QRect(width() / 2, 22, 1, 80); });
    place(new Panel(divider, this), [this] { return QRect(0, panelHeight - 50, width(), 1); });

    place(new Label("您的余额为", {}, this), [this] { return QRect(15 * width() / 320, panelHeight - 49, 150, 49); });
    remainingMoney = new Label({}, {.colour = moneyColour, .alignment = Qt::AlignRight | Qt::AlignVCenter}, this);
    place(remainingMoney, [this] { return QRect(width() - 165, panelHeight - 49, 150, 49); });

    auto *done = new Button("我知道了", {.fill = {0xff, 0x8a, 0x01}, .size = 20, .radius = 22}, this);
    place(done, [this] { return QRect(20, panelHeight + 50, width() - 40, 44); });
    connect(done, &Button::clicked, this, &BillingInfoVC::backBtnMethod);

    firstOrderImageView = new PictureView("OTO_once", this);
    place(firstOrderImageView, [this] { return QRect(2, 2, 50 * width() / 320, 50 * width() / 320); });
    firstOrderImageView->hide();
}

Label *BillingInfoVC::addColumn(int quarters, const QString &picture, const QString &caption, const QColor &colour)
{
    const auto centre = [=, this](QWidget *view, int y, QSize size) {
        place(view, [=, this] {
            return QRect(QPoint(width() * quarters / 4 - size.width() / 2, y - size.height() / 2), size);
        });
    };
    centre(new PictureView(picture, this), 39, {34, 34});
    centre(new Label(caption, {.size = 14, .colour = theme::text, .alignment = Qt::AlignCenter}, this), 68, {150, 22});
    auto *amount = new Label({}, {.size = 22, .colour = colour, .alignment = Qt::AlignCenter}, this);
    centre(amount, 96, {150, 34});
    return amount;
}

void BillingInfoVC::connectSocketIO()
{
    const auto received = [this](const QVariantMap &message) {
        if (message["type"].toString() != "8")
            return;
        socketDict = message;
        noSocketData();
    };
    SocketManager::defaultSocketManager().socketCallBackAction = {this, received};
}

void BillingInfoVC::noSocketData()
{
    if (!totleTime->text().isEmpty())
        return;
    if (socketDict.isEmpty())
        socketDict = settings().value(keys::socketContent).toMap();
    if (!socketDict.isEmpty())
        assignmentInfo();
}

void BillingInfoVC::assignmentInfo()
{
    const auto amount = [this](const char *field, const char *unit) {
        return QList<TextRun>{{.text = textForm(socketDict.value(field, "0"))}, {.text = unit, .size = theme::body}};
    };
    totleTime->setRuns(amount("time", "分钟"));
    consumeMoney->setRuns(amount("price", "元"));
    remainingMoney->setRuns(amount("balance", "元"));
    const QVariant flag = socketDict.value("flag");
    firstOrderImageView->setVisible(flag.typeId() == QMetaType::QString && flag == "1");
}

void BillingInfoVC::backBtnMethod() { navigation()->popToRoot(); }
