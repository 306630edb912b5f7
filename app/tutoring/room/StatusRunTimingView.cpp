/*
 * Keeps one current hint in the static sharedView, and showing another dismisses it first. The
 * view covers the window, paints the mask and holds a HintPanel; once that panel is destroyed, the
 * view deletes itself. The timer, the window's leaving root and the cancel button all end in
 * dismiss as well.
 */
#include "app/tutoring/room/StatusRunTimingView.h"

#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/HintPanel.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Window.h"

#include <QPainter>

using namespace std::chrono_literals;

void StatusRunTimingView::showWithStatus(const QString &status, Mask maskType, std::function<void()> closeShowTapAction,
                                         std::chrono::seconds stays)
{
    dismiss();
    sharedView = new StatusRunTimingView({}, status, maskType, stays);
    // This relies on the order of the enum: Gradient still gets a button, Fixed and what follows
    // it don't.
    if (maskType < Mask::Fixed)
        sharedView->addCancelButton(std::move(closeShowTapAction));
}

void StatusRunTimingView::showImage(const QString &picture, const QString &status)
{
    dismiss();
    sharedView = new StatusRunTimingView(picture, status, Mask::None, 2s);
}

void StatusRunTimingView::dismiss()
{
    // The pointer is emptied before anything else, so status() reports no hint while the old view
    // is still on its way out.
    StatusRunTimingView *const view = std::exchange(sharedView, nullptr);
    if (!view)
        return;
    if (view->cancleBtn)
        view->cancleBtn->close();
    // The view lasts until its panel is destroyed. Until then it must neither dim the window nor
    // hold back touches.
    view->maskType = Mask::None;
    view->setAttribute(Qt::WA_TransparentForMouseEvents);
    view->update();
    view->hudView->leave();
}

std::optional<QString> StatusRunTimingView::status()
{
    return sharedView ? std::optional(sharedView->hudView->text()) : std::nullopt;
}

StatusRunTimingView::StatusRunTimingView(const QString &picture, const QString &status, Mask maskType,
                                         std::chrono::seconds stays)
    : QWidget(Window::key()), maskType(maskType)
{
    setAttribute(Qt::WA_TransparentForMouseEvents, maskType == Mask::None);
    cover(this);
    hudView = new HintPanel(
        this, {.text = status, .kind = HintPanel::Kind::Progress, .icon = picture, .blocks = maskType != Mask::None});
    connect(hudView, &QObject::destroyed, this, &QObject::deleteLater);
    const auto expire = [this] {
        // An older hint's timer can fire while that hint is still leaving; without this test it
        // would dismiss the newer one.
        if (sharedView == this)
            dismiss();
    };
    QTimer::singleShot(stays, this, expire);
    connect(Window::key(), &Window::rootLeaving, this, expire);
    show();
}

// It lies on the window itself, so that it can be tapped when the hint lets touches through.
void StatusRunTimingView::addCancelButton(std::function<void()> action)
{
    auto *button = new Button(text("cancel"), {.fill = {0, 0, 0, 200}, .radius = 8}, parentWidget());
    button->setAttribute(Qt::WA_DeleteOnClose);
    // The button is the window's child, not the panel's, so it may be laid out when the panel is
    // gone; the guarded pointer then gives an empty place. A panel whose bottom() is 299 puts the
    // button's top at 305.
    place(button, [hud = QPointer(hudView)] {
        const QRect box = hud ? hud->panel().translated(Window::key()->phone().topLeft()) : QRect();
        return QRect(box.left(), box.bottom() + 6, box.width(), 40);
    });
    connect(button, &Button::clicked, this, [action = std::move(action)] {
        // Dismissed before the action runs, so that a hint shown by the action is not the one
        // taken away.
        dismiss();
        if (action)
            action();
    });
    button->show();
    cancleBtn = button;
}

void StatusRunTimingView::paintEvent(QPaintEvent *)
{
    if (maskType == Mask::Black) {
        QPainter(this).fillRect(rect(), QColor(0, 0, 0, 128));
    } else if (maskType == Mask::Gradient) {
        // The radius is the shorter side. In a window of 800 by 600 a corner lies 500 from the
        // centre, five sixths of the way, and gets an alpha of about 159.
        QRadialGradient shade(rect().center(), std::min(width(), height()));
        shade.setStops({{0, Qt::transparent}, {1, QColor(0, 0, 0, 191)}});
        QPainter(this).fillRect(rect(), shade);
    }
}
