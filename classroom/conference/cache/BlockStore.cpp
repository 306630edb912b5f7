/*
 * Holds the blocks of files and joins incoming pieces in order. Each entry counts perBlock plus
 * the bytes it holds, and `weight` is the sum, so whatever changes an entry must change `weight`
 * too. When space runs short, MakeRoom drops whole blocks that are not our own; unfinished and own
 * ones stay until Remove.
 */
#include "classroom/conference/cache/BlockStore.h"

#include "classroom/base/LogWrapper.h"

namespace {

constexpr std::size_t perBlock = 256;

} // namespace

int BlockStore::Expect(BlockId id)
{
    if (blocks.contains(id))
        return UC_OK;
    UC_CHECK(MakeRoom(perBlock), UC_ERROR_TOO_LONG);
    blocks[id];
    weight += perBlock;
    return UC_OK;
}

int BlockStore::Put(BlockId id, const CDataPackage &data)
{
    // A block that is already whole keeps its data and is only marked as own; pieces of an
    // unfinished one are discarded. With a capacity of 1000 and a weight of 600, 200 new bytes
    // need 600 + 256 + 200 = 1056, so something has to go first.
    if (!Get(id)) {
        UC_CHECK(MakeRoom(perBlock + data.GetPackageLength()) && Expect(id) == UC_OK, UC_ERROR_TOO_LONG);
        CArmCache &cache = blocks[id];
        Empty(cache);
        cache.length = std::uint32_t(data.GetPackageLength());
        Append(cache, data);
    }
    blocks[id].own = true;
    return UC_OK;
}

int BlockStore::Add(BlockId id, std::uint32_t length, std::uint32_t position, CDataPackage piece)
{
    const auto found = blocks.find(id);
    if (found == blocks.end())
        return UC_ERROR_NOT_FOUND;
    CArmCache &cache = found->second;
    if (cache.whole)
        return UC_ERROR_ALREADY_EXISTS;
    const std::size_t end = position + piece.GetPackageLength();
    UC_CHECK(end <= length, UC_ERROR_INVALID_ARGUMENT);
    if (position == 0 && length != cache.length) {
        Empty(cache);
        cache.length = length;
    }
    // Turns away a piece that leaves a gap or ends before what is held. With 1000 bytes held, 400
    // bytes at position 800 end at 1200: the first 200 are skipped and 200 appended. Equality
    // passes, which lets an empty block become whole.
    if (length != cache.length || position > cache.held || end < cache.held)
        return UC_ERROR_INSUFFICIENT;
    // A block that was asked for again begins again, and may be cut in other places.
    piece.AdvancePackageReadPtr(cache.held - position);
    // This block is not whole yet, so MakeRoom cannot drop it and `cache` stays valid.
    UC_CHECK(MakeRoom(piece.GetPackageLength()), UC_ERROR_TOO_LONG);
    Append(cache, std::move(piece));
    return cache.whole ? UC_OK : UC_ERROR_INSUFFICIENT;
}

void BlockStore::Empty(CArmCache &cache)
{
    weight -= cache.held;
    cache = {};
}

// The bytes are copied, or a few of them could keep the whole of what came off the network with them.
void BlockStore::Append(CArmCache &cache, CDataPackage bytes)
{
    const std::string copy = bytes.FlattenPackage();
    cache.data.Append(CDataPackage(copy));
    cache.held += copy.size();
    weight += copy.size();
    cache.whole = cache.held == cache.length;
}

bool BlockStore::MakeRoom(std::size_t more)
{
    // Goes by id and not by age, so the lowest file numbers lose their blocks first.
    for (auto next = blocks.begin(); next != blocks.end() && weight + more > capacity;)
        next = next->second.whole && !next->second.own ? Erase(next) : std::next(next);
    return weight + more <= capacity;
}

BlockStore::Blocks::iterator BlockStore::Erase(Blocks::iterator place)
{
    weight -= perBlock + place->second.held;
    return blocks.erase(place);
}

void BlockStore::Remove(std::uint32_t file)
{
    for (auto next = blocks.lower_bound({file, 0}); next != blocks.end() && next->first.file == file;)
        next = Erase(next);
}

// The pointer lasts until the block is dropped, by Remove or by an Expect, Put or Add that needs
// room.
const CDataPackage *BlockStore::Get(BlockId id) const
{
    const auto found = blocks.find(id);
    return found != blocks.end() && found->second.whole ? &found->second.data : nullptr;
}

std::vector<BlockId> BlockStore::List(std::uint32_t file, bool whole) const
{
    std::vector<BlockId> list;
    for (auto next = blocks.lower_bound({file, 0}); next != blocks.end() && next->first.file == file; ++next)
        if (next->second.whole == whole)
            list.push_back(next->first);
    return list;
}
