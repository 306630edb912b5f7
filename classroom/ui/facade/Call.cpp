#include "classroom/ui/facade/Call.h"

namespace {

// "bool BKBroadcastManager::join()" gives "join".
std::string_view nameOf(std::string_view function)
{
    function = function.substr(0, function.find('('));
    return function.substr(function.rfind(':') + 1);
}

}

BKBroadcastManager::Call BKBroadcastManager::logged(const QString &tail, Where where) { return {*this, where, tail}; }

BKBroadcastManager::Call BKBroadcastManager::quiet(Where where) { return {*this, where, std::nullopt}; }

BKBroadcastManager::Call::Call(BKBroadcastManager &manager, Where where, const std::optional<QString> &entry)
    : manager(manager), where(where)
{
    ++manager.runningCalls;
    if (entry)
        log(*entry);
}

bool BKBroadcastManager::Call::hasRoutine() const
{
    if (!manager.mRoutine)
        log("mRoutine is nil");
    return manager.mRoutine;
}

void BKBroadcastManager::Call::log(const QString &tail) const
{
    CLogWrapper &log = CLogWrapper::Instance();
    if (!log.IsWanted(LogLevel::Info))
        return;
    CLogWrapper::CRecorder line;
    line << "BriskoSDK: -[BKBroadcastManager " << nameOf(where.function_name()) << "] [Line " << where.line() << "] "
         << tail.toStdString();
    log.WriteLog(LogLevel::Info, line, where.file_name(), int(where.line()));
}
