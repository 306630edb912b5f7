#pragma once

#include "app/live/comments/BulletView.h"

/// Decides which comment flies on which of five lanes, and when: never through another one. In a flood only the newest
/// wait, and not for long: they are about what the teacher says now.
class BulletManager
{
public:
    static constexpr int lanes = 5;
    static constexpr int mostWaiting = 20;

    /// Hands a comment in; start() takes it into play. The viewer's own comes before those that wait.
    void add(const QString &comment, bool isOwn = false);
    void start();

    /// Takes the flying ones off the screen.
    void stop();

    /// Takes a new bullet over, places it and starts it.
    std::function<void(BulletView *)> generateBulletBlock;

private:
    void launch();
    QList<int> freeLanes(const BulletView &next) const;
    void moved(BulletView &bullet, BulletView::Move move);

    QStringList allComments;
    QStringList tmpComments; // waiting for a lane
    QList<BulletView *> bulletQueue;
    bool bStopAnimation = false;
};
