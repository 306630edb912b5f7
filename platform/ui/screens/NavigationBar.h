#pragma once

#include "platform/ui/screens/ViewController.h"

class Button;
class Label;

/// The bar above a navigation stack's screens: back or left item, title, right item.
class NavigationBar : public QWidget
{
    Q_OBJECT

public:
    static constexpr int barHeight = 64; // the upper 20 points belong to a phone's status line
    static constexpr int itemHeight = 44;

    explicit NavigationBar(QWidget *parent);

    /// Shows what a screen asks for; a screen that can be left gets a back button unless it has a left item.
    void showItem(const NavigationItem &item, const BarItem &back, bool canGoBack);

protected:
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    void fill(Button *button, const std::optional<BarItem> &item);
    void arrange();

    Label *title;
    QPointer<QWidget> titleView;
    Button *left;
    Button *right;
    std::function<void()> leftTapped;
    std::function<void()> rightTapped;
};
