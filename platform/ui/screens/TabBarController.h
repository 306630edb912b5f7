#pragma once

#include "platform/ui/screens/ViewController.h"

class Button;

/// One tab: its screen (usually a navigation stack) and its pictures.
struct Tab {
    ViewController *screen = nullptr;
    QString picture = {};
    QString selectedPicture = {};
    QString name = {}; // read out to people who do not see the picture
};

/// Screens side by side behind a bar at the window's bottom.
class TabBarController : public ViewController
{
    Q_OBJECT

public:
    static constexpr int barHeight = 49;

    explicit TabBarController(QWidget *parent = nullptr);
    ~TabBarController() override;

    void setTabs(const QList<Tab> &tabs);
    void select(int index);
    int selected() const { return current; }
    ViewController *screen(int index) const { return screens.value(index).screen; }

    /// The bar itself, for badges and layers of the owner's.
    QWidget *bar() const { return tabBar; }
    void setBarHidden(bool hidden);

    /// Gives the bar and the selected screen their places; a navigation stack asks for it when its screens change.
    void arrange();

    void viewWillAppear() override;
    void viewDidAppear() override;
    void viewWillDisappear() override;

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void makeButtons();

    QList<Tab> screens;
    QList<Button *> buttons;
    QWidget *tabBar;
    int current = 0;
    bool barHidden = false;
};
