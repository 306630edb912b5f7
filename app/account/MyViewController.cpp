#include "app/account/MyViewController.h"

#include "app/common/VUDFileHelper.h"
#include "app/session/Destinations.h"
#include "app/session/Notifications.h"
#include "app/session/Session.h"
#include "platform/base/Texts.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "platform/ui/ListCell.h"
#include "platform/ui/NavigationController.h"
#include "platform/ui/Panel.h"
#include "platform/ui/PictureView.h"
#include "platform/ui/Touch.h"

void MyViewController::viewDidLoad()
{
    setTitle(text("me.title"));
    setBackground(theme::background);

    auto *card = new Panel(this);
    place(card, {0, 0, 320, 100});
    place(new PictureView("person_tovani", card), {15, 20, 60, 60});
    name = new Label({}, {.size = theme::heading, .bold = true}, card);
    place(name, {90, 24, 215, 26});
    account = new Label({}, {.size = theme::detail, .colour = theme::faint}, card);
    place(account, {90, 52, 215, 22});

    addDownloads();

    door = new Button(this);
    connect(door, &Button::clicked, this, &MyViewController::enterOrLeave);
    place(door, {15, 174, 290, 44});
    place(new Label(text("comingSoon").arg(text("me.more")),
                    {.size = theme::detail, .colour = theme::faint, .alignment = Qt::AlignCenter, .lines = 0}, this),
          {30, 234, 260, 50});
    connect(&Notifications::instance(), &Notifications::loginStateChange, this, &MyViewController::viewWillAppear);
}

void MyViewController::addDownloads()
{
    auto *row = new Panel(this);
    place(row, {0, 110, 320, 44});
    auto *cell = new ListCell(row);
    cell->setPicture("person_historyTest");
    cell->setTitle("我的下载");
    cell->setArrow(true);
    place(cell, [row] { return row->rect(); });
    onTap(row, [this] {
        if (!session::isSignedIn())
            return present(destinations::login());
        ViewController *screen = destinations::downloads();
        screen->setHidesTabBar(true);
        navigation()->push(screen);
    });
}

void MyViewController::viewWillAppear()
{
    const UserDefaults &settings = VUDFileHelper::userDefaults();
    const bool isSignedIn = session::isSignedIn();
    name->setText(isSignedIn ? settings.text(keys::nick) : text("me.signedOut"));
    account->setText(isSignedIn ? settings.text(keys::account) : text("me.invitation"));
    door->setText(text(isSignedIn ? "me.logOut" : "me.logIn"));
    door->setLook(isSignedIn ? outlinedButton : filledButton);
}

void MyViewController::enterOrLeave()
{
    if (session::isSignedIn())
        session::signOut();
    else
        present(destinations::login());
}
