#pragma once

#include "platform/base/WorkQueue.h"

#include <QList>

#include <mutex>

/// Filters a list by what is typed, away from the window's thread. There is one for all screens: a request that still
/// waits when the next one comes filters that one's list, and answers to its block.
class RealtimeSearchUtil
{
public:
    static RealtimeSearchUtil &currentUtil();

    /// The block gets the items whose selected text holds the search text, in their order. It is called on the search
    /// queue, once for each request.
    template <typename Item, typename Selector, typename Block>
    void realtimeSearchWithSource(const QList<Item> &source, const QString &searchText, Selector selector,
                                  Block resultBlock)
    {
        start(searchText, [=](const QString &wanted) {
            QList<Item> matches;
            for (const Item &item : source)
                if (realtimeSearchString(wanted, std::invoke(selector, item)))
                    matches << item;
            resultBlock(matches);
        });
    }

    /// Lets go of the list, once the requests that wait have been answered.
    void realtimeSearchStop();

    /// Whatever the case of the letters. The empty text is in everything.
    static bool realtimeSearchString(const QString &searchText, const QString &candidate);

private:
    using Filter = std::function<void(const QString &searchText)>;

    RealtimeSearchUtil() = default;
    void start(const QString &searchText, Filter filter);
    std::shared_ptr<Filter> latestFilter();

    std::mutex guard;
    std::shared_ptr<Filter> latest;
    WorkQueue searchQueue{"cn.realtimeSearch.queue"};
};
