#pragma once

#include "platform/ui/Theme.h"

#include <QWidget>

struct PanelLook {
    QColor fill = theme::white;
    QColor border = theme::clear;
    int radius = 0;
    bool lineAbove = false;
    bool lineBelow = false;
};

/// A plain ground for other views: a card, a strip, a dimming layer, a separator.
class Panel : public QWidget
{
    Q_OBJECT

public:
    explicit Panel(QWidget *parent = nullptr) : Panel(PanelLook(), parent) {}
    Panel(const PanelLook &look, QWidget *parent);

    void setLook(const PanelLook &look);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    PanelLook look;
};
