#pragma once

#include "classroom/conference/cache/BlockUploader.h"
#include "classroom/conference/cache/HttpDownload.h"
#include "classroom/conference/cache/RequestScheduler.h"
#include "classroom/conference/units/CacheUnits.h"

/// The session through which a file travels.
struct CacheUser {
    std::uint32_t userId = 0;
    std::uint16_t sessionType = 0;
};

/// The shared files of one conference, as blocks: it uploads ours, asks for those of others, and keeps them all, also
/// across a change of server.
class CArmCacheMgr final : public CReferenceControlTimerDeleteT<>
{
public:
    explicit CArmCacheMgr(std::shared_ptr<ConferenceState> conference, std::size_t capacity = 1 << 30);
    void Shutdown();

    int SendCacheData(CacheUser user, BlockId id, const CDataPackage &data);
    int SetFirstCacheData(BlockId id);
    int CancelCacheData(std::uint32_t file);

    /// UC_OK when the block is here; UC_ERROR_INSUFFICIENT when it is on its way. Priorities 0 and 1 are urgent.
    /// Without `directData` the server may answer with a web address.
    int RequestCacheData(CacheUser user, BlockId id, std::uint32_t priority, bool directData);
    int CancelRequestCacheData(std::uint32_t file) { return CancelAllCacheData(file, true); }
    /// Null unless the block is whole.
    [[nodiscard]] const CDataPackage *GetCache(BlockId id) const { return store.Get(id); }

    void ResetFileHandleOwner(std::uint32_t file, std::uint32_t userId, bool owner, bool forceToServer);
    void OnSessionRegistered(CacheUser user, bool failover);

    int HandleCacheDataSendConfirm(BlockId id);
    /// UC_OK when the block has just become whole.
    int HandleCacheDataReveive(const CUcSvrRequestCacheDataRspn &piece);
    void HandleCacheURL(BlockId id, const std::string &url, std::uint32_t destination);

private:
    struct File {
        CacheUser user;
        bool owner = false;
    };

    void OnReleased() override { Shutdown(); }
    void OnTimer();
    [[nodiscard]] std::uint32_t UserOf(std::uint32_t file) const;
    int SendRequest(BlockId id, std::uint32_t priority);
    int CancelAllCacheData(std::uint32_t file, bool retrieve);
    void OnGetData(BlockId id, std::uint32_t destination, const CDataPackage &data);

    const std::shared_ptr<ConferenceState> conference;
    std::map<std::uint32_t, File> files;
    BlockStore store;
    BlockUploader uploader;
    RequestScheduler scheduler;
    bool directData = false;
    std::map<BlockId, CHttpDownload> downloads;
    CTimerWrapper timer;
};
