/*
 * The first work for a key starts one drain on the pool, which takes later ones in turn and
 * removes the key in the same locked step that finds its lane empty.
 */
#include "messaging/base/Lanes.h"

void Lanes::run(const QString &key, std::function<void()> work)
{
    const bool isNewLane = waiting.change([&](auto &all) {
        const bool isNew = !all.contains(key);
        all[key] << std::move(work);
        return isNew;
    });
    if (isNewLane)
        pool.start([this, key] { drain(key); });
}

void Lanes::drain(const QString &key)
{
    const auto next = [&](auto &all) -> std::function<void()> {
        if (auto &lane = all[key]; !lane.isEmpty())
            return lane.takeFirst();
        all.remove(key);
        return {};
    };
    // Work runs outside the lock, so it may itself call run.
    while (const std::function<void()> work = waiting.change(next))
        work();
}
