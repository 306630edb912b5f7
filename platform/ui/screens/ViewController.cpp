#include "platform/ui/screens/ViewController.h"

#include "platform/ui/Theme.h"
#include "platform/ui/Touch.h"
#include "platform/ui/screens/HintPanel.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/TabBarController.h"
#include "platform/ui/screens/Window.h"

#include <QChildEvent>

namespace {

template <typename Container>
Container *containerOf(const QWidget *view)
{
    for (QWidget *parent = view->parentWidget(); parent; parent = parent->parentWidget())
        if (auto *container = qobject_cast<Container *>(parent))
            return container;
    return nullptr;
}

}

ViewController::ViewController(QWidget *parent) : QWidget(parent)
{
    setBackground(theme::white);
    if (parent)
        hide();
}

void ViewController::setTitle(const QString &title)
{
    item.title = title;
    emit barChanged();
}

void ViewController::setTitleView(QWidget *view)
{
    delete item.titleView;
    item.titleView = view;
    connect(this, &QObject::destroyed, view, &QObject::deleteLater); // the bar that shows it stays
    emit barChanged();
}

void ViewController::setLeftItem(const BarItem &left)
{
    item.left = left;
    emit barChanged();
}

void ViewController::setRightItem(const BarItem &right)
{
    item.right = right;
    emit barChanged();
}

void ViewController::setBarHidden(bool hidden)
{
    item.barHidden = hidden;
    emit barChanged();
}

void ViewController::setBackHidden(bool hidden)
{
    item.backHidden = hidden;
    emit barChanged();
}

void ViewController::setHidesTabBar(bool hides)
{
    item.hidesTabBar = hides;
    emit barChanged();
}

void ViewController::setBackground(const QColor &colour) { theme::setGround(*this, colour); }

NavigationController *ViewController::navigation() const { return containerOf<NavigationController>(this); }

TabBarController *ViewController::tabs() const { return containerOf<TabBarController>(this); }

Window *ViewController::host() const
{
    auto *window = qobject_cast<Window *>(this->window());
    return window ? window : Window::key();
}

void ViewController::present(ViewController *screen, bool animated)
{
    presented = screen;
    screen->presentedBy = this;
    host()->present(screen, animated);
}

void ViewController::dismiss(bool animated, std::function<void()> done)
{
    host()->dismiss(this, animated, std::move(done));
}

void ViewController::embed(ViewController *screen)
{
    if (embedded == screen)
        return;
    if (embedded) {
        embedded->disappear();
        embedded->hide();
    }
    embedded = screen;
    if (screen->parentWidget() != this)
        screen->setParent(this);
    if (onScreen) {
        screen->appear();
        screen->appeared();
    }
}

void ViewController::showHudInView(QWidget *view, const QString &hint, bool blocks)
{
    hideHud();
    hud = new HintPanel(view, {.text = hint, .kind = HintPanel::Kind::Progress, .blocks = blocks});
}

void ViewController::hideHud()
{
    if (hud)
        std::exchange(hud, nullptr)->leave();
}

void ViewController::showHint(const QString &text, int yOffset) { hints::showText(text, yOffset); }

void ViewController::setupForDismissKeyboard()
{
    onTap(this, [this] {
        if (QWidget *field = focusWidget())
            field->clearFocus();
    });
}

void ViewController::enter(QWidget *container)
{
    if (!loaded)
        maker = parentWidget();
    setParent(container);
}

void ViewController::appear()
{
    if (onScreen)
        return;
    wasRemoved = false;
    arriving = true;
    if (!std::exchange(loaded, true))
        viewDidLoad();
    onScreen = true;
    viewWillAppear();
    if (embedded)
        embedded->appear();
    show();
}

void ViewController::appeared()
{
    if (!onScreen || !std::exchange(arriving, false))
        return;
    viewDidAppear();
    if (embedded)
        embedded->appeared();
    emit seen();
}

void ViewController::disappear()
{
    if (!std::exchange(onScreen, false))
        return;
    arriving = false;
    viewWillDisappear();
    if (embedded)
        embedded->disappear();
}

void ViewController::childEvent(QChildEvent *event)
{
    auto *view = qobject_cast<QWidget *>(event->child());
    if (event->polished() && view && isVisible() && !view->testAttribute(Qt::WA_WState_ExplicitShowHide))
        view->show();
}

void ViewController::leave()
{
    QList<QPointer<ViewController>> leaving;
    for (ViewController *screen : findChildren<ViewController *>() + QList{this})
        if (screen->loaded && !std::exchange(screen->wasRemoved, true))
            leaving.append(screen);
    disappear();
    for (const auto &screen : leaving) {
        if (screen)
            screen->viewRemoved();
        if (screen)
            emit screen->removed();
    }
    hide();
    if (maker)
        setParent(maker);
    else
        deleteLater();
}
