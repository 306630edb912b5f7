#pragma once

#include "platform/ui/scrolling/Kinetic.h"

#include <QTimer>
#include <QWidget>

class Drag;
class Panel;

/// What lists and scrolling views share: a finger or a wheel moves the content along one axis; it flies on when let
/// go, and springs back from its ends.
class Scroller : public QWidget
{
    Q_OBJECT

public:
    explicit Scroller(Qt::Orientation axis, QWidget *parent = nullptr);

    /// How far the content has moved past the view's start.
    int offset() const { return qRound(kinetic.position()); }
    void scrollToOffset(int offset, bool animated = true);

    /// Brings a view of the content into sight.
    void reveal(const QWidget &view);

    /// Moves as an arrow or a page key says; false when the key is for something else, or there is nowhere to go.
    virtual bool scrollByKey(int key);

    /// The furthest that the content rests.
    int lastOffset() const;
    int contentLength() const { return length; }

signals:
    void scrolled();

    /// The finger has let go of the content.
    void letGo();

protected:
    /// Gives the content its places for the offset. Called for each frame of a movement.
    virtual void arrange() = 0;

    /// The content's length along the axis; `before` more points in front of it may rest in view, as a spinner does.
    void setContentLength(int length, int before = 0);
    void setMarkShown(bool shown) { markShown = shown; }
    bool isVertical() const { return axis == Qt::Vertical; }
    int viewLength() const { return isVertical() ? height() : width(); }

    void resizeEvent(QResizeEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

    Kinetic kinetic;
    Drag *finger;

private:
    void turnByNotches(int angle, quint64 time);
    void showMark();

    Qt::Orientation axis;
    int length = 0;
    int lead = 0;
    int turned = 0;         // by the wheel, of the notch that is under way
    quint64 spentUntil = 0; // of a swipe that has turned its page
    Panel *mark;            // how far along the view is, seen while it moves
    QTimer markStays;
    bool markShown = true;
};
