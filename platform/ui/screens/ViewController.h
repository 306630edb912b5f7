#pragma once

#include <QPointer>
#include <QWidget>

#include <functional>
#include <optional>

class HintPanel;
class NavigationController;
class TabBarController;
class Window;

/// A button in a screen's bar: a picture or a text, and what a tap does.
struct BarItem {
    QString picture = {};
    QString text = {};
    std::function<void()> tapped = {};
    bool isMain = false; // what the screen is for: its text has the accent's colour
};

/// What a screen asks of the bar of its navigation stack.
struct NavigationItem {
    QString title;
    QPointer<QWidget> titleView;
    std::optional<BarItem> left;
    std::optional<BarItem> right;
    bool barHidden = false;
    bool backHidden = false;
    bool hidesTabBar = false;
};

/// One screen. It builds its views in viewDidLoad(), which runs once, right before the screen is first shown; by then
/// the screen has its size.
///
/// Whoever shows a screen (push, present, setRoot) owns it from then on and deletes it when it leaves. A screen that
/// is shown again and again is made with a parent: it goes back there instead, and keeps its state.
class ViewController : public QWidget
{
    Q_OBJECT

public:
    explicit ViewController(QWidget *parent = nullptr);

    virtual void viewDidLoad() {}
    virtual void viewWillAppear() {}
    virtual void viewDidAppear() {}
    virtual void viewWillDisappear() {}

    /// The screen has left for good, seen or covered as it was: popped, dismissed, or gone with what it stood in.
    /// Within viewWillDisappear(), isRemoved() tells this from being covered.
    virtual void viewRemoved() {}
    bool isRemoved() const { return wasRemoved; }

    /// The bar of the navigation stack that shows this screen. A pushed screen without a left item has a back button,
    /// and a drag from the window's left edge goes back too.
    void setTitle(const QString &title);
    /// In place of the title: it gets all the room there, up to its maximum size.
    void setTitleView(QWidget *view);
    void setLeftItem(const BarItem &item);
    void setRightItem(const BarItem &item);
    void setBarHidden(bool hidden);
    void setBackHidden(bool hidden);

    /// Whether the tab bar leaves while this screen is on the stack. Ask before pushing.
    void setHidesTabBar(bool hides);
    const NavigationItem &navigationItem() const { return item; }

    void setBackground(const QColor &colour);

    /// The stack or the tabs that this screen stands in; null outside one.
    NavigationController *navigation() const;
    TabBarController *tabs() const;

    /// Shows another screen over this one, as soon as this one is seen; dismiss() takes it away again, asked of either.
    void present(ViewController *screen, bool animated = true);
    void dismiss(bool animated = true, std::function<void()> done = {});
    ViewController *presenter() const { return presentedBy; }
    /// Whether what it presented last has not left: it is seen, or waits until this screen is seen again.
    bool isPresenting() const { return presented && !presented->isRemoved(); }

    /// Shows a screen within this one, in place of the one before: the views behind a segmented choice. place() gives
    /// it its frame. Each belongs to this screen from then on and keeps its state.
    void embed(ViewController *screen);

    /// The screen's own progress hint, over all of it or over one view: a new one replaces the old.
    void showHud(const QString &hint) { showHudInView(this, hint); }
    void showHudInView(QWidget *view, const QString &hint, bool blocks = true);
    void hideHud();
    bool hasHud() const { return !hud.isNull(); }
    /// Until the answer has come: fetch(this, withHud(text("wait"), [this](const Answer &answer) { … })).
    template <typename Answered>
    auto withHud(const QString &hint, Answered answered)
    {
        showHud(hint);
        return [this, answered](const auto &...answer) {
            hideHud();
            answered(answer...);
        };
    }

    /// A text low on the window that leaves by itself; the offset moves it further down.
    static void showHint(const QString &text, int yOffset = 0);

    /// Makes a tap outside a text field end the typing.
    void setupForDismissKeyboard();

    // For what shows screens: the steps of a screen's life, each passed on to the screens that it shows itself.
    void enter(QWidget *container);
    void appear();
    void appeared();
    void disappear();
    void leave();
    bool isOnScreen() const { return onScreen; }
    /// Whether the student was there and is elsewhere now: led away, or called.
    bool isLeftBehind() const { return loaded && !onScreen && !arriving; }

signals:
    void barChanged();
    void seen(); // for the first time or again
    void removed();

protected:
    /// Views that are added while the screen is seen show by themselves.
    void childEvent(QChildEvent *event) override;

private:
    Window *host() const;

    NavigationItem item;
    QPointer<QWidget> maker;
    QPointer<ViewController> embedded;
    QPointer<ViewController> presented;
    QPointer<ViewController> presentedBy;
    QPointer<HintPanel> hud;
    bool loaded = false;
    bool onScreen = false;
    bool arriving = false; // from appear() to appeared()
    bool wasRemoved = false;
};
