#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/room/base/ModuleBase.h"
#include "classroom/room/files/FtEvent.h"
#include "classroom/room/files/ftPayloads.h"

#include <fstream>
#include <set>

/// Files that anybody offers to the room. Their bytes lie on the server in blocks, and who wants one fetches them.
class ModuleFt final : public ModuleBase, public IFileBlockSink
{
public:
    static constexpr SessionType sessionType = SESSION_FT;
    using ModuleBase::ModuleBase;

    bool SendFile(const std::string &path);
    bool ReceiveFile(std::uint32_t handle, const std::string &path);
    bool CancelFile(std::uint32_t handle);
    bool NotifyFileEnd(std::uint32_t handle) { return SendToAll(FtCommandPdu{handle}, true); }

private:
    struct Download {
        std::ofstream file{};
        std::uint32_t next = 0;
        std::set<std::uint32_t> awaited{};
        bool isStuck = false; // since the last look
    };
    struct File {
        FtFilePdu offer{};
        bool isOwn = false;
        bool isLost = false;    // by the server, and not yet offered again
        std::ifstream source{}; // until the own offer has come back
        std::set<std::uint32_t> stored{};
        std::optional<Download> download{};

        [[nodiscard]] std::uint32_t BlockCount() const;
        [[nodiscard]] std::size_t LengthOf(std::uint32_t block) const;
    };

    void SetFeature() override;
    void OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given) override;
    void OnUserLeave(UserId) override { EndOrphans(); }
    void OnData(std::uint32_t flags, UserId sender, std::string_view data) override;
    void OnSendCacheData(std::uint32_t handle, std::uint32_t block, std::uint32_t reason) override;
    void OnRequestCacheData(std::uint32_t handle, std::uint32_t block, std::string_view data) override;

    void OnOffer(const FtFilePdu &offer);
    void Resume(std::uint32_t handle);
    bool Upload(File &file);
    void RequestMore(std::uint32_t handle);
    void EndOrphans();
    void EndStuckDownloads();
    void FailDownload(std::uint32_t handle);
    void End(std::uint32_t handle);
    File *Find(std::uint32_t handle);
    [[nodiscard]] std::vector<std::uint32_t> Handles() const;

    std::map<std::uint32_t, File> files;
    CTimerWrapper watch;
    std::set<std::uint32_t> requesting; // a block that is here already comes inside the request
};
