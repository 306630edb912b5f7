#include "app/homework/answer/ScratchPaperVC.h"

#include "app/homework/answer/DrawWallView.h"
#include "platform/ui/Button.h"
#include "platform/ui/Layout.h"
#include "platform/ui/Panel.h"

#include <QPainter>

namespace {

constexpr int barHeight = 64; // as above the question
constexpr int buttonHeight = 44;
constexpr int pictureSide = 24;
constexpr QColor ground(0, 0, 0, 128);

}

ScratchPaperVC::ScratchPaperVC() : drawView(new DrawWallView(this))
{
    place(drawView, [this] { return rect().adjusted(0, barHeight, 0, 0); });
    auto *bar = new Panel({.lineBelow = true}, this);
    place(bar, [this] { return QRect(0, 0, width(), barHeight); });

    struct Item {
        QString picture;
        std::function<void()> tapped;
    };
    const std::vector<Item> items = {{"nav_close", [this] { close(); }},
                                     {"nav_clear", [this] { drawView->clear(); }},
                                     {"nav_revoke", [this] { drawView->revocation(); }},
                                     {"nav_advance", [this] { drawView->refrom(); }},
                                     {{}, [this] { save(); }}};
    for (int index = 0; index < int(items.size()); ++index) {
        const auto &[picture, tapped] = items[index];
        auto *button = new Button(picture.isEmpty() ? "保存" : QString(), plainButton, bar);
        button->setPicture(picture, {pictureSide, pictureSide});
        connect(button, &Button::clicked, this, tapped);
        place(button, [bar, index, count = int(items.size())] {
            const int width = bar->width() / count;
            return QRect(index * width, barHeight - buttonHeight, width, buttonHeight);
        });
    }
}

void ScratchPaperVC::getBKImage(const QImage &drawing) { drawView->setPicture(drawing); }

void ScratchPaperVC::save()
{
    emit getImageTapAction(drawView->picture());
    close();
}

void ScratchPaperVC::paintEvent(QPaintEvent *) { QPainter(this).fillRect(rect(), ground); }
