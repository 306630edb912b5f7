#pragma once

#include <QRectF>
#include <QWidget>

#include <functional>

/// The scaling rule of every screen: a 320 x 568 point design, each axis scaled by itself to the phone.
struct AdapterModel {
    static QRectF myRectWithX(double x, double y, double width, double height);

    /// The height of a navigation bar, scaled.
    static double returnnavheight();
};

/// Gives a view its frame in design points and keeps it there when the window changes its size.
void place(QWidget *view, const QRectF &designFrame);

/// The same for a frame that a screen works out by itself, from its parent's size for example: called now, and
/// after every change of the window's or the parent's size.
void place(QWidget *view, std::function<QRect()> frame);

/// Lays a view over all of its parent; over the window, only where the phone stands.
void cover(QWidget *view);

/// Where a view of a screen lies for what covers the window.
QRect placeOnPhone(const QWidget &view);

/// The size of the phone that frames are worked out for; 320 x 568 while there is no window.
QSize screenSize();
