#include "messaging/store/StoreQueue.h"

StoreQueue::Turn StoreQueue::turn()
{
    Turn turn;
    turn.lock = std::unique_lock(mutex);
    turn.database = database.get();
    turn.account = account();
    return turn;
}

StoreQueue::Turn StoreQueue::turn(const QString &wanted)
{
    Turn turn = this->turn();
    if (wanted.isEmpty() || wanted != turn.account)
        turn.database = nullptr;
    return turn;
}

void StoreQueue::open(std::unique_ptr<SqliteDatabase> opened, const QString &openedAccount)
{
    const std::lock_guard lock(mutex);
    database = std::move(opened);
    account = openedAccount;
}
