/*
 * Shows who is signed in and offers one button to sign in or out. viewDidLoad lays out empty
 * labels, viewWillAppear fills them from the session and the settings, and enterOrLeave acts on a
 * tap.
 */
#include "app/shell/MyViewController.h"

#include "app/common/Notifications.h"
#include "app/common/VUDFileHelper.h"
#include "app/shell/Destinations.h"
#include "app/shell/Session.h"
#include "platform/base/Texts.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "platform/ui/Panel.h"
#include "platform/ui/PictureView.h"

void MyViewController::viewDidLoad()
{
    setTitle(text("me.title"));
    setBackground(theme::background);

    auto *card = new Panel(this);
    place(card, {0, 0, 320, 100});
    // Laid out for a width of 320: margin 15, picture 60 and gap 15 put the texts at 90, and their
    // 215 leave 15 at the right.
    place(new PictureView("person_tovani", card), {15, 20, 60, 60});
    name = new Label({}, {.size = theme::heading, .bold = true}, card);
    place(name, {90, 24, 215, 26});
    account = new Label({}, {.size = theme::detail, .colour = theme::faint}, card);
    place(account, {90, 52, 215, 22});

    door = new Button(this);
    connect(door, &Button::clicked, this, &MyViewController::enterOrLeave);
    place(door, {15, 120, 290, 44});
    place(new Label(text("comingSoon").arg(text("me.more")),
                    {.size = theme::detail, .colour = theme::faint, .alignment = Qt::AlignCenter, .lines = 0}, this),
          {30, 180, 260, 50});
    // The student may change while the page is in view, without a new appearance, so the signal
    // runs the same update.
    connect(&Notifications::instance(), &Notifications::loginStateChange, this, &MyViewController::viewWillAppear);
}

void MyViewController::viewWillAppear()
{
    const UserDefaults &settings = VUDFileHelper::userDefaults();
    const bool isSignedIn = session::isSignedIn();
    name->setText(isSignedIn ? settings.text(keys::nick) : text("me.signedOut"));
    account->setText(settings.text(isSignedIn ? keys::account : ""));
    door->setText(text(isSignedIn ? "me.logOut" : "me.logIn"));
    door->setLook(isSignedIn ? outlinedButton : filledButton);
}

void MyViewController::enterOrLeave()
{
    // Asked anew at the tap, not read from the button. The labels change through loginStateChange,
    // not here.
    if (session::isSignedIn())
        session::signOut();
    else
        present(destinations::login());
}
