#pragma once

#include "platform/ui/ViewController.h"

/// One tab: its screen (usually a navigation stack) and its pictures.
struct Tab {
    ViewController *screen = nullptr;
    QString picture;
    QString selectedPicture;
    QString name; // read out to people who do not see the picture
};

/// Screens side by side behind a bar at the window's bottom.
class TabBarController : public ViewController
{
    Q_OBJECT

public:
    explicit TabBarController(QWidget *parent = nullptr);

    void setTabs(const QList<Tab> &tabs);
    void select(int index);
    int selected() const;
    ViewController *screen(int index) const;

    /// The bar itself, for badges and layers of the owner's.
    QWidget *bar() const;
    void setBarHidden(bool hidden);

signals:
    void tabSelected(int index);
};
