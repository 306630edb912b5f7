#pragma once

#include "platform/ui/screens/Slide.h"
#include "platform/ui/screens/ViewController.h"

class NavigationBar;

/// A stack of screens under one bar. Pushing slides a screen in from the right, popping slides it out again.
class NavigationController : public ViewController
{
    Q_OBJECT

public:
    explicit NavigationController(ViewController *root, QWidget *parent = nullptr);
    ~NavigationController() override;

    void push(ViewController *screen, bool animated = true);
    void pop(bool animated = true);
    void popToRoot(bool animated = true);

    /// Pops to a screen on the stack. A screen that is not there changes nothing.
    void popTo(ViewController *screen, bool animated = true);

    /// Replaces the whole stack.
    void setScreens(const QList<ViewController *> &screens, bool animated = true);

    const QList<ViewController *> &screens() const { return stack; }
    ViewController *top() const { return stack.last(); }

    /// The nearest screen of a kind below the top; null when there is none.
    template <typename Screen>
    Screen *find() const
    {
        for (auto screen = screens().rbegin(); screen != screens().rend(); ++screen)
            if (auto *found = dynamic_cast<Screen *>(*screen))
                return found;
        return nullptr;
    }

    bool hidesTabBar() const;

    void viewWillAppear() override;
    void viewDidAppear() override;
    void viewWillDisappear() override;

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    using Stack = QList<ViewController *>;
    void change(Slide::Way way, bool animated, const std::function<Stack(const Stack &)> &next);
    void replace(const Stack &screens);
    void arrange(ViewController *screen);
    void followBackDrag();
    bool canGoBack(const ViewController *screen) const;
    QWidget &stage();

    Stack stack;
    NavigationBar *bar;
    QPointer<Slide> backDrag;
};
