#pragma once

#include "classroom/room/questions/qaPayloads.h"

#include <atomic>
#include <functional>
#include <memory>

class CThreadWrapper;

/// Unpacks and decodes what the session brings on a thread of its own, and hands it to the main thread in its order,
/// a message a change, so that a long history holds no heartbeat up. Nothing comes after its end.
class QaReader
{
public:
    using Handler = std::function<void(UserId sender, const QaChange &)>;
    explicit QaReader(Handler handler) : handler(std::move(handler)) {}
    ~QaReader();
    QaReader(const QaReader &) = delete;

    void Read(UserId sender, std::string_view data);

private:
    void Decode(UserId sender, std::string_view data, CThreadWrapper &main) const;

    const Handler handler;
    const std::shared_ptr<std::atomic<bool>> isAlive = std::make_shared<std::atomic<bool>>(true);
    std::shared_ptr<CThreadWrapper> thread;
};
