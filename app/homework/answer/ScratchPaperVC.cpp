/*
 * Puts a drawing view below a bar of buttons and passes their taps on to it. A drawing gets out in
 * two ways: saving emits it, and unsaved() hands it to an owner who is leaving while the paper is
 * still open. A closed paper is hidden, which is how unsaved() knows that the student is done with
 * it.
 */
#include "app/homework/answer/ScratchPaperVC.h"

#include "app/homework/answer/DrawWallView.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/screens/Layout.h"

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

    using Tapped = void (ScratchPaperVC::*)();
    // In their order on the bar, from the left. The one without a picture name shows a text
    // instead.
    const std::vector<std::pair<QString, Tapped>> items = {{"nav_close", &ScratchPaperVC::navigtionBarLeftDidTap},
                                                           {"nav_clear", &ScratchPaperVC::navigtionBarClearDidTap},
                                                           {"nav_revoke", &ScratchPaperVC::navigtionBarRevokeDidTap},
                                                           {"nav_advance", &ScratchPaperVC::navigtionBarAdvanceDidTap},
                                                           {{}, &ScratchPaperVC::navigtionBarSaveDidTap}};
    for (int index = 0; index < int(items.size()); ++index) {
        const auto &[picture, tapped] = items[index];
        auto *button = new Button(picture.isEmpty() ? "保存" : QString(), plainButton, bar);
        button->setPicture(picture, {pictureSide, pictureSide});
        connect(button, &Button::clicked, this, tapped);
        // Holds copies, as it may run after the constructor has ended. A bar 1003 wide gives five
        // buttons of 200 and leaves 3 free at the right.
        place(button, [bar, index, count = int(items.size())] {
            const int width = bar->width() / count;
            return QRect(index * width, barHeight - buttonHeight, width, buttonHeight);
        });
    }
}

void ScratchPaperVC::getBKImage(const QImage &drawing) { drawView->setPicture(drawing); }

QImage ScratchPaperVC::unsaved() const
{
    return !isHidden() && drawView->hasNewStrokes() ? drawView->picture() : QImage();
}

void ScratchPaperVC::navigtionBarLeftDidTap() { close(); }
void ScratchPaperVC::navigtionBarClearDidTap() { drawView->clear(); }
void ScratchPaperVC::navigtionBarRevokeDidTap() { drawView->revocation(); }
void ScratchPaperVC::navigtionBarAdvanceDidTap() { drawView->refrom(); }

void ScratchPaperVC::navigtionBarSaveDidTap()
{
    // Emitted while the paper is still open. Once it is closed, unsaved() gives nothing, so a
    // saved drawing is not kept a second time.
    emit getImageTapAction(drawView->picture());
    close();
}

void ScratchPaperVC::paintEvent(QPaintEvent *) { QPainter(this).fillRect(rect(), ground); }
