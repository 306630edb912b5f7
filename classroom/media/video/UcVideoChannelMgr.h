#pragma once

#include "classroom/media/common/UCLnxThreadTaskImpl.h"
#include "classroom/media/video/UcVideoChannel.h"

#include <map>

/// The videos of other users, spread over three decoding threads. A channel keeps its thread. For the engine's main
/// thread.
class CUcVideoChannelMgr
{
public:
    CUcVideoChannelMgr();

    /// A user who has a channel keeps it, and its renderer.
    void BindRender(std::int64_t userId, IRenderer &renderer);
    /// Waits for a picture that is being rendered.
    void UnbindRender(std::int64_t userId);
    void VideoData(VideoDataType type, std::int64_t userId, const CDataPackage &packet);
    std::optional<CUcVideoChannel::Info> GetVideoInfo(std::int64_t userId) const;
    void SetHardDecoder(bool on);

private:
    static constexpr std::size_t threadCount = 3;

    struct Entry {
        std::shared_ptr<CUcVideoChannel> channel;
        std::size_t thread = 0;
    };

    Entry Find(std::int64_t userId) const;
    std::chrono::milliseconds OnThreadTick(std::size_t thread);

    mutable std::mutex mutex;
    std::map<std::int64_t, Entry> channels;
    bool hardDecoder = false;
    std::array<std::optional<CUCLnxThreadTaskImpl>, threadCount> threads;
};
