/*
 * Moves the blocks of shared files between the conference server and the local store. Our own
 * blocks go into the store and then to the uploader. Wanted blocks are first announced to the
 * store, then requested at once or by the timer, and come back as pieces or as a web address to
 * download. The map of files records the user of each file and whether we own it, which decides
 * what follows a new registration: uploading resumes, or unfinished blocks are requested again.
 */
#include "classroom/conference/cache/ArmCacheMgr.h"

#include "classroom/net/http/HttpUrl.h"

using namespace std::chrono_literals;

CArmCacheMgr::CArmCacheMgr(std::shared_ptr<ConferenceState> shared, std::size_t capacity)
    : conference(std::move(shared)), store(capacity),
      uploader(*conference, store, [this](std::uint32_t file) { return UserOf(file); })
{
    UC_LOG(Info, "CArmCacheMgr::CArmCacheMgr this=" << this);
    // A count of 0 repeats until Shutdown. The constructor has to run on an engine thread, as
    // Schedule refuses others and waiting data would then not be sent.
    timer.Schedule(200ms, 0, [this] { OnTimer(); });
}

// The timer stops first, so that no tick meets half-emptied maps. A second call, as on release,
// finds nothing left to do.
void CArmCacheMgr::Shutdown()
{
    timer.Cancel();
    downloads.clear();
    for (const auto &[file, entry] : std::exchange(files, {}))
        store.Remove(file);
}

// At most one waiting request goes out per tick, so five a second. Urgent ones are sent by
// RequestCacheData without waiting for a tick.
void CArmCacheMgr::OnTimer()
{
    uploader.SendWaitData();
    if (const auto picked = scheduler.Pick())
        SendRequest(picked->id, picked->priority);
}

std::uint32_t CArmCacheMgr::UserOf(std::uint32_t file) const
{
    const auto found = files.find(file);
    return found != files.end() ? found->second.user.userId : 0;
}

int CArmCacheMgr::SendCacheData(CacheUser user, BlockId id, const CDataPackage &data)
{
    UC_LOG(Info,
           "CCacheMgr::SendCacheData, dwUserID=" << user.userId << ",dwFileHandle=" << id.file
                                                 << ", dwblockHandle=" << id.block << " this=" << this);
    // The store comes first: a block that it refuses leaves neither a file entry nor anything to
    // upload.
    if (const int result = store.Put(id, data))
        return result;
    // A known file keeps the user it has; only its owner flag is set.
    files.try_emplace(id.file, File{user}).first->second.owner = true;
    uploader.Enqueue(id);
    return UC_OK;
}

int CArmCacheMgr::SetFirstCacheData(BlockId id)
{
    UC_LOG(Info, "CCacheMgr::SetFirstCacheData, dwFileHandle=" << id.file << ", dwBlockHandle=" << id.block);
    // Read before SetFirst can touch the queue. If there was one, the answer is UC_OK even when
    // the request fails.
    const bool uploading = uploader.HasQueue();
    const int result = uploader.SetFirst(id) ? UC_OK : RequestCacheData({}, id, 0, directData);
    return uploading ? UC_OK : result;
}

int CArmCacheMgr::RequestCacheData(CacheUser user, BlockId id, std::uint32_t priority, bool direct)
{
    UC_LOG(Info,
           "CCacheMgr::RequestCacheData, dwUserID=" << user.userId << ", dwFileHandle=" << id.file << ", dwBlockHandle="
                                                    << id.block << ", nPriority=" << priority << " this=" << this);
    // Kept for later: requests sent by the timer follow the choice of the latest call, whichever
    // file that was for.
    directData = direct;
    // User 0 means whoever is already recorded for the file, as SetFirstCacheData uses it; without
    // a record there is no user to ask for.
    if (user.userId == 0 && !files.contains(id.file))
        return UC_ERROR_NOT_FOUND;
    files.try_emplace(id.file, File{user});
    if (store.Get(id))
        return UC_OK;
    // Without this entry the store would turn the arriving pieces away with UC_ERROR_NOT_FOUND.
    if (const int result = store.Expect(id))
        return result;
    if (priority < 2) {
        scheduler.Focus(id, direct);
        SendRequest(id, priority);
    } else {
        scheduler.Add({id, priority});
    }
    return UC_ERROR_INSUFFICIENT;
}

int CArmCacheMgr::SendRequest(BlockId id, std::uint32_t priority)
{
    const std::uint32_t user = UserOf(id.file);
    const auto byte = std::uint8_t(priority);
    const int result = directData ? conference->Send(CUcSvrRequestCacheDataRqst{user, id.file, id.block, 0, 0, byte})
                                  : conference->Send(CUcSvrRequestCacheDataRqstEx{user, id.file, id.block, 0, 0, byte});
    UC_LOG(Info,
           "CCacheMgr::SendRequest, send to server, dwUserID="
               << user << ", dwFileHandle=" << id.file << ", dwBlockHandle=" << id.block << ", nPriority=" << priority
               << ", rv=" << result << " this=" << this);
    return result;
}

int CArmCacheMgr::CancelCacheData(std::uint32_t file)
{
    CancelAllCacheData(file, false);
    uploader.Cancel(file);
    return UC_OK;
}

int CArmCacheMgr::CancelAllCacheData(std::uint32_t file, bool retrieve)
{
    UC_LOG(Info,
           "CCacheMgr::CancelAllCacheData, dwFileHandle=" << file << ", bRetrieve=" << retrieve << " this=" << this);
    store.Remove(file);
    scheduler.Remove(file);
    std::erase_if(downloads, [&](const auto &download) { return download.first.file == file; });
    // Read before the entry is erased, after which UserOf would answer 0. For an unknown file the
    // server is told nothing.
    const std::uint32_t user = UserOf(file);
    if (files.erase(file) == 0)
        return UC_OK;
    return retrieve ? conference->Send(CUcSvrCancelRequestCacheDataRqst{user, file})
                    : conference->Send(CUcSvrCancelCacheDataRqst{user, file});
}

void CArmCacheMgr::ResetFileHandleOwner(std::uint32_t file, std::uint32_t userId, bool owner, bool forceToServer)
{
    UC_LOG(Info,
           "CCacheMgr::ResetFileHandleOwner, dwFileHandle=" << file << ", dwUserID=" << userId << ", bOwner=" << owner
                                                            << ", bForce2Svr=" << forceToServer << " this=" << this);
    const auto found = files.find(file);
    if (found == files.end())
        return;
    found->second.user.userId = userId;
    if (owner)
        return uploader.Resume(file, forceToServer);
    // The file is someone else's: its unfinished blocks are queued with 2, the first priority that
    // is not urgent, so they are left to the timer.
    for (const BlockId id : store.List(file, false))
        scheduler.Add({id, 2});
}

void CArmCacheMgr::OnSessionRegistered(CacheUser user, bool failover)
{
    // All have their new user before the first piece goes: it may be of any of them.
    for (auto &[file, entry] : files)
        if (entry.user.sessionType == user.sessionType)
            entry.user = user;
    // Walks a copy, so that the loop survives a change to the map; ResetFileHandleOwner looks each
    // file up again and skips one that is gone.
    for (const auto &[file, entry] : std::map(files))
        if (entry.user.sessionType == user.sessionType)
            ResetFileHandleOwner(file, user.userId, entry.owner, failover);
}

int CArmCacheMgr::HandleCacheDataSendConfirm(BlockId id)
{
    UC_LOG(Info, "CCacheMgr::HandleCacheDataSendConfirm, dwFileHandle=" << id.file << ", dwBlockID=" << id.block);
    return uploader.Confirm(id);
}

int CArmCacheMgr::HandleCacheDataReveive(const CUcSvrRequestCacheDataRspn &piece)
{
    // A refusal has no data and no length, and is not an empty block.
    const int result = piece.result != UC_OK
        ? UC_ERROR_FAILURE
        : store.Add({piece.fileHandle, piece.blockId}, piece.blockLength, piece.position, piece.data);
    // Only UC_ERROR_INSUFFICIENT means that more is to come. For a block in three pieces that
    // arrive in order, the first two pass false and the last true; a refusal passes true as well.
    scheduler.OnPiece({piece.fileHandle, piece.blockId}, result != UC_ERROR_INSUFFICIENT);
    UC_LOG(Info,
           "CCacheMgr::HandleCacheDataReveive, dwFileHandle="
               << piece.fileHandle << ", dwBlockID=" << piece.blockId << ", dwBlockLen=" << piece.blockLength
               << ", dwPos=" << piece.position << ", datalen=" << piece.data.GetPackageLength() << ", rv=" << result);
    return result;
}

void CArmCacheMgr::HandleCacheURL(BlockId id, const std::string &url, std::uint32_t destination)
{
    UC_LOG(Info,
           "CArmCacheMgr::HandleCacheURL,dwFileHandle=" << id.file << ", dwBlockID=" << id.block
                                                        << ", strURL=" << MaskUrl(url) << " this=" << this);
    if (url.empty() || !store.IsExpected(id))
        return;
    const auto done = [=, this](const CDataPackage &data) { OnGetData(id, destination, data); };
    // One that is under way may date from before a rejoin, when the session had another channel.
    CHttpDownload &download = downloads.try_emplace(id, url, done).first->second;
    // try_emplace leaves an existing download as it was, so the new address and channel are put in
    // here.
    download.url = url;
    download.done = done;
}

// The block takes the road of a server's answer, so that the session that asked for it hears of it.
void CArmCacheMgr::OnGetData(BlockId id, std::uint32_t destination, const CDataPackage &data)
{
    UC_LOG(Info,
           "CArmCacheMgr::OnGetData,dwFileHandle=" << id.file << ", dwBlockID=" << id.block
                                                   << ", dwDestID=" << destination << " this=" << this);
    downloads.erase(id);
    // The block travels as a single piece, so its full length is that of the data.
    const auto length = std::uint32_t(data.GetPackageLength());
    const CUcSvrRequestCacheDataRspn answer{
        .channelId = destination, .fileHandle = id.file, .blockId = id.block, .blockLength = length, .data = data};
    conference->channels.HandleRoomData(CUcPduBase(answer));
}
