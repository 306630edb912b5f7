#include "app/wallet/MyIntegralViewController.h"

#include "app/common/TextForm.h"
#include "app/common/VUDFileHelper.h"
#include "app/net/PagedList.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Session.h"
#include "app/wallet/CFPaymentDetailTableViewCell.h"
#include "app/web/CFWebViewController.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Steps.h"

namespace {

constexpr int sizeNum = 5;
constexpr int badgeSide = 124, badgeMargin = 20;

}

void MyIntegralViewController::viewDidLoad()
{
    setTitle("我的Kubit");
    setRightItem({.picture = "person_help", .tapped = [this] {
                      navigation()->push(
                          new CFWebViewController(CFWebViewController::Article::PointsRules, "Kubit规则"));
                  }});
    list = new PagedList(sizeNum, std::bind_front(&XGAsyncRequestManager::getMyIntegralWithPage, &api()), this);
    place(list, [this] { return rect(); });
    list->setLook({.ground = theme::background, .highlights = false});
    list->setEmptyNote("shouzhimingxi", "暂无Kubit记录");
    list->keepsRowsWithoutNew = true;
    list->rowsOfReply = [this](const Reply &reply) { return take(reply); };
    list->rowHeight = [](int) { return IntegralTableViewCell::rowHeight; };
    list->showRows<IntegralTableViewCell>([this](int row, IntegralTableViewCell &cell) {
        const QVariantMap change = list->entry(row);
        cell.fill(change["type"].toString(), change["time"].toString(), change["Integral"].toString() + "点",
                  integerForm(change["Integral"]) > 0);
    });
    list->setHeader(makeBadge());
}

void MyIntegralViewController::viewWillAppear() { list->loadFirstPage(); }

QWidget *MyIntegralViewController::makeBadge()
{
    auto *header = new Panel({.lineBelow = true}, nullptr);
    header->resize(width(), badgeSide + 2 * badgeMargin);
    auto *badge = new PictureView("person_integral", header);
    place(badge, [header] { return QRect((header->width() - badgeSide) / 2, badgeMargin, badgeSide, badgeSide); });
    const auto addLine = [badge](const QString &text, int size, int top) {
        auto *label = new Label(text, {.size = size, .colour = theme::white, .alignment = Qt::AlignCenter}, badge);
        label->setGeometry(0, top, badgeSide, size * 3 / 2);
        return label;
    };
    addLine("总Kubit", theme::body, 30);
    total_integralLable = addLine("--", 28, 52);
    return header;
}

std::optional<QVariantList> MyIntegralViewController::take(const Reply &reply)
{
    if (reply.err_no() == session::notSignedIn && isOnScreen()) {
        settings().set(keys::picChange, 1); // the me tab asks too, and offers the login
        Alert{.title = "温馨提示", .message = "您还没有登录，请先登录", .buttons = {text("cancel"), text("ok")}}.show();
        goBack(*this);
    }
    if (!reply.isAccepted())
        return {};
    const QVariantList rows = reply.results("results").toList();
    if (!rows.isEmpty() || list->rowCount() == 0)
        total_integralLable->setText(QString::number(integerForm(reply.results("total_integral"))));
    return rows;
}
