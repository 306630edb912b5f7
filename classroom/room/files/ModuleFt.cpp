/*
 * Passes files between members as numbered cache blocks of 64 KiB. SendFile only announces a file;
 * when the offer comes back to its sender, OnOffer uploads the blocks. A receiver starts with
 * ReceiveFile, after which RequestMore and OnRequestCacheData drive each other until the last
 * block is written. Both directions share the entries in files, and since calls to the sinks or
 * the cache may remove one, handles are looked up anew.
 */
#include "classroom/room/files/ModuleFt.h"

#include <filesystem>
#include <random>

namespace {

constexpr std::uint64_t blockLength = 64 << 10;
constexpr std::size_t mostAwaited = 4; // whatever else is said in the lesson may have to wait behind them
constexpr std::uint32_t priority = 1;
constexpr std::chrono::seconds patience{30};

} // namespace

// Rounds up: 65537 bytes make 2 blocks, and an empty file has none.
std::uint32_t ModuleFt::File::BlockCount() const { return std::uint32_t((offer.size + blockLength - 1) / blockLength); }

// All blocks are full except perhaps the last: of 65537 bytes, block 1 has 1. The block has to be
// below BlockCount, or the subtraction wraps around.
std::size_t ModuleFt::File::LengthOf(std::uint32_t block) const
{
    return std::min(blockLength, offer.size - block * blockLength);
}

ModuleFt::File *ModuleFt::Find(std::uint32_t handle)
{
    const auto found = files.find(handle);
    return found != files.end() ? &found->second : nullptr;
}

// A copy, so that the callers can end files while they go through it.
std::vector<std::uint32_t> ModuleFt::Handles() const
{
    std::vector<std::uint32_t> handles;
    for (const auto &[handle, file] : files)
        handles.push_back(handle);
    return handles;
}

// The session

void ModuleFt::SetFeature()
{
    room.sinks.Tell(&IFtEvent::OnFtParam, std::uint16_t(room.config.m_nFtMaxCount),
                    std::uint32_t(room.config.m_nFtMaxSize));
}

void ModuleFt::OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given)
{
    ModuleBase::OnRegisterConfirm(result, records, given);
    UC_LOG(Info, "ModuleFT::OnRegisterConfirm, isReady = " << ready << ", server failover = " << failover);
    if (IsReady()) {
        if (!isBack)
            files.clear();
        watch.Schedule(patience, 0, [this] { EndStuckDownloads(); });
        std::ranges::for_each(Handles(), [this](std::uint32_t handle) { Resume(handle); });
        // After Resume, which marks the files that the server has lost.
        EndOrphans();
    }
    room.sinks.Tell(&IFtEvent::OnFtJoinConfirm, IsReady());
}

// The cache sends the own blocks again by itself.
void ModuleFt::Resume(std::uint32_t handle)
{
    File *const file = Find(handle);
    if (!file)
        return;
    // Stays set until the offer arrives again in OnOffer.
    file->isLost |= failover && !file->isOwn;
    // A source that is still open means that the offer has not come back yet, so it may never have
    // arrived.
    if (file->isOwn && (failover || file->source.is_open()))
        SendToAll(file->offer, true);
    // Walks a copy of the set, as an answer takes its block out of awaited.
    for (const std::uint32_t block : file->download ? file->download->awaited : std::set<std::uint32_t>())
        RequestCacheData(handle, block, priority);
    RequestMore(handle);
}

// What the server has lost, only its sender can bring back.
void ModuleFt::EndOrphans()
{
    for (const std::uint32_t handle : Handles())
        if (const File *const file = Find(handle); file && file->isLost && !room.users.Find(file->offer.sender))
            End(handle);
}

// Nobody tells that a block will never come: its sender has gone before he had stored it, or is back without the file.
void ModuleFt::EndStuckDownloads()
{
    for (const std::uint32_t handle : Handles()) {
        File *const file = Find(handle);
        if (!file || !file->download)
            continue;
        const bool isAbandoned = IsReady() && (file->isLost || !room.users.Find(file->offer.sender));
        // Fails a download only at the second check in a row that finds it abandoned. A block
        // written in between clears the mark.
        if (std::exchange(file->download->isStuck, isAbandoned) && isAbandoned)
            FailDownload(handle);
    }
}

void ModuleFt::FailDownload(std::uint32_t handle)
{
    // Only the download ends. The file stays listed and can be received again.
    CancelFile(handle);
    room.sinks.Tell(&IFtEvent::OnFtFileEnd, handle);
}

void ModuleFt::OnData(std::uint32_t, UserId sender, std::string_view data)
{
    if (const auto offer = ModulePdu::Decode<FtFilePdu>(data)) {
        if (offer->HasPlainName() && (offer->sender == sender || room.MayOrder(sender)))
            OnOffer(*offer);
    } else if (const auto command = ModulePdu::Decode<FtCommandPdu>(data);
               command && command->command == command->ends) {
        // The staff may end a handle that is not listed here, others only their own file.
        if (const File *const file = Find(command->handle);
            room.MayOrder(sender) || (file && file->offer.sender == sender))
            End(command->handle);
    }
}

void ModuleFt::OnOffer(const FtFilePdu &offer)
{
    const auto [place, isNew] = files.try_emplace(offer.handle, File{offer});
    File &file = place->second;
    // A handle belongs to the sender who used it first, and an offer naming another one changes
    // nothing.
    if (file.offer.sender != offer.sender)
        return;
    file.isLost = false;
    // A known offer matters only to a sender who has not uploaded yet. Upload takes the source
    // away, so a further repetition stops here.
    if (!isNew && !file.source.is_open())
        return;
    if (!isNew && !Upload(file)) {
        UC_LOG(Warn, "ModuleFt::OnFtReceiveData: the upload has failed, dwFileHandle=" << offer.handle);
        NotifyFileEnd(offer.handle);
    }
    room.sinks.Tell(&IFtEvent::OnFtFileNotify, offer.handle, offer.name, offer.size, offer.sender);
}

// Of somebody else's handle only the own requests are cancelled: he may have named that of a document.
void ModuleFt::End(std::uint32_t handle)
{
    if (const File *const file = Find(handle); file && file->isOwn)
        CancelCacheData(handle);
    else
        CancelFile(handle);
    // Removed before the sinks are told, so they find the handle gone.
    files.erase(handle);
    room.sinks.Tell(&IFtEvent::OnFtFileEnd, handle);
}

// Sending

bool ModuleFt::SendFile(const std::string &path)
{
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(path, error);
    // The offer carries the size in 32 bits, so a file of 4 GiB or more is refused.
    if (!IsReady() || error || !std::in_range<std::uint32_t>(size))
        return false;
    const std::string name = BaseName(path);
    // What follows the last dot: "a.tar.gz" gives "gz", and a name without a dot gives nothing.
    const std::string extension = name.find('.') != name.npos ? name.substr(name.rfind('.') + 1) : "";
    const FtFilePdu offer{std::random_device()(), name, extension, room.users.own.userId, std::uint32_t(size)};
    std::ifstream source(path, std::ios::binary);
    if (!source || !offer.HasPlainName() || !SendToAll(offer, true))
        return false;
    files[offer.handle] = {.offer = offer, .isOwn = true, .source = std::move(source)};
    return true;
}

bool ModuleFt::Upload(File &file)
{
    std::ifstream source = std::move(file.source);
    for (std::uint32_t block = 0; block < file.BlockCount(); ++block) {
        std::string bytes(file.LengthOf(block), '\0');
        // A file that has become shorter since it was offered fails here and ends the upload.
        if (!source.read(bytes.data(), std::streamsize(bytes.size()))
            || !SendCacheData(file.offer.handle, block, bytes))
            return false;
    }
    return true;
}

void ModuleFt::OnSendCacheData(std::uint32_t handle, std::uint32_t block, std::uint32_t reason)
{
    File *const file = Find(handle);
    // The set counts a block once even if it is reported again. With 1 of 4 stored the progress is
    // 0.25, and without blocks the division is not reached.
    if (reason == 0 && file && block < file->BlockCount() && file->stored.insert(block).second)
        room.sinks.Tell(&IFtEvent::OnFtSendData, handle, float(file->stored.size()) / float(file->BlockCount()));
}

// Receiving

bool ModuleFt::ReceiveFile(std::uint32_t handle, const std::string &path)
{
    File *const file = Find(handle);
    // An empty file has no block whose arrival could complete it. It is refused before the target
    // is opened, which would truncate it.
    if (!file || file->BlockCount() == 0)
        return false;
    std::ofstream target(path, std::ios::binary);
    if (!target)
        return false;
    file->download = Download{std::move(target)};
    RequestMore(handle);
    return true;
}

bool ModuleFt::CancelFile(std::uint32_t handle)
{
    File *const file = Find(handle);
    // With nothing to cancel the call still succeeds.
    if (!file || !file->download)
        return true;
    file->download.reset();
    if (!file->isOwn) // it would take the blocks that wait for their upload too
        CancelRequestCacheData(handle);
    return true;
}

// Keeps up to four blocks on their way: of ten, 0 to 3 are requested, and block 4 follows when one
// has come. If the cache answers within the request, the inner call returns at once and this loop
// goes on.
void ModuleFt::RequestMore(std::uint32_t handle)
{
    if (!requesting.insert(handle).second)
        return;
    for (File *file; IsReady() && (file = Find(handle)) && file->download;) {
        Download &download = *file->download;
        if (download.next == file->BlockCount() || download.awaited.size() == mostAwaited)
            break;
        // Noted before the request, because an answer for a block that is not awaited is ignored.
        download.awaited.insert(download.next);
        RequestCacheData(handle, download.next++, priority);
    }
    requesting.erase(handle);
}

void ModuleFt::OnRequestCacheData(std::uint32_t handle, std::uint32_t block, std::string_view data)
{
    File *const file = Find(handle);
    if (!file || !file->download || file->download->awaited.erase(block) == 0)
        return;
    Download &download = *file->download;
    // Blocks may arrive in any order, so each is written at its own offset, block 2 at 131072. The
    // flush brings out a write error now, while the download can still be failed.
    if (data.size() != file->LengthOf(block)
        || !download.file.seekp(std::streamoff(block * blockLength)).write(data.data(), std::ssize(data)).flush()) {
        UC_LOG(Warn, "ModuleFt::OnRequestCacheData: not written, dwFileHandle=" << handle << ",dwBlockID=" << block);
        return FailDownload(handle);
    }
    download.isStuck = false;
    // With next at 6 and 4 awaited, 2 have been received. Worked out here because CancelFile
    // destroys the download.
    const auto received = float(download.next - download.awaited.size()), count = float(file->BlockCount());
    // Closes the target before the sinks hear that the progress is 1.
    if (received == count)
        CancelFile(handle);
    room.sinks.Tell(&IFtEvent::OnFtRecvData, handle, received / count, received);
    RequestMore(handle);
}
