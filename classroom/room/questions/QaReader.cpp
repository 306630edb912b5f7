/*
 * Decodes payloads on a thread of its own, made at the first Read, and hands the changes one by
 * one to the handler on the main thread.
 */
#include "classroom/room/questions/QaReader.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/base/ThreadManager.h"

QaReader::~QaReader()
{
    *isAlive = false;
    if (thread)
        thread->Destory();
}

void QaReader::Read(UserId sender, std::string_view data)
{
    CThreadManager &engine = CThreadManager::Instance();
    if (!thread)
        thread = engine.CreateTaskThread();
    UC_CHECK(thread, );
    // The bytes are copied, as the view may not outlast the call.
    thread->GetMsgQueue().Post(
        [this, sender, data = std::string(data), main = engine.GetMainThread()] { Decode(sender, data, *main); });
}

void QaReader::Decode(UserId sender, std::string_view data, CThreadWrapper &main) const
{
    const auto history = ModulePdu::Decode<QaHistoryPdu>(data);
    const std::string unpacked = history && *isAlive ? UnpackHistory(*history) : "";
    if (history)
        data = unpacked;
    // A history is read until no change is left, any other payload yields one at most.
    while (auto change = *isAlive ? TakeQaChange(data) : std::nullopt) {
        // isAlive is captured by itself, so it can be tested after the reader is gone.
        main.GetMsgQueue().Post([this, isAlive = isAlive, sender, change = std::move(*change)] {
            if (*isAlive)
                handler(sender, change);
        });
        if (!history)
            return;
    }
}
