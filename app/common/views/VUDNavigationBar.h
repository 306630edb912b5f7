#pragma once

#include "platform/ui/pictures/PictureView.h"

class Button;

/// A bar in the accent colour, for a screen that stands in no navigation stack. Give it its frame, then its parts.
class VUDNavigationBar : public PictureView
{
    Q_OBJECT

public:
    struct Item {
        QString icon = {};
        QString title = {};
        QRect rect = {};
    };

    explicit VUDNavigationBar(QWidget *parent);

    void addTitle(const QString &title);
    void addLeft(const Item &item);

    /// It has room for its icon or its title; the icon wins.
    void addRight(Item item);

signals:
    void navigtionBarLeftDidTap();
    void navigtionBarRightDidTap();

private:
    Button *addButton(const Item &item);
};
