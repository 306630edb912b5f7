#include "app/common/search/RealtimeSearchUtil.h"

#include <QCoreApplication>

RealtimeSearchUtil &RealtimeSearchUtil::currentUtil()
{
    // It ends before the application does, to which its blocks hand what they found.
    static RealtimeSearchUtil *const util = [] {
        qAddPostRoutine([] { delete &currentUtil(); });
        return new RealtimeSearchUtil;
    }();
    return *util;
}

bool RealtimeSearchUtil::realtimeSearchString(const QString &searchText, const QString &candidate)
{
    return searchText.isEmpty() || candidate.contains(searchText, Qt::CaseInsensitive);
}

std::shared_ptr<RealtimeSearchUtil::Filter> RealtimeSearchUtil::latestFilter()
{
    const std::lock_guard lock(guard);
    return latest;
}

void RealtimeSearchUtil::start(const QString &searchText, Filter filter)
{
    const std::lock_guard lock(guard);
    latest = std::make_shared<Filter>(std::move(filter));
    searchQueue.async([this, searchText] { (*latestFilter())(searchText); });
}

void RealtimeSearchUtil::realtimeSearchStop()
{
    searchQueue.async([this, stopped = latestFilter()] {
        const std::lock_guard lock(guard);
        if (latest == stopped)
            latest.reset();
    });
}
