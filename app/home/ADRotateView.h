#pragma once

#include "app/home/RotateMotion.h"
#include "platform/ui/controls/Button.h"

#include <QElapsedTimer>
#include <QVariantAnimation>

/// A picture over a title, on the circle.
class ADItem : public Button
{
    Q_OBJECT

public:
    ADItem(const QString &title, const QString &picture, QWidget *parent);

protected:
    void paintEvent(QPaintEvent *event) override;
    bool hitButton(const QPoint &at) const override;

private:
    QString picture;
};

/// A menu in a circle around a centre button. The student turns it with a finger; however it is turned, it comes to
/// rest with its items on the same places.
class ADRotateView : public QWidget
{
    Q_OBJECT

public:
    struct Item {
        QString title;
        QString picture;
    };

    ADRotateView(const QList<Item> &items, const QString &centrePicture, QWidget *parent);

    /// Whether it still runs on, or moves to its places, after the finger has left.
    bool isTurning() const { return turning.state() == QAbstractAnimation::Running; }

signals:
    /// An item by its number; the centre button has the number after the last one.
    void didSelectedItem(int item);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void followFinger();
    void runOn();
    void turnTo(double angle, int milliseconds, QEasingCurve::Type curve);
    void showAngle(double angle);
    void layoutBtn();
    QPointF fromCentre(QPoint at) const;

    QList<ADItem *> btnArray;
    Button *centre;
    RotateMotion motion;
    QVariantAnimation turning;
    double shownAngle = 0;
    QElapsedTimer touchTime;
};
