#include "app/account/AlertLoginView.h"

#include "platform/ui/screens/Window.h"

AlertLoginView::AlertLoginView()
    : AlertView({.title = "提示",
                 .message = "未登录,请您先登录",
                 .buttons = {"取消", "登录"},
                 .chosen = [this](int button, const QStringList &) { emit isYesLogin(button == 1); }})
{
}

void AlertLoginView::showInView(Window &window) { window.addOverlay(this, &window); }
