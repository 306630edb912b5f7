#include "app/account/AlertLoginView.h"

#include "platform/base/Texts.h"
#include "platform/ui/screens/Window.h"

AlertLoginView::AlertLoginView()
    : AlertView({.title = text("prompt"),
                 .message = "未登录,请您先登录",
                 .buttons = {text("cancel"), "登录"},
                 .chosen = [this](int button, const QStringList &) { emit isYesLogin(button == 1); }})
{
}

void AlertLoginView::showInView(Window &window) { window.addOverlay(this, &window); }
