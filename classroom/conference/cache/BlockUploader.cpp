#include "classroom/conference/cache/BlockUploader.h"

#include "classroom/conference/units/CacheUnits.h"

namespace {

constexpr std::size_t pieceLength = 16384;
constexpr std::size_t longestLastPiece = 24575;
constexpr int piecesAtOnce = 3;

// In milliseconds.
constexpr std::uint32_t pauseAfterFailure = 30'000, queryAfter = 20'000, restartAfter = 300'000;

} // namespace

BlockUploader::BlockUploader(ConferenceState &conference, const BlockStore &store, UserOf userOf)
    : conference(conference), store(store), userOf(std::move(userOf))
{
}

void BlockUploader::Enqueue(BlockId id)
{
    queue.push_back(id);
    SendCache();
}

int BlockUploader::SendCache()
{
    if (current) {
        if (!m_dwLastSendCache || GetTickCount() - *m_dwLastSendCache <= restartAfter)
            return UC_ERROR_NOT_AVAILABLE;
        UC_LOG(Warn, "CCacheMgr::SendCache, too long, send the block again this=" << this);
        Requeue();
    }
    for (; !current && !queue.empty(); queue.pop_front())
        if (const CDataPackage *data = store.Get(queue.front()))
            current = {queue.front(), std::uint32_t(data->GetPackageLength()), *data};
        else
            UC_LOG(Error, "CCacheMgr::SendCache, the block has gone, filehandle=" << queue.front().file);
    if (!current)
        return UC_OK;
    UC_LOG(Info,
           "CCacheMgr::SendCache, send to server, FILEID=" << current->id.file << ", BOLOCK ID=" << current->id.block
                                                           << ", block len=" << current->length << " this=" << this);
    SendWaitData();
    return UC_OK;
}

void BlockUploader::SendWaitData()
{
    if (current && current->askedAt)
        return Query();
    if (!first && conference.lastSendFailure && GetTickCount() - *conference.lastSendFailure < pauseAfterFailure)
        return;
    for (int i = 0; i < piecesAtOnce && current && !current->askedAt; ++i)
        if (SendPiece() != UC_OK)
            return;
}

int BlockUploader::SendPiece()
{
    const auto left = std::uint32_t(current->rest.GetPackageLength());
    CDataPackage piece = current->rest;
    CDataPackage rest = piece.Disjoint(left > longestLastPiece ? pieceLength : left);
    const auto [file, block] = current->id;
    const CUcSvrSessSendCacheData unit{userOf(file), file, block, current->length - left, current->length, piece};
    if (const int result = conference.Send(unit, KIND_FILE_BLOCK))
        return result;
    m_dwLastSendCache = GetTickCount();
    current->rest = std::move(rest);
    if (current->rest.empty())
        current->askedAt = m_dwLastSendCache;
    return UC_OK;
}

void BlockUploader::Query()
{
    if (GetTickCount() - *current->askedAt <= queryAfter)
        return;
    const auto [file, block] = current->id;
    UC_LOG(Info,
           "CCacheMgr::SendWaitData, still not get confirm, send a query, filehandle=" << file << ", block=" << block);
    current->askedAt = GetTickCount();
    conference.Send(CUcSvrCacheDataQueryRqst{.source = userOf(file), .fileHandle = file, .blockId = block});
}

int BlockUploader::Confirm(BlockId id)
{
    if (current && current->id != id)
        return UC_ERROR_NOT_AVAILABLE;
    current.reset();
    if (first == id)
        first.reset();
    return SendCache();
}

bool BlockUploader::SetFirst(BlockId id)
{
    if (queue.empty() && (!current || current->id.file != id.file))
        return false;
    first = id;
    if (current && current->id == id) {
        SendWaitData();
        return true;
    }
    const auto found = std::ranges::find(queue, id);
    if (found == queue.end())
        return queue.empty();
    std::rotate(queue.begin(), found, std::next(found));
    SendCache();
    return true;
}

void BlockUploader::Cancel(std::uint32_t file)
{
    Withdraw(file);
    if (first && first->file == file)
        first.reset();
    SendCache();
}

void BlockUploader::Resume(std::uint32_t file, bool all)
{
    if (all) {
        Withdraw(file);
        std::ranges::copy(store.List(file, true), std::back_inserter(queue));
    } else if (current && current->id.file == file) {
        Requeue();
    }
    SendCache();
}

void BlockUploader::Requeue() { queue.push_front(std::exchange(current, std::nullopt)->id); }

void BlockUploader::Withdraw(std::uint32_t file)
{
    std::erase_if(queue, [&](BlockId id) { return id.file == file; });
    if (current && current->id.file == file)
        current.reset();
}
