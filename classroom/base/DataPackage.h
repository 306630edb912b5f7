#pragma once

#include "classroom/base/Error.h"

#include <sys/uio.h>

#include <cstddef>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// The one buffer of the classroom engine: bytes that travel through the layers as a chain of blocks. A copy shares the
/// storage of its source, so packages are queued, cut and sent again without copying a byte, on other threads too.
class CDataPackage
{
public:
    CDataPackage() = default;
    /// One empty block with room for Write.
    explicit CDataPackage(std::size_t room);
    /// A copy of the bytes.
    explicit CDataPackage(std::string_view bytes);
    /// A window onto bytes of the caller, who keeps them alive. Copies of the package own a copy of the bytes.
    [[nodiscard]] static CDataPackage Wrap(std::string_view bytes);

    [[nodiscard]] std::size_t GetPackageLength() const;
    [[nodiscard]] bool empty() const;

    /// These answer UC_ERROR_INSUFFICIENT after taking what there was; `taken` tells how much that is.
    int Peek(void *destination, std::size_t length, std::size_t offset = 0, std::size_t *taken = nullptr) const;
    int Read(void *destination, std::size_t length, std::size_t *taken = nullptr);
    int AdvancePackageReadPtr(std::size_t length, std::size_t *taken = nullptr) { return Read(nullptr, length, taken); }
    /// Fills the room of the first block, never that of a later one.
    int Write(const void *source, std::size_t length, std::size_t *taken = nullptr);

    /// Links the blocks of another package behind the last one.
    void Append(CDataPackage tail);
    /// Keeps the first `length` unread bytes and returns those behind them.
    [[nodiscard]] CDataPackage Disjoint(std::size_t length);
    /// Lets go of leading blocks that are fully read.
    void DropReadBlocks();

    void SavePackageReadPtr();
    void RewindPackage();

    [[nodiscard]] std::string FlattenPackage() const;
    /// Lists the unread bytes for writev() and its kind, as far as the list reaches; returns the entries used.
    std::size_t Gather(std::span<iovec> list) const;

private:
    struct Block {
        std::shared_ptr<char[]> storage; // none: the bytes are the caller's
        const char *read = nullptr;
        const char *written = nullptr;
        std::size_t room = 0;
        const char *saved = nullptr;

        Block() = default;
        Block(const Block &other);
        Block(Block &&) = default;
        Block &operator=(const Block &other) { return *this = Block(other); }
        Block &operator=(Block &&) = default;

        std::size_t length() const { return std::size_t(written - read); }
    };

    std::vector<Block> blocks;
};
