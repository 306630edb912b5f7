#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

enum class UCFileType {
    Simple,   // a plain stream
    Buffered, // many small writes become few large ones, yet wait for 5 seconds at most while writing goes on
    Memory,   // reads the text that fopen gets in place of a name
};

/// A file of the classroom engine, with the operations of a standard stream. One thread at a time uses it.
class IUCFile
{
public:
    virtual ~IUCFile() = default;

    virtual int fopen(const std::string &name, const std::string &mode) = 0;
    /// Tells whether everything written has reached the file.
    virtual int fclose() = 0;
    virtual int fseek(std::int64_t offset, int origin) = 0;
    virtual int fflush() = 0;
    /// These two answer the bytes taken.
    virtual std::size_t fwrite(std::string_view bytes) = 0;
    virtual std::size_t fread(void *buffer, std::size_t length) = 0;
    virtual std::int64_t ftell() const = 0; // -1 when no file is open
    virtual bool feof() const = 0;
    /// An exclusive lock on the whole file, against other processes and other open handles alike.
    virtual int Lock(bool lock, bool wait) = 0;
    virtual const std::string &GetFileName() const = 0;
    /// From 1 to 64 KiB; to be set before the first read or write.
    virtual void SetBufferSize(int size) = 0;
};

/// Null for a type that does not exist.
[[nodiscard]] std::unique_ptr<IUCFile> CreateUCFile(UCFileType type);
