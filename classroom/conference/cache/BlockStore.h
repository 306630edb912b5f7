#pragma once

#include "classroom/base/DataPackage.h"
#include "classroom/conference/cache/BlockId.h"

#include <map>

/// One block, as far as it is here.
struct CArmCache {
    std::uint32_t length = 0;
    bool whole = false;
    bool own = false; // there may be no other copy
    CDataPackage data;
    std::size_t held = 0; // the length of the data
};

/// The blocks that have passed through this client. When it is full, those go that the server can send again.
class BlockStore
{
public:
    explicit BlockStore(std::size_t capacity) : capacity(capacity) {}

    /// Makes a place for a block that is asked for. These three answer UC_ERROR_TOO_LONG when there is no room.
    int Expect(BlockId id);
    /// A block that is whole already keeps its data.
    int Put(BlockId id, const CDataPackage &data);
    /// UC_OK when this piece completes the block; UC_ERROR_INSUFFICIENT while more is to come; UC_ERROR_NOT_FOUND when
    /// nobody expects the block; UC_ERROR_ALREADY_EXISTS when it was whole before.
    int Add(BlockId id, std::uint32_t length, std::uint32_t position, CDataPackage piece);
    void Remove(std::uint32_t file);

    /// Null unless the block is whole.
    [[nodiscard]] const CDataPackage *Get(BlockId id) const;
    [[nodiscard]] bool IsExpected(BlockId id) const { return blocks.contains(id) && !Get(id); }
    [[nodiscard]] std::vector<BlockId> List(std::uint32_t file, bool whole) const;

private:
    using Blocks = std::map<BlockId, CArmCache>;

    bool MakeRoom(std::size_t more);
    void Empty(CArmCache &cache);
    void Append(CArmCache &cache, CDataPackage bytes);
    Blocks::iterator Erase(Blocks::iterator place);

    const std::size_t capacity;
    std::size_t weight = 0;
    Blocks blocks;
};
