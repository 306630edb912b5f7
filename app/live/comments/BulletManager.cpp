#include "app/live/comments/BulletManager.h"

#include <QRandomGenerator>

#include <numeric>

void BulletManager::add(const QString &comment)
{
    if (allComments.size() == mostWaiting)
        allComments.removeFirst();
    allComments.append(comment);
}

void BulletManager::start()
{
    if (tmpComments.isEmpty())
        tmpComments.swap(allComments);
    bStopAnimation = false;
    std::array<int, lanes> order;
    std::iota(order.begin(), order.end(), 0);
    std::shuffle(order.begin(), order.end(), *QRandomGenerator::global());
    for (const int lane : order)
        createBulletComment(lane);
}

void BulletManager::stop()
{
    bStopAnimation = true;
    for (BulletView *bullet : std::exchange(bulletQueue, {}))
        bullet->stopAnimation();
}

void BulletManager::createBulletComment(int trajectory)
{
    if (tmpComments.isEmpty() || bulletQueue.size() >= mostFlying)
        return;
    auto *bullet = new BulletView(tmpComments.takeFirst()); // the host owns it
    bullet->trajectory = trajectory;
    bullet->moveBlock = [this, bullet](BulletView::Move move) { moved(*bullet, move); };
    generateBulletBlock(bullet);
}

void BulletManager::moved(BulletView &bullet, BulletView::Move move)
{
    if (bStopAnimation)
        return;
    const bool wasCrowded = bulletQueue.size() >= mostFlying;
    if (move == BulletView::Move::started)
        bulletQueue.append(&bullet);
    else if (move == BulletView::Move::ended)
        bulletQueue.removeOne(&bullet);
    if (move == BulletView::Move::entered || (move == BulletView::Move::ended && wasCrowded))
        createBulletComment(bullet.trajectory);
}
