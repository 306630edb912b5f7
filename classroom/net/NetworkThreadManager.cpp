#include "classroom/net/NetworkThreadManager.h"

#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"
#include "classroom/base/ThreadWrapper.h"

#include <set>

int CNetworkThreadManager::IncreaseThreadLoad(const CThreadWrapper &thread, const std::string &multicastId)
{
    UC_CHECK(thread.GetType() == TT_NETWORK, UC_ERROR_NOT_FOUND);
    const std::lock_guard guard(mutex);
    for (const std::string &group : std::set{std::string(), multicastId})
        ++loads[{&thread, group}];
    return UC_OK;
}

int CNetworkThreadManager::DecreaseThreadLoad(const CThreadWrapper &thread, const std::string &multicastId)
{
    const std::lock_guard guard(mutex);
    int result = UC_OK;
    for (const std::string &group : std::set{std::string(), multicastId}) {
        const auto found = loads.find({&thread, group});
        if (found == loads.end()) {
            UC_LOG(Warn,
                   "CNetworkThreadManager::DecreaseThreadLoad, multicastid not found! multicastid="
                       << group << " threadid=" << &thread);
            result = UC_ERROR_NOT_FOUND;
        } else if (--found->second == 0) {
            UC_LOG(Info, "CNetworkThreadManager::DecreaseThreadLoad, now load is 0! multicastid=" << group);
            loads.erase(found);
        }
    }
    return result;
}

int CNetworkThreadManager::GetThreadLoad(const CThreadWrapper &thread, const std::string &multicastId) const
{
    const std::lock_guard guard(mutex);
    const auto found = loads.find({&thread, multicastId});
    return found != loads.end() ? found->second : 0;
}
