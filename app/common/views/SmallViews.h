#pragma once

#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"

/// A thin upright line between two views.
class CFView : public PictureView
{
public:
    explicit CFView(QWidget *parent) : PictureView("xz_line", parent) { resize(2, 100); }
};

/// A framed yellow button.
class CustomScreenButton : public Button
{
public:
    CustomScreenButton(const QString &title, QWidget *parent)
        : Button(title, {.text = Qt::black, .fill = Qt::yellow, .border = Qt::lightGray, .radius = 8}, parent)
    {
    }
};

/// A row with one short text.
class MyMessageTableViewCell : public QWidget
{
public:
    explicit MyMessageTableViewCell(QWidget *parent) : QWidget(parent) { place(myLable, {10, 5, 80, 25}); }

    Label *const myLable = new Label(this);
};
