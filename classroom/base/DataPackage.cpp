#include "classroom/base/DataPackage.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <utility>

namespace {

void copyBytes(void *destination, const char *source, std::size_t length)
{
    if (destination && length > 0)
        std::memcpy(destination, source, length);
}

int finish(std::size_t done, std::size_t asked, std::size_t *taken)
{
    if (taken)
        *taken = done;
    return done == asked ? UC_OK : UC_ERROR_INSUFFICIENT;
}

} // namespace

// The room stays with the source: two writers into one storage would overwrite each other.
CDataPackage::Block::Block(const Block &other) : storage(other.storage), read(other.read), written(other.written)
{
    if (storage || other.length() == 0)
        return;
    storage = std::make_shared_for_overwrite<char[]>(other.length());
    copyBytes(storage.get(), other.read, other.length());
    read = storage.get();
    written = read + other.length();
}

CDataPackage::CDataPackage(std::size_t room)
{
    if (room == 0)
        return;
    Block &block = blocks.emplace_back();
    block.storage = std::make_shared_for_overwrite<char[]>(room);
    block.read = block.written = block.storage.get();
    block.room = room;
}

CDataPackage::CDataPackage(std::string_view bytes) : CDataPackage(bytes.size()) { Write(bytes.data(), bytes.size()); }

CDataPackage CDataPackage::Wrap(std::string_view bytes)
{
    CDataPackage package;
    Block &block = package.blocks.emplace_back();
    block.read = bytes.data();
    block.written = bytes.data() + bytes.size();
    return package;
}

std::size_t CDataPackage::GetPackageLength() const
{
    std::size_t length = 0;
    for (const Block &block : blocks)
        length += block.length();
    return length;
}

bool CDataPackage::empty() const { return std::ranges::none_of(blocks, &Block::length); }

int CDataPackage::Peek(void *destination, std::size_t length, std::size_t offset, std::size_t *taken) const
{
    std::size_t done = 0;
    for (const Block &block : blocks) {
        const std::size_t skipped = std::min(offset, block.length());
        const std::size_t part = std::min(block.length() - skipped, length - done);
        copyBytes(destination ? static_cast<char *>(destination) + done : nullptr, block.read + skipped, part);
        offset -= skipped;
        done += part;
        if (done == length)
            break;
    }
    return finish(done, length, taken);
}

int CDataPackage::Read(void *destination, std::size_t length, std::size_t *taken)
{
    std::size_t done = 0;
    for (Block &block : blocks) {
        const std::size_t part = std::min(block.length(), length - done);
        copyBytes(destination ? static_cast<char *>(destination) + done : nullptr, block.read, part);
        block.read += part;
        done += part;
        if (done == length)
            break;
    }
    return finish(done, length, taken);
}

int CDataPackage::Write(const void *source, std::size_t length, std::size_t *taken)
{
    if (blocks.empty())
        return finish(0, length, taken);
    Block &block = blocks.front();
    const std::size_t part = std::min(block.room, length);
    if (part > 0)
        std::memcpy(block.storage.get() + (block.written - block.storage.get()), source, part);
    block.written += part;
    block.room -= part;
    return finish(part, length, taken);
}

void CDataPackage::Append(CDataPackage tail)
{
    if (blocks.empty())
        blocks = std::move(tail.blocks);
    else
        std::ranges::move(tail.blocks, std::back_inserter(blocks));
}

CDataPackage CDataPackage::Disjoint(std::size_t length)
{
    auto cut = blocks.begin();
    for (; cut != blocks.end() && cut->length() <= length; ++cut)
        length -= cut->length();
    CDataPackage rest;
    if (cut == blocks.end())
        return rest;
    if (length > 0) {
        const char *begin = std::exchange(cut->read, cut->read + length);
        rest.blocks.push_back(*cut);
        cut->written = std::exchange(cut->read, begin);
        cut->room = 0;
        ++cut;
    }
    rest.blocks.insert(rest.blocks.end(), std::move_iterator(cut), std::move_iterator(blocks.end()));
    blocks.erase(cut, blocks.end());
    return rest;
}

void CDataPackage::DropReadBlocks() { blocks.erase(blocks.begin(), std::ranges::find_if(blocks, &Block::length)); }

void CDataPackage::SavePackageReadPtr()
{
    for (Block &block : blocks)
        block.saved = block.read;
}

void CDataPackage::RewindPackage()
{
    for (Block &block : blocks)
        if (block.saved)
            block.read = block.saved;
}

std::string CDataPackage::FlattenPackage() const
{
    std::string bytes;
    bytes.reserve(GetPackageLength());
    for (const Block &block : blocks)
        bytes.append(block.read, block.length());
    return bytes;
}

std::size_t CDataPackage::Gather(std::span<iovec> list) const
{
    std::size_t used = 0;
    for (const Block &block : blocks) {
        if (used == list.size())
            break;
        if (block.length() > 0)
            list[used++] = {const_cast<char *>(block.read), block.length()};
    }
    return used;
}
