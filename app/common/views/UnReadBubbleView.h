#pragma once

#include <QColor>
#include <QPointer>
#include <QVariantAnimation>
#include <QWidget>

struct Bubble {
    double bubbleWidth = 25;
    QString bubbleLabel = {};
    QColor bubbleColor = QColor(0xff, 0x4d, 0x4d);
    double viscosity = 10;                // how slowly the rest of the dot shrinks at home while a finger pulls at it
    double breakViscosity = 5;            // the rest's radius at which the bridge to it snaps
    bool showGameCenterAnimation = false; // floats and breathes at rest
    bool allowPan = true;
};

/// A red dot that says that something is unread: new UnReadBubbleView({.bubbleWidth = 7, .allowPan = false}, bar).
/// A finger may pull it away: a sticky bridge joins it to its place and thins until it snaps. Let go before that, the
/// dot springs home; let go after that, it is gone until it is shown again.
class UnReadBubbleView : public QWidget
{
    Q_OBJECT

public:
    explicit UnReadBubbleView(const Bubble &bubble, QWidget *parent = nullptr);

protected:
    void paintEvent(QPaintEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    void dragMe(QPointF finger);
    void letGo();
    void springHome();
    void rest();
    void leaveFrame();
    void draw(QPainter &painter) const;
    QPainterPath cutePath() const;
    QPointF home() const;

    Bubble bubble;
    QVariantAnimation floating;
    QVariantAnimation spring;
    QPointer<QWidget> canvas; // draws the dot while it is outside its own small frame

    // In the parent's coordinates
    QPointF centre;
    QSizeF scale{1, 1};
    double restRadius = 0;
    double critical = 0; // the furthest that the bridge has held
    bool bridged = false;
};
