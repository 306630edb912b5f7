#include "app/account/AlertLoginView.h"

AlertLoginView::AlertLoginView()
    : AlertView({.title = "提示", .message = "未登录,请您先登录", .buttons = {"取消", "登录"},
                 .chosen = [this](int button, const QStringList &) { emit isYesLogin(button == 1); }})
{
}
