/*
 * Makes, hands out and ends the one routine of the process, which the Current singleton owns.
 * RoutineInstance starts the engine if it has no main thread yet; RoutineRelease does its work on
 * that thread, whoever calls it.
 */
#include "classroom/room/routine/IRoutine.h"

#include "classroom/base/Singleton.h"
#include "classroom/base/ThreadManager.h"

namespace {

// A singleton, so that a routine that was never released goes with the engine, and ahead of the configuration.
struct Current {
    Config &config = Config::Instance();
    std::unique_ptr<IRoutine> routine{};
};

std::unique_ptr<IRoutine> &current() { return CSingletonT<Current>::Instance().routine; }

} // namespace

std::string IRoutine::RoomGetCurrentIDC() const
{
    std::string id;
    room.GetMeeting().GetCurrentIDC(id);
    return id;
}

IRoutine *RoutineInstance()
{
    if (CThreadManager &engine = CThreadManager::Instance(); !engine.GetMainThread())
        UC_CHECK(engine.Initialize() == UC_OK, nullptr);
    if (!current()) {
        UC_LOG(Info, "RoutineInstance");
        current() = std::make_unique<IRoutine>();
    }
    return current().get();
}

void RoutineRelease()
{
    const auto main = CThreadManager::Instance().GetMainThread();
    if (main && !main->IsCurrent()) {
        // The caller does not wait: the routine may still exist when this returns.
        main->GetMsgQueue().Post([] { RoutineRelease(); });
        return;
    }
    UC_LOG(Info, "RoutineRelease.begin");
    if (main && current()) // what the application is asked there may release it already
        current()->room.ForEachModule(&ModuleBase::OnRelease);
    // The pointer leaves current() first, so a nested release finds nothing to end. Outside a
    // sink's call, the routine is destroyed where this statement ends. Within one, its methods are
    // still on the stack, so it is silenced, stopped and given to the thread to destroy later.
    if (std::unique_ptr<IRoutine> last = main ? std::move(current()) : nullptr; last && last->room.sinks.IsTelling()) {
        last->room.sinks.Silence();
        last->launch.Stop();
        last->room.Abandon();
        main->Dispose(std::move(last));
    }
    UC_LOG(Info, "RoutineRelease.end");
}

void RoutineSetHardDecoder(bool isOn)
{
    Config::Instance().hasHardDecoder = isOn;
    if (current())
        current()->GetRoom().module<ModuleVideo>().OnHardDecoderChanged();
}

void RoutineSetLogLevel(int level)
{
    if (level >= int(LogLevel::Error) && level <= int(LogLevel::State))
        CLogWrapper::Instance().SetLogLevel(LogLevel(level));
}
