#include "app/questions/CFWebViewLuKeViewController.h"

#include "app/common/VUDFileHelper.h"
#include "app/session/Destinations.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/WebPage.h"

#include <QJsonArray>

void CFWebViewLuKeViewController::load(WebPage &page)
{
    webView = &page;
    page.offer("goPayAPP", [this](const QJsonArray &arguments) {
        goPayAPP(arguments.at(0).toVariant().toString(), arguments.at(1).toVariant().toString());
    });
    page.load(address);
}

void CFWebViewLuKeViewController::viewWillAppear()
{
    if (std::exchange(wasAtPayment, false)) // only the service knows whether the lesson is paid now
        webView->load(address);
}

void CFWebViewLuKeViewController::goPayAPP(const QString &lesson, const QString &price)
{
    if (!isOnScreen()) // a double click calls twice
        return;
    if (!settings().boolean(keys::pay))
        return Alert{.title = text("prompt"), .message = "暂不支持播放收费视频"}.show(this);
    wasAtPayment = true;
    navigation()->push(destinations::payment(lesson, price));
}
