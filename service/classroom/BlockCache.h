#pragma once

#include "classroom/conference/units/AnyPdu.h"
#include "classroom/conference/units/CacheUnits.h"
#include "classroom/conference/units/SessionUnits.h"
#include "service/classroom/Keeper.h"
#include "service/classroom/Switchboard.h"

namespace service::classroom {

/// The blocks of the files that a conference shares. Who asks for a block too early gets it when it is whole.
class BlockCache
{
public:
    /// With a `url`, clients that take an address get this one, with "&file=" and "&block=" behind it.
    BlockCache(Switchboard &board, std::string url) : board(board), url(std::move(url)) {}

    /// A request of a user who is registered in a session. False when it is not about files.
    bool handle(const Peer &peer, const AnyPdu &request);
    /// A file is his who has been given its handle, has offered it or is the first to store in it. The staff takes any.
    bool claim(std::uint32_t file, const Peer &peer);
    /// He may end it.
    bool isOf(const Peer &peer, std::uint32_t file) const;
    /// Null until it is whole.
    const CDataPackage *find(std::uint32_t file, std::uint32_t block) const;

private:
    using Key = std::pair<std::uint32_t, std::uint32_t>; // the file and the block
    struct Block {
        CDataPackage data;
        bool isWhole = false;
        std::map<std::uint32_t, bool> askers; // and whether each takes an address
    };

    void on(const CUcSvrSessAFHandleRqst &request);
    void on(const CUcSvrSessSendCacheData &piece);
    void on(const CUcSvrCacheDataQueryRqst &request);
    void on(const CUcSvrCancelCacheDataRqst &request);
    void on(const CUcSvrRequestCacheDataRqst &request)
    {
        ask({request.fileHandle, request.blockId}, request.source, false);
    }
    void on(const CUcSvrRequestCacheDataRqstEx &request)
    {
        ask({request.fileHandle, request.blockId}, request.source, true);
    }
    void on(const CUcSvrCancelRequestCacheDataRqst &request);

    bool isAllowed(const Peer &peer, const AnyPdu &request);
    void ask(Key key, std::uint32_t user, bool takesAddress);
    void serve(Key key, Block &block);
    void sendPieces(Key key, std::uint32_t user, CDataPackage data) const;

    Switchboard &board;
    const std::string url;
    std::uint32_t nextHandle = 1;
    std::size_t bytes = 0;
    std::map<Key, Block> blocks;
    std::map<std::uint32_t, std::int64_t> owners; // by file
    std::map<std::int64_t, std::size_t> sent;     // bytes, by attendee: one alone cannot fill the cache
};

}
