#include "app/account/settings/ZZAboutUsViewController.h"

#include "app/common/utils/SystemPrograms.h"
#include "app/common/views/MenuList.h"
#include "app/web/CFWebViewController.h"
#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

#include <QCoreApplication>

void ZZAboutUsViewController::viewDidLoad()
{
    setTitle("关于");
    auto *header = new QWidget;
    header->resize(width(), 190);
    place(new PictureView("tv_logo", header), [header] { return QRect(0, 30, header->width(), 110); });
    auto *lblVersion = new Label("版本：v" + QCoreApplication::applicationVersion(),
                                 {.size = theme::detail, .colour = theme::faint, .alignment = Qt::AlignCenter}, header);
    place(lblVersion, [header] { return QRect(0, 148, header->width(), 20); });

    auto *list = new MenuList(this);
    list->setHeader(header);
    list->setGroups({{{{{}, "客服电话", [this] { mobelTel(); }, {{configuration::text("servicePhone")}}},
                       {{}, "官方网站", [this] { httpBtn(); }}}}});
}

void ZZAboutUsViewController::mobelTel()
{
    const QString number = configuration::text("servicePhone");
    handOver("xdg-open", {"tel://" + number},
             {this, [=, this](const QString &) { Alert{.message = text("about.cannotDial").arg(number)}.show(this); }});
}

void ZZAboutUsViewController::httpBtn()
{
    navigation()->push(new CFWebViewController(configuration::text("website"), "Tovani教育"));
}
