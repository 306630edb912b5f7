#pragma once

#include <QWidget>

#include <functional>

class NavigationController;
class TabBarController;

/// A button in a screen's bar: a picture or a text, and what a tap does.
struct BarItem {
    QString picture;
    QString text;
    std::function<void()> tapped;
};

/// One screen. It builds its views in viewDidLoad(), which runs once, right before the screen is first shown.
/// Whoever shows a screen (push, present, setRoot) owns it from then on.
class ViewController : public QWidget
{
    Q_OBJECT

public:
    explicit ViewController(QWidget *parent = nullptr);

    virtual void viewDidLoad() {}
    virtual void viewWillAppear() {}
    virtual void viewDidAppear() {}
    virtual void viewWillDisappear() {}

    /// The bar of the navigation stack that shows this screen.
    void setTitle(const QString &title);
    void setTitleView(QWidget *view);
    void setLeftItem(const BarItem &item);
    void setRightItem(const BarItem &item);
    void setBarHidden(bool hidden);
    void setBackHidden(bool hidden);

    /// Whether the tab bar leaves while this screen is on the stack. Ask before pushing.
    void setHidesTabBar(bool hides);

    /// The stack or the tabs that this screen stands in; null outside one.
    NavigationController *navigation() const;
    TabBarController *tabs() const;

    /// Shows another screen over this one; dismiss() takes it away again.
    void present(ViewController *screen, bool animated = true, std::function<void()> done = {});
    void dismiss(bool animated = true, std::function<void()> done = {});

    /// The screen's own progress hint: a new one replaces the old.
    void showHud(const QString &hint);
    void hideHud();

    /// Makes a tap outside a text field end the typing.
    void setupForDismissKeyboard();

signals:
    void barChanged();
};
