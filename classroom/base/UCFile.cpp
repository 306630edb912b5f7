/*
 * Implements the file interface in three ways, chosen by CreateUCFile: a plain stdio stream, the
 * same stream with a buffer of its own, and a text in memory that can only be read. The buffered
 * kind derives from the plain one and adds a flush by time and an earlier notice of the end. In
 * both, a null stream pointer means that no file is open, and it is tested before the C library is
 * called.
 */
#include "classroom/base/UCFile.h"

#include "classroom/base/EngineClock.h"
#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <vector>

namespace {

class CUCFileSimple : public IUCFile
{
public:
    int fopen(const std::string &name, const std::string &mode) override
    {
        if (stream)
            return UC_ERROR_ALREADY_INITIALIZED;
        fileName = name;
        stream.reset(std::fopen(name.c_str(), (mode + 'e').c_str())); // a child process would keep the lock
        if (stream)
            return UC_OK;
        UC_LOG(Warn, "CUCFileSimple::fopen,file=" << name << ",flag=" << mode << ",err=" << std::strerror(errno));
        return UC_ERROR_FILE_OPEN;
    }
    int fclose() override
    {
        if (!stream)
            return UC_OK;
        // The error mark goes with the stream, so it is read before closing. release() gives up
        // the pointer, or the deleter would close the same FILE again.
        const bool failed = std::ferror(stream.get());
        return std::fclose(stream.release()) == 0 && !failed ? UC_OK : UC_ERROR_FAILURE;
    }
    int fseek(std::int64_t offset, int origin) override
    {
        return result([&] { return ::fseeko(stream.get(), offset, origin); });
    }
    int fflush() override
    {
        // A write that failed earlier has thrown its bytes away, so that flushing alone would succeed.
        return result([&] { return std::fflush(stream.get()) || std::ferror(stream.get()); });
    }
    std::size_t fwrite(std::string_view bytes) override
    {
        return stream ? std::fwrite(bytes.data(), 1, bytes.size(), stream.get()) : 0;
    }
    std::size_t fread(void *buffer, std::size_t length) override
    {
        return stream ? std::fread(buffer, 1, length, stream.get()) : 0;
    }
    std::int64_t ftell() const override { return stream ? ::ftello(stream.get()) : -1; }
    bool feof() const override { return !stream || std::feof(stream.get()); }
    int Lock(bool lock, bool wait) override;
    const std::string &GetFileName() const override { return fileName; }
    void SetBufferSize(int) override {}

protected:
    struct Close {
        void operator()(FILE *file) const { std::fclose(file); }
    };
    std::unique_ptr<FILE, Close> stream;

private:
    // Turns the C convention of 0 for success into the engine's codes, for calls that need an open
    // stream.
    template <typename Call>
    int result(Call call) const
    {
        if (!stream)
            return UC_ERROR_NOT_AVAILABLE;
        return call() == 0 ? UC_OK : UC_ERROR_FAILURE;
    }

    std::string fileName;
};

// F_WRLCK needs a stream that is open for writing; on one opened with "r" the answer is
// UC_ERROR_FAILURE. Without `wait`, a lock held elsewhere gives the same code at once.
int CUCFileSimple::Lock(bool lock, bool wait)
{
    if (!stream)
        return UC_ERROR_INVALID_ARGUMENT;
    // Zeroed, l_start and l_len cover the file from its beginning to wherever its end moves, and
    // l_pid is 0, as the F_OFD commands demand.
    struct flock range = {};
    range.l_type = lock ? F_WRLCK : F_UNLCK;
    range.l_whence = SEEK_SET;
    int answer = 0;
    do {
        answer = ::fcntl(::fileno(stream.get()), wait ? F_OFD_SETLKW : F_OFD_SETLK, &range);
    } while (wait && answer != 0 && errno == EINTR);
    return answer == 0 ? UC_OK : UC_ERROR_FAILURE;
}

class CUCBufferFile : public CUCFileSimple
{
public:
    ~CUCBufferFile() override { stream.reset(); } // before the buffer that it writes out

    int fopen(const std::string &name, const std::string &mode) override
    {
        if (stream)
            return UC_ERROR_NOT_AVAILABLE;
        const int opened = CUCFileSimple::fopen(name, mode);
        // Comes right after opening, as setvbuf must precede any other operation on the stream.
        // After a failed open it does nothing.
        useBuffer();
        reads = mode.find('r') != std::string::npos;
        written = EngineClock::now();
        return opened;
    }
    int fflush() override
    {
        written = EngineClock::now();
        return CUCFileSimple::fflush();
    }
    std::size_t fwrite(std::string_view bytes) override
    {
        const std::size_t accepted = CUCFileSimple::fwrite(bytes);
        // The clock is looked at only when something is written. With the last flush at 0 s, a
        // write at 4 s leaves the buffer alone and one at 6 s flushes it; if that fails, the
        // caller gets 0.
        if (stream && EngineClock::now() - written > std::chrono::seconds(5) && fflush() != UC_OK)
            return 0;
        return accepted;
    }
    // It reads ahead, so it knows of the end before a read has failed there.
    bool feof() const override
    {
        // Peeks at one byte and puts it back. At the end getc sets the end mark and ungetc(EOF)
        // changes nothing, so the base class sees the mark. On a write-only stream getc would set
        // the error mark instead, and later flushes would report a failure.
        if (stream && reads)
            std::ungetc(std::getc(stream.get()), stream.get());
        return CUCFileSimple::feof();
    }
    void SetBufferSize(int size) override
    {
        bufferSize = std::size_t(std::clamp(size, 1024, largestBuffer));
        useBuffer();
    }

private:
    static constexpr int largestBuffer = 64 * 1024;

    void useBuffer()
    {
        if (stream)
            std::setvbuf(stream.get(), buffer.data(), _IOFBF, bufferSize);
    }

    // Allocated once at full size, so that a new bufferSize never moves memory that the stream is
    // using.
    std::vector<char> buffer = std::vector<char>(largestBuffer);
    std::size_t bufferSize = largestBuffer;
    bool reads = false;
    EngineClock::time_point written;
};

class CUCFileMemory : public IUCFile
{
public:
    int fopen(const std::string &text, const std::string &mode) override
    {
        if (mode.empty())
            return UC_ERROR_INVALID_ARGUMENT;
        if (mode[0] == 'a' || mode[0] == 'w')
            return UC_ERROR_NOT_IMPLEMENTED;
        content = text;
        position = 0;
        return UC_OK;
    }
    int fclose() override { return UC_OK; }
    int fseek(std::int64_t offset, int origin) override;
    int fflush() override { return UC_OK; }
    std::size_t fwrite(std::string_view) override { return 0; }
    std::size_t fread(void *buffer, std::size_t length) override
    {
        // Must come first: a seek may have gone past the end, and string::copy throws for a
        // position beyond the size.
        if (feof())
            return 0;
        const std::size_t count = content.copy(static_cast<char *>(buffer), length, std::size_t(position));
        position += std::int64_t(count);
        return count;
    }
    std::int64_t ftell() const override { return position; }
    bool feof() const override { return position >= std::int64_t(content.size()); }
    int Lock(bool, bool) override { return UC_OK; }
    const std::string &GetFileName() const override { return noName; }
    void SetBufferSize(int) override {}

private:
    std::string content;
    std::int64_t position = 0;
    std::string noName;
};

// A target past the end is accepted, and reads there get nothing. On overflow, a negative target
// or an unknown origin the position stays as it was. With 10 bytes, SEEK_END and an offset of 3
// lead to 7, where fseeko would need -3.
int CUCFileMemory::fseek(std::int64_t offset, int origin)
{
    const auto size = std::int64_t(content.size());
    std::int64_t target = 0;
    bool overflow = false;
    switch (origin) {
    case SEEK_SET: target = offset; break;
    case SEEK_CUR: overflow = __builtin_add_overflow(position, offset, &target); break;
    case SEEK_END: overflow = __builtin_sub_overflow(size, offset, &target); break; // counts back from the end
    default: return UC_ERROR_INVALID_ARGUMENT;
    }
    if (overflow || target < 0)
        return UC_ERROR_INVALID_ARGUMENT;
    position = target;
    return UC_OK;
}

} // namespace

std::unique_ptr<IUCFile> CreateUCFile(UCFileType type)
{
    switch (type) {
    case UCFileType::Simple: return std::make_unique<CUCFileSimple>();
    case UCFileType::Buffered: return std::make_unique<CUCBufferFile>();
    case UCFileType::Memory: return std::make_unique<CUCFileMemory>();
    }
    return nullptr;
}
