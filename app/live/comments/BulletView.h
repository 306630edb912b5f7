#pragma once

#include <QPixmap>
#include <QVariantAnimation>
#include <QWidget>

/// One comment that flies from right to left across its parent, in five seconds whatever its length.
class BulletView : public QWidget
{
    Q_OBJECT

public:
    enum class Move { started, entered, ended };

    /// How far beyond the right edge a bullet starts, and so how far behind the one before it.
    static constexpr int lead = 50;

    explicit BulletView(const QString &content);

    /// From where the view stands. At its end the bullet deletes itself.
    void startAnimation();
    void stopAnimation();

    /// On its lane: it has entered whole, and the next one, which is faster when it is longer, will not catch up with
    /// it.
    bool leavesRoomFor(const BulletView &next) const;

    const QString content;
    int trajectory = 0;
    std::function<void(Move)> moveBlock;
    QVariantAnimation flight;

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void report(Move move);

    QPixmap drawn;
    bool hasEntered = false;
};
