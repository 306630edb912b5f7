/*
 * Moves comments from two waiting lists onto free lanes. launch() starts bullets until there is no
 * comment or no lane left, and moved() calls it again when a bullet has entered whole or ended.
 * The manager only keeps pointers to flying bullets; the host owns them.
 */
#include "app/live/comments/BulletManager.h"

#include <QRandomGenerator>

void BulletManager::add(const QString &comment, bool isOwn)
{
    if (isOwn)
        return tmpComments.prepend(comment);
    if (allComments.size() == mostWaiting)
        allComments.removeFirst();
    allComments.append(comment);
}

void BulletManager::start()
{
    bStopAnimation = false;
    launch();
}

void BulletManager::stop()
{
    bStopAnimation = true;
    // The list is emptied first, because each bullet reports its end from stopAnimation() and
    // moved() ignores that once bStopAnimation is set.
    for (BulletView *bullet : std::exchange(bulletQueue, {}))
        bullet->stopAnimation();
}

void BulletManager::launch()
{
    while (!bStopAnimation) {
        if (tmpComments.isEmpty())
            tmpComments.swap(allComments);
        if (tmpComments.isEmpty())
            return;
        auto next = std::make_unique<BulletView>(tmpComments.first());
        const QList<int> free = freeLanes(*next);
        if (free.isEmpty())
            return;
        tmpComments.removeFirst();
        BulletView *bullet = next.release(); // the host owns it
        bullet->trajectory = free[QRandomGenerator::global()->bounded(free.size())];
        bullet->moveBlock = [this, bullet](BulletView::Move move) { moved(*bullet, move); };
        // The host must start the bullet within this call: its started report puts it into
        // bulletQueue, and without that the next round would find the same lane free.
        generateBulletBlock(bullet);
    }
}

QList<int> BulletManager::freeLanes(const BulletView &next) const
{
    QList<int> free;
    for (int lane = 0; lane < lanes; ++lane)
        if (std::ranges::all_of(bulletQueue, [&](const BulletView *flying) {
                return flying->trajectory != lane || flying->leavesRoomFor(next);
            }))
            free.append(lane);
    return free;
}

void BulletManager::moved(BulletView &bullet, BulletView::Move move)
{
    if (bStopAnimation)
        return;
    if (move == BulletView::Move::started)
        bulletQueue.append(&bullet);
    else if (move == BulletView::Move::ended)
        bulletQueue.removeOne(&bullet);
    if (move != BulletView::Move::started)
        launch();
}
