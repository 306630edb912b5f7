#include "service/classroom/BlockCache.h"

namespace service::classroom {

namespace {

constexpr std::size_t mostBytes = 512 << 20, mostOfAttendee = mostBytes / 4;
constexpr std::uint32_t pieceLength = 8 << 10;

}

bool BlockCache::claim(std::uint32_t file, const Peer &peer)
{
    std::int64_t &owner = owners.try_emplace(file, peer.userId).first->second;
    if (peer.isStaff)
        owner = peer.userId;
    return owner == peer.userId;
}

bool BlockCache::isOf(const Peer &peer, std::uint32_t file) const
{
    const auto owner = owners.find(file);
    return peer.isStaff || (owner != owners.end() && owner->second == peer.userId);
}

bool BlockCache::isAllowed(const Peer &peer, const AnyPdu &request)
{
    if (const auto *const piece = request.As<CUcSvrSessSendCacheData>()) {
        if (peer.isStaff || (sent[peer.userId] += piece->data.GetPackageLength()) <= mostOfAttendee)
            return claim(piece->fileHandle, peer);
        board.send(peer.id,
                   CUcSvrSessSendCacheDataRspn{
                       .fileHandle = piece->fileHandle, .blockId = piece->blockId, .result = UC_ERROR_INSUFFICIENT});
        return false;
    }
    const auto *const cancel = request.As<CUcSvrCancelCacheDataRqst>();
    return !cancel || isOf(peer, cancel->fileHandle);
}

bool BlockCache::handle(const Peer &peer, const AnyPdu &request)
{
    return !isAllowed(peer, request)
        || request.Dispatch<CUcSvrSessAFHandleRqst, CUcSvrSessSendCacheData, CUcSvrCacheDataQueryRqst,
                            CUcSvrCancelCacheDataRqst, CUcSvrRequestCacheDataRqst, CUcSvrRequestCacheDataRqstEx,
                            CUcSvrCancelRequestCacheDataRqst>([this](const auto &unit) { on(unit); });
}

const CDataPackage *BlockCache::find(std::uint32_t file, std::uint32_t block) const
{
    const auto found = blocks.find({file, block});
    return found != blocks.end() && found->second.isWhole ? &found->second.data : nullptr;
}

void BlockCache::on(const CUcSvrSessAFHandleRqst &request)
{
    board.send(request.source, CUcSvrSessAFHandleRspn{.firstHandle = nextHandle, .count = request.count});
    nextHandle += request.count;
}

void BlockCache::on(const CUcSvrSessSendCacheData &piece)
{
    const Key key{piece.fileHandle, piece.blockId};
    Block &block = blocks[key];
    if (piece.position == 0) {
        bytes -= std::exchange(block.data, {}).GetPackageLength();
        block.isWhole = false;
    }
    CUcSvrSessSendCacheDataRspn answer{.fileHandle = piece.fileHandle, .blockId = piece.blockId};
    const std::size_t length = piece.data.GetPackageLength();
    if (block.isWhole || piece.position != block.data.GetPackageLength() || piece.position + length > piece.blockLength
        || bytes + length > mostBytes) {
        answer.result = UC_ERROR_INSUFFICIENT;
        return board.send(piece.source, answer);
    }
    bytes += length;
    block.data.Append(CDataPackage(piece.data.FlattenPackage())); // the piece would keep the whole of its read alive
    block.isWhole = piece.position + length == piece.blockLength;
    if (block.isWhole) {
        board.send(piece.source, answer);
        serve(key, block);
    }
}

void BlockCache::on(const CUcSvrCacheDataQueryRqst &request)
{
    const std::uint32_t result = find(request.fileHandle, request.blockId) ? UC_OK : UC_ERROR_NOT_FOUND;
    board.send(
        request.source,
        CUcSvrSessSendCacheDataRspn{.fileHandle = request.fileHandle, .blockId = request.blockId, .result = result});
}

void BlockCache::on(const CUcSvrCancelCacheDataRqst &request)
{
    const auto first = blocks.lower_bound({request.fileHandle, 0}),
               end = blocks.upper_bound({request.fileHandle, noId});
    for (auto entry = first; entry != end; ++entry)
        bytes -= entry->second.data.GetPackageLength();
    blocks.erase(first, end);
}

void BlockCache::on(const CUcSvrCancelRequestCacheDataRqst &request)
{
    for (auto &[key, block] : blocks)
        if (key.first == request.fileHandle && (request.blockId == noId || request.blockId == key.second))
            block.askers.erase(request.source);
}

void BlockCache::ask(Key key, std::uint32_t user, bool takesAddress)
{
    Block &block = blocks[key];
    block.askers[user] = takesAddress;
    if (block.isWhole)
        serve(key, block);
}

void BlockCache::serve(Key key, Block &block)
{
    const auto [file, id] = key;
    for (const auto &[user, takesAddress] : std::exchange(block.askers, {}))
        if (takesAddress && !url.empty())
            board.send(user,
                       CUcSvrRequestCacheDataRspnEx{.fileHandle = file,
                                                    .blockId = id,
                                                    .url = url + "&file=" + std::to_string(file)
                                                        + "&block=" + std::to_string(id)});
        else
            sendPieces(key, user, block.data);
}

void BlockCache::sendPieces(Key key, std::uint32_t user, CDataPackage data) const
{
    CUcSvrRequestCacheDataRspn piece{
        .fileHandle = key.first, .blockId = key.second, .blockLength = std::uint32_t(data.GetPackageLength())};
    do {
        piece.data = std::move(data);
        data = piece.data.Disjoint(pieceLength);
        board.sendPiece(user, piece);
        piece.position += pieceLength;
    } while (!data.empty());
}

}
