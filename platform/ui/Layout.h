#pragma once

#include <QRectF>
#include <QWidget>

/// The scaling rule of every screen: a 320 x 568 point design, each axis scaled by itself to the window.
struct AdapterModel {
    static QRectF myRect(double x, double y, double width, double height);
};

/// Gives a view its frame in design points and keeps it there when the window changes its size.
void place(QWidget *view, const QRectF &designFrame);

/// The same for a frame that a screen works out by itself: called now and after every change of the window's size.
void place(QWidget *view, std::function<QRect()> frame);
