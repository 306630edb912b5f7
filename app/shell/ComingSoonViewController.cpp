/*
 * Fills a page with a picture and a sentence that names the screen by its title, which the
 * constructor stores and viewDidLoad reads back.
 */
#include "app/shell/ComingSoonViewController.h"

#include "platform/base/Texts.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "platform/ui/PictureView.h"

ComingSoonViewController::ComingSoonViewController(const QString &title)
{
    setTitle(title);
    setBackground(theme::background);
}

void ComingSoonViewController::viewDidLoad()
{
    place(new PictureView("coming_soon", this), {115, 130, 90, 90});
    place(new Label(text("comingSoon").arg(navigationItem().title),
                    {.colour = theme::text, .alignment = Qt::AlignHCenter | Qt::AlignTop, .lines = 0}, this),
          {15, 235, 290, 45});
    // A screen within a navigation stack gets no button of its own; one presented alone is left
    // through dismiss.
    if (navigation())
        return;
    auto *back = new Button(text("back"), outlinedButton, this);
    connect(back, &Button::clicked, this, [this] { dismiss(); });
    place(back, {100, 310, 120, 40});
}
