#pragma once

#include <map>
#include <mutex>
#include <string>
#include <utility>

class CThreadWrapper;

/// Counts the connections that each network thread carries and, beside them, those that belong to a group of their own.
/// Use CSingletonT<CNetworkThreadManager>::Instance().
class CNetworkThreadManager
{
public:
    /// An empty identifier stands for no group.
    int IncreaseThreadLoad(const CThreadWrapper &thread, const std::string &multicastId);
    int DecreaseThreadLoad(const CThreadWrapper &thread, const std::string &multicastId);
    [[nodiscard]] int GetThreadLoad(const CThreadWrapper &thread, const std::string &multicastId = {}) const;

private:
    mutable std::mutex mutex;
    std::map<std::pair<const CThreadWrapper *, std::string>, int> loads;
};
