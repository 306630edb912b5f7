/*
 * Sends one file to an upload node over a TCP transport, driven by callbacks and one timer.
 * UploadFile opens the file and connects; the announcement follows, and the node's response starts
 * the stream of blocks, after which an end request waits for the final response. Units pass
 * through the pending queue, which keeps their order when the transport is full. The state tells
 * each step whether the upload still stands, because sending or reporting may stop it midway.
 */
#include "classroom/conference/services/UploadFile.h"

#include "classroom/base/TextUtils.h"
#include "classroom/net/tp/TPMgr.h"

#include <cstdio>

using namespace std::chrono_literals;

namespace {

constexpr std::uint32_t blockSize = 65536;
constexpr int blocksAtOnce = 5;

} // namespace

CUploadFile::CUploadFile(const std::string &server, Report report)
    : address(GetNodeAddress(server)), report(std::move(report))
{
}

std::string CUploadFile::GetNodeAddress(const std::string &server)
{
    constexpr std::string_view scheme = "http://";
    const std::size_t found = server.find(scheme);
    if (found == server.npos)
        return server;
    const std::string rest = server.substr(found + scheme.size());
    return "tcp://" + rest.substr(0, rest.find_first_of(":/")) + ":443";
}

int CUploadFile::UploadFile(const std::string &path, CUpLoadRequestExPdu wanted)
{
    UC_LOG(Info, "CUploadFile::UploadFile,svr=" << address << ",file=" << path << " this=" << this);
    // An object serves for one file only: file stays set even when opening it fails.
    UC_CHECK(!file, UC_ERROR_NOT_AVAILABLE);
    UC_CHECK(node.Set(address) == UC_OK && node.GetPort() != 0, UC_ERROR_INVALID_ARGUMENT);
    announcement = std::move(wanted);
    const int result = Open(path);
    if (result == UC_OK)
        Connect();
    else
        UC_LOG(Info, "CUploadFile::UploadFile,can't open the file=" << path << " this=" << this);
    return result;
}

int CUploadFile::Open(const std::string &path)
{
    file = CreateUCFile(UCFileType::Buffered);
    if (const int result = file->fopen(path, "rb"); result != UC_OK)
        return result;
    // A failed seek gives -1, which is refused just like a size above 4294967295, as the
    // announcement holds 32 bits.
    const std::int64_t size = file->fseek(0, SEEK_END) == UC_OK ? file->ftell() : -1;
    if (!std::in_range<std::uint32_t>(size))
        return UC_ERROR_TOO_LONG;
    announcement.fileName = BaseName(path);
    announcement.fileSize = std::uint32_t(size);
    return UC_OK;
}

void CUploadFile::Connect()
{
    state = State::Connecting;
    connector = CTPMgr::CreateConnector(CONNECTION_TP_TCP | CONNECTION_PROXY);
    connector->AsyncConnect(*this, node, {});
}

void CUploadFile::OnConnectIndication(int result, CSmartPointer<ITransport> connected, IConnector &)
{
    UC_LOG(Info, "CUploadFile::OnConnectIndication,nResult=" << result << " this=" << this);
    connector = nullptr;
    if (result != UC_OK)
        return ReconnectLater();
    transport = std::move(connected);
    transport->Open(*this);
    Announce();
}

void CUploadFile::Announce()
{
    // The block timer may still run if the node refuses a reload in the middle of the stream.
    timer.Cancel();
    state = State::Announced;
    Send(announcement);
}

void CUploadFile::OnReceive(CDataPackage &package, ITransport &)
{
    CUpLoadPduBase::Decode(package).Dispatch<CUpLoadResponsePdu, CUploadReloadResponse, CUploadEndResponse>(
        [this](const auto &unit) { Handle(unit); });
}

void CUploadFile::Handle(const CUpLoadResponsePdu &response)
{
    if (response.result != UC_OK)
        return Finish(false);
    saveName = response.saveName;
    UC_LOG(Info, "CUploadFile::HandleUpLoadResponse,m_strSaveFileName=" << saveName << " this=" << this);
    report(UPLOAD_RUNNING, 0);
    // The owner may have let go of this in the report, and then Stop has closed the transport.
    if (state != State::Over)
        StartStreaming(0);
}

void CUploadFile::Handle(const CUploadReloadResponse &response)
{
    UC_LOG(Info,
           "CUploadCli::HandleReloadResponse, rv =" << response.result << ", size=" << response.size
                                                    << " this=" << this);
    // Goes on from the byte that the node names; if it refuses, the file is announced again and
    // starts from 0.
    if (response.result == UC_OK)
        StartStreaming(response.size);
    else
        Announce();
}

void CUploadFile::Handle(const CUploadEndResponse &response)
{
    UC_LOG(Info,
           "CUploadFile::HandleEndResponse, m_bReadFinished=" << (state == State::Closing) << ", playfile="
                                                              << response.playFile << " this=" << this);
    if (state != State::Closing)
        return;
    if (response.result != UC_OK)
        UC_LOG(Warn, "CUploadCli::HandleEndResponse, rv = " << response.result << " this=" << this);
    Finish(response.result == UC_OK);
}

void CUploadFile::StartStreaming(std::uint32_t offset)
{
    // An offset equal to the size is allowed: no block is sent and the end request follows at
    // once.
    if (offset > announcement.fileSize || file->fseek(offset, SEEK_SET) != UC_OK)
        return Finish(false);
    state = State::Streaming;
    sent = offset;
    lastPercentage = GetPercentage();
    timer.Schedule(500ms, 0, [this] {
        // While packages wait, OnSend carries on instead of the timer.
        if (pending.empty())
            SendFileData();
    });
    SendFileData();
}

void CUploadFile::SendFileData()
{
    // What waits goes first. In other states than Streaming this is all that happens, so OnSend
    // may call at any time.
    Flush();
    bool more = true;
    // One call sends at most 5 * 65536 = 327680 bytes. The state is tested each time because a
    // failed send inside SendBlock ends or restarts the upload.
    for (int blocks = 0; blocks < blocksAtOnce && more && state == State::Streaming && pending.empty(); ++blocks)
        more = SendBlock();
    if (state == State::Streaming && GetPercentage() > lastPercentage) {
        lastPercentage = GetPercentage();
        report(UPLOAD_RUNNING, lastPercentage);
    }
    // Tested again, as the report above may have ended the upload. If the loop stopped for a full
    // transport, more is still true and the end request has to wait.
    if (more || state != State::Streaming)
        return;
    // The file has shrunk, or cannot be read.
    if (sent != announcement.fileSize)
        return Finish(false);
    timer.Cancel();
    state = State::Closing;
    Send(CUploadEndRequest{saveName, announcement.fileSize});
}

// Whether more may follow.
bool CUploadFile::SendBlock()
{
    std::string block(std::min(blockSize, announcement.fileSize - sent), 0);
    block.resize(block.empty() ? 0 : file->fread(block.data(), block.size()));
    sent += std::uint32_t(block.size());
    if (!block.empty())
        Send(CUploadSendData{CDataPackage::Wrap(block)});
    // A short block is the last: 150000 bytes go as 65536, 65536 and 18928. With 131072 bytes both
    // blocks are full, and a third, empty read ends the stream.
    return block.size() == blockSize;
}

int CUploadFile::GetPercentage() const
{
    // The test for 0 also keeps an empty file from dividing by zero. The product needs 64 bits;
    // 65536 of 150000 bytes give 43. 100 is left to UPLOAD_DONE.
    return sent == 0 ? 0 : std::min(int(100 * std::uint64_t(sent) / announcement.fileSize), 99);
}

void CUploadFile::Send(UnitView unit)
{
    if (Encode(unit, pending.emplace_back()) != UC_OK)
        return Finish(false);
    Flush();
}

void CUploadFile::Flush()
{
    while (!pending.empty()) {
        const int result = transport->SendData(pending.front());
        // The package stays at the front until OnSend.
        if (result == UC_ERROR_INSUFFICIENT)
            return;
        if (result != UC_OK)
            return ReconnectLater();
        pending.pop_front();
    }
}

void CUploadFile::OnDisconnect(int reason, ITransport &)
{
    UC_LOG(Info, "CUploadFile::OnDisconnect,inReason=" << reason << " this=" << this);
    ReconnectLater();
}

void CUploadFile::ReconnectLater()
{
    // Has to come first, since Stop cancels the timer and sets the state to Over.
    Stop();
    state = State::Connecting;
    timer.Schedule(5s, 1, [this] { Connect(); });
}

void CUploadFile::Finish(bool stored)
{
    // Stops before reporting, because the owner may let go of this in the report; nothing is
    // touched afterwards.
    Stop();
    report(stored ? UPLOAD_DONE : UPLOAD_FAILED, stored ? 100 : 0);
}

void CUploadFile::Stop()
{
    state = State::Over;
    timer.Cancel();
    pending.clear();
    // The member is emptied before the call, so that a nested Stop finds nothing left to end.
    if (const auto last = std::exchange(connector, nullptr))
        last->CancelConnect();
    if (const auto last = std::exchange(transport, nullptr))
        last->Disconnect(UC_OK);
}
