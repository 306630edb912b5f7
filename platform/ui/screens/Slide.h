#pragma once

#include <QPixmap>
#include <QVariantAnimation>
#include <QWidget>

#include <functional>

/// The change from one screen to another as people know it. It moves two pictures, of before and after: the screens
/// themselves have changed at once, so that nothing has to wait for the end of a movement.
class Slide : public QWidget
{
    Q_OBJECT

public:
    enum class Way { Push, Pop, Rise, Sink };

    /// Makes a change within a view and plays it. Without animation the change is seen at once. What a screen asks for
    /// while it appears, a login over it for example, comes after the change that it is part of.
    static void play(QWidget &stage, Way way, bool animated, const std::function<void()> &change,
                     std::function<void()> done = {});

    /// For a screen whose content has come while it slides in: the movement goes on with its new look.
    static void renew(QWidget &screen);

    /// For a finger that drags: the movement follows advance() from 0 to 1, then settles at either end.
    Slide(QWidget &stage, Way way, const QPixmap &before, const QPixmap &after);
    void advance(double progress);
    void settle(double progress, std::function<void()> done = {});
    double position() const { return progress; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    static void playNow(QWidget &stage, Way way, bool animated, const std::function<void()> &change,
                        std::function<void()> done);
    void finish();

    Way way;
    QPixmap before;
    QPixmap after;
    QVariantAnimation movement;
    std::function<void()> done;
    double progress = 0;
};
