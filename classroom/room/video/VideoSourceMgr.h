#pragma once

#include "classroom/room/base/UserInfo.h"

#include <algorithm>
#include <vector>

/// Whose video is on which channel, in the order of their coming.
class CVideoSourceMgr
{
public:
    struct Source {
        UserId user = 0;
        std::uint32_t channel = 0;
        bool isSubscribed = false;
    };

    /// A user has one at most, and a new one is not subscribed.
    void Add(UserId user, std::uint32_t channel)
    {
        Remove(user);
        sources.push_back({user, channel});
    }
    void Remove(UserId user)
    {
        std::erase_if(sources, [&](const Source &each) { return each.user == user; });
    }
    void SetSubcribeInfo(UserId user, bool isSubscribed)
    {
        if (const auto found = std::ranges::find(sources, user, &Source::user); found != sources.end())
            found->isSubscribed = isSubscribed;
    }

    /// 0 for none.
    [[nodiscard]] std::uint32_t ChannelOf(UserId user) const { return Find(user, &Source::user).channel; }
    [[nodiscard]] UserId UserOf(std::uint32_t channel) const { return Find(channel, &Source::channel).user; }
    [[nodiscard]] const std::vector<Source> &GetAll() const { return sources; }

private:
    Source Find(auto value, auto field) const
    {
        const auto found = std::ranges::find(sources, value, field);
        return found != sources.end() ? *found : Source();
    }

    std::vector<Source> sources;
};
