#include "app/shell/CustomViewController.h"

#include "app/shell/Destinations.h"
#include "platform/ui/NavigationController.h"

CustomViewController::CustomViewController(QWidget *parent) : TabBarController(parent)
{
    setTabs({{new NavigationController(destinations::home()), "tb_index", "tb_index_pressed", "首页"},
             {new NavigationController(destinations::messages()), "tb_message", "tb_message_pressed", "消息"},
             {new NavigationController(destinations::me()), "tb_user", "tb_user_pressed", "我的"}});
}

void CustomViewController::openAtHome(ViewController *page)
{
    select(0);
    page->setHidesTabBar(true);
    static_cast<NavigationController *>(screen(0))->push(page);
}
