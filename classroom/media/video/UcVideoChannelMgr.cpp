#include "classroom/media/video/UcVideoChannelMgr.h"

#include "classroom/base/LogWrapper.h"

#include <algorithm>

CUcVideoChannelMgr::CUcVideoChannelMgr()
{
    for (std::size_t thread = 0; thread < threadCount; ++thread)
        threads[thread].emplace([this, thread] { return OnThreadTick(thread); });
}

void CUcVideoChannelMgr::BindRender(std::int64_t userId, IRenderer &renderer)
{
    UC_LOG(Info, "CUcVideoChannelMgr::BindRender(" << userId << ") this=" << this);
    const std::lock_guard lock(mutex);
    if (channels.contains(userId))
        return;
    std::array<int, threadCount> load{};
    for (const auto &[id, entry] : channels)
        ++load[entry.thread];
    const auto channel = std::make_shared<CUcVideoChannel>(userId, renderer);
    channel->SetHardDecoder(hardDecoder);
    channels[userId] = {channel, std::size_t(std::ranges::min_element(load) - load.begin())};
}

void CUcVideoChannelMgr::UnbindRender(std::int64_t userId)
{
    UC_LOG(Info, "CUcVideoChannelMgr::UnbindRender(" << userId << ") this=" << this);
    std::unique_lock lock(mutex);
    const auto taken = channels.extract(userId);
    lock.unlock();
    if (taken)
        taken.mapped().channel->Close();
    else
        UC_LOG(Info, "CUcVideoChannelMgr::UnbindRender can not find id" << userId << " this=" << this);
}

void CUcVideoChannelMgr::VideoData(VideoDataType type, std::int64_t userId, const CDataPackage &packet)
{
    const Entry entry = Find(userId);
    if (!entry.channel) {
        UC_LOG(Info, "CUcVideoChannelMgr::VideoData(" << userId << ") can not find channel this=" << this);
        return;
    }
    entry.channel->VideoData(type, packet);
    threads[entry.thread]->Wake();
}

std::optional<CUcVideoChannel::Info> CUcVideoChannelMgr::GetVideoInfo(std::int64_t userId) const
{
    const Entry entry = Find(userId);
    return entry.channel ? std::optional(entry.channel->GetInfo()) : std::nullopt;
}

void CUcVideoChannelMgr::SetHardDecoder(bool on)
{
    const std::lock_guard lock(mutex);
    hardDecoder = on;
    for (const auto &[id, entry] : channels)
        entry.channel->SetHardDecoder(on);
}

CUcVideoChannelMgr::Entry CUcVideoChannelMgr::Find(std::int64_t userId) const
{
    const std::lock_guard lock(mutex);
    const auto found = channels.find(userId);
    return found == channels.end() ? Entry() : found->second;
}

std::chrono::milliseconds CUcVideoChannelMgr::OnThreadTick(std::size_t thread)
{
    std::unique_lock lock(mutex);
    const auto present = channels;
    lock.unlock();
    bool more = false;
    for (const auto &[id, entry] : present)
        if (entry.thread == thread && entry.channel->OnDecode())
            more = true;
    return more ? CUCLnxThreadTaskImpl::shortestRest : CUCLnxThreadTaskImpl::untilWoken;
}
