/*
 * Shows one alert panel over a dimmed window. The constructor takes the panel's frame and one of
 * four builders by the type; the builders place pictures, texts and buttons by functions of the
 * panel's size. A tap on any button goes through answer(), which closes the alert first and then
 * runs the caller's action, if one is set. showInView() puts the finished view over the window and
 * fades in the shade that paintEvent() draws.
 */
#include "app/common/views/AlertBalanceView.h"

#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Window.h"

#include <QPainter>
#include <QVariantAnimation>

namespace {

using Type = AlertBalanceView::Type;

constexpr QColor orange{0xff, 0x8a, 0x01};
constexpr ButtonLook filled{.fill = orange, .size = 16, .radius = 20};
constexpr ButtonLook outlined{
    .text = orange, .fill = theme::white, .border = {0xde, 0xde, 0xde}, .size = 16, .radius = 20};
constexpr ButtonLook blue{.fill = {0x20, 0xa3, 0xfe}, .size = 16, .radius = 20};

// Sizes are designed for a window 320 wide. Multiplying first keeps the precision, and the result
// is rounded down: at a width of 375, 100 becomes 117.
int scaled(int designWidth) { return designWidth * screenSize().width() / 320; }

// In a low window it stays as high as what stands in it needs.
QRect designed(int x, int y, int width, int height)
{
    const QRect frame = AdapterModel::myRectWithX(x, y, width, height).toRect();
    // The needed height follows the window's width. If 200 are needed and the frame has 149, 51
    // are missing: 25 go above and 26 below, so the panel stays centred and no pixel is lost in
    // halving.
    const int missing = std::max(0, scaled(height) - frame.height());
    return frame.adjusted(0, -missing / 2, 0, missing - missing / 2);
}

// Notice and Confirmation take the default, a fixed size around the window's middle; the others
// are laid out from design coordinates.
QRect panelFrame(Type type, const QRect &window)
{
    switch (type) {
    case Type::BalanceTooLow: return designed(35, 150, 250, 200);
    case Type::FirstOrder: return designed(20, 180, 280, 240);
    case Type::NotOpen:
    case Type::Upgrade: return designed(40, 130, 240, 290);
    default: return {window.center() - QPoint(125, 100), QSize(250, 200)}; // over a window on its side
    }
}

// The last "元" and the character before it stand out.
QList<TextRun> withAmount(const QString &text)
{
    // In "还剩5元" the sign is at 3, so end is 4 and start is 2, and "5元" is coloured. Without the
    // sign lastIndexOf() gives -1, both become 0, and the whole text is the last, plain run. The
    // lower bound of 0 serves a text that begins with the sign.
    const qsizetype end = text.lastIndexOf(u'元') + 1, start = std::max<qsizetype>(end - 2, 0);
    return {
        {.text = text.left(start)}, {.text = text.mid(start, end - start), .colour = orange}, {.text = text.mid(end)}};
}

}

AlertBalanceView::AlertBalanceView(Type styleType, const QString &content)
    : styleType(styleType), contentStr(content),
      childView(new Panel({.fill = styleType == Type::NotOpen ? theme::white : theme::background, .radius = 5}, this))
{
    place(childView, [=, this] { return panelFrame(styleType, rect()); });
    switch (styleType) {
    case Type::FirstOrder: createFirstOrderUI(); break;
    case Type::NotOpen: createWaitOTO(); break;
    case Type::Upgrade: createUpdateOTO(); break;
    default: createBalanceUI();
    }
    // The order of creation matters: where a builder makes two buttons, the one that leaves comes
    // first and the confirming one last. With a single button both are the same. A new builder
    // must make at least one, as first() and last() need a list that is not empty.
    const auto buttons = childView->findChildren<Button *>();
    obeyKeys(this, buttons.first(), buttons.last());
}

void AlertBalanceView::createBalanceUI()
{
    put(new PictureView("Icon_OTO_alert", childView), [](int width, int) { return QRect(width / 2 - 25, 25, 50, 50); });
    auto *label = new Label({}, {.colour = Qt::black, .alignment = Qt::AlignCenter, .lines = 2}, childView);
    label->setRuns(withAmount(contentStr));
    put(label, [](int width, int) { return QRect(10, 80, width - 20, 45); });

    // A Notice has one button across the panel; the two other types that come here get a pair,
    // which differs in its titles.
    if (styleType == Type::Notice)
        return createBtn("我知道了", filled, confirmButtonTapAction,
                         [](int width, int height) { return QRect(15, height - 55, width - 30, 40); });
    const bool asks = styleType == Type::Confirmation;
    createBtn(asks ? text("cancel") : "我知道了", outlined, cancleButtonTapAction,
              [](int, int height) { return QRect(15, height - 55, 100, 40); });
    createBtn(asks ? text("ok") : "马上充值", filled, confirmButtonTapAction,
              [](int width, int height) { return QRect(width - 115, height - 55, 100, 40); });
}

void AlertBalanceView::createFirstOrderUI()
{
    put(new PictureView("OTO_free", childView),
        [](int, int) { return QRect(scaled(90), 25, scaled(100), scaled(100)); });
    // The picture ends at 25 + scaled(100) and the text begins 10 below it, so the two frames have
    // to change together.
    addText([](int width, int) { return QRect(10, scaled(100) + 35, width - 20, 44); });
    addCloseButton("OTO_close");
    createBtn("我知道了", filled, confirmButtonTapAction,
              [](int width, int height) { return QRect(15, height - 65, width - 30, 40); });
}

void AlertBalanceView::createWaitOTO()
{
    // The parts are measured from the lower edge, and the picture takes the rest. In a panel 290
    // high it reaches from 30 to 150, the text from 160 to 230 and the button from 235 to 270.
    put(new PictureView("OTO_waitOTO", childView),
        [](int width, int height) { return QRect(0, 30, width, height - 170); });
    addText([](int width, int height) { return QRect(10, height - 130, width - 20, 70); });
    createBtn("我知道了", filled, confirmButtonTapAction,
              [](int width, int height) { return QRect(20, height - 55, width - 40, 35); });
}

void AlertBalanceView::createUpdateOTO()
{
    // The picture fills the panel and is made first, so that the buttons lie above it. This type
    // does not show the content text.
    put(new PictureView("OTO_update", childView), [](int width, int height) { return QRect(0, 0, width, height); });
    addCloseButton("Icon_Notice_close");
    createBtn("立即升级", blue, confirmButtonTapAction,
              [](int width, int height) { return QRect(15, height - 60, width - 30, 40); });
}

// The action is a member, which may be set later.
void AlertBalanceView::createBtn(const QString &title, const ButtonLook &look, const std::function<void()> &action,
                                 Frame frame)
{
    auto *button = new Button(title, look, childView);
    // The capture refers to the member itself, so only a member of this view may be passed; a
    // temporary would be gone by the time of the tap.
    connect(button, &Button::clicked, this, [this, &action] { answer(action); });
    put(button, std::move(frame));
}

void AlertBalanceView::addCloseButton(const QString &picture)
{
    auto *button = new Button({}, plainButton, childView);
    button->setPicture(picture);
    // The button has only a picture, so its name for screen readers has to be set apart.
    button->setAccessibleName(text("tutoring.close"));
    connect(button, &Button::clicked, this, [this] { answer(cancleButtonTapAction); });
    put(button, [](int width, int) { return QRect(width - 5 - scaled(25), 5, scaled(25), scaled(25)); });
}

void AlertBalanceView::addText(Frame frame)
{
    put(new Label(contentStr, {.colour = theme::text, .alignment = Qt::AlignCenter, .lines = 0}, childView),
        std::move(frame));
}

void AlertBalanceView::put(QWidget *view, Frame frame)
{
    place(view, [this, frame = std::move(frame)] { return frame(childView->width(), childView->height()); });
}

// The action is taken by value, so that it can still be called if closing destroys the view and
// its members.
void AlertBalanceView::answer(std::function<void()> action)
{
    dismissFloatView();
    if (action)
        action();
}

void AlertBalanceView::showInView(QWidget *opener)
{
    Window::key()->addOverlay(this, opener);
    // Without animation the shade keeps its initial full strength.
    if (!theme::isAnimated())
        return;
    auto *fade = new QVariantAnimation(this);
    fade->setDuration(250);
    fade->setStartValue(0.0);
    fade->setEndValue(1.0);
    connect(fade, &QVariantAnimation::valueChanged, this, [this](const QVariant &value) {
        dimming = value.toDouble();
        update();
    });
    fade->start();
}

void AlertBalanceView::dismissFloatView() { close(); }

void AlertBalanceView::paintEvent(QPaintEvent *)
{
    // At full strength the black has an alpha of 51 of 255, a fifth; halfway through the fade it
    // is 25.
    QPainter(this).fillRect(rect(), QColor(0, 0, 0, int(51 * dimming)));
}
