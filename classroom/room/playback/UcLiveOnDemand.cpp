/*
 * Turns play, stop, skip and pause into requests to the server, and its answers into calls on the
 * sink. Requests go through Send, which encodes them and hands the bytes to the sink. ReceivedData
 * decodes an answer and picks the On for its type; the shorter answer forms are partly rewritten
 * into the longest, so that one switch can treat them. Everything turns on m_strFileUrl, the one
 * file that counts as playing: a start claims it, a stop or a refusal frees it.
 */
#include "classroom/room/playback/UcLiveOnDemand.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/room/playback/LodId.h"

int CUcLiveOnDemand::StartLiveOnDemand(File file, std::uint32_t time, std::uint32_t loops)
{
    // Starting the held file again sends nothing and still succeeds; `time` and `loops` are then
    // ignored.
    if (file == m_strFileUrl)
        return UC_OK;
    if (!m_strFileUrl.empty()) {
        UC_LOG(Error,
               "CUcLiveOnDemand::StartLiveOnDemand, file play alread start m_strFileUrl "
                   << m_strFileUrl << " strFileUrl " << file << " this=" << this);
        return UC_ERROR_FAILURE;
    }
    // The file is held only once the request has gone out, so a failed send leaves the place free
    // for another try.
    const int result = OptLiveOnDemand(uc_live_on_demand_opt_play, file, time, loops);
    if (result == UC_OK)
        m_strFileUrl = file;
    return result;
}

int CUcLiveOnDemand::StopLiveOnDemand(File file, std::uint32_t played)
{
    // Cleared before the send and whatever `file` says, so another start may follow without
    // waiting for the answer.
    m_strFileUrl.clear();
    return OptLiveOnDemand(uc_live_on_demand_opt_stop, file, played);
}

int CUcLiveOnDemand::PauseLiveOnDemand(File file, std::uint32_t time, bool withoutFile, bool flag)
{
    return Send(CUcLiveOnDemandLiveFile{uc_live_on_demand_opt_pause, time, withoutFile ? "" : file, !flag});
}

int CUcLiveOnDemand::OptLiveOnDemand(LiveOnDemandOperation operation, File file, std::uint32_t time,
                                     std::uint32_t loops)
{
    UC_LOG(Info,
           "CUcLiveOnDemand::OptLiveOnDemand opt_type " << operation << " file " << file << " dwTimeStamp " << time
                                                        << " iLoopCount = " << loops << " this=" << this);
    return Send(CUcLiveOnDemandLiveFile_extension{operation, time, file, loops});
}

int CUcLiveOnDemand::Send(UnitView unit, std::uint32_t flags)
{
    CDataPackage package;
    const bool isSent = Encode(unit, package) == UC_OK && sink.SendLodData(package.FlattenPackage(), flags) == UC_OK;
    return isSent ? UC_OK : UC_ERROR_FAILURE;
}

int CUcLiveOnDemand::ReceivedData(std::string_view data)
{
    CDataPackage package = CDataPackage::Wrap(data);
    CUcLiveOnDemandBase pdu;
    if (const int error = CUcLiveOnDemandBase::DecodePdu(package, pdu)) {
        UC_LOG(Error, "CUcLiveOnDemand::ReceivedData can not decode pdu " << error << " this=" << this);
        return UC_ERROR_FAILURE;
    }
    // A type outside this list is logged but still counts as received.
    if (!pdu.Dispatch<CUcLiveOnDemandStartRspn, CUcLiveOnDemandStopRspn, CUcLiveOnDemandLiveFileRspn,
                      CUcLiveOnDemandLiveFileRspnEx, CUcLiveOnDemandLiveFileRspnEx1, CUcLiveOnDemandtypeLiveStatus>(
            [this](const auto &unit) { On(unit); }))
        UC_LOG(Error, "CUcLiveOnDemand.ReceivedData.switch pduBase->GetType()=" << pdu.GetType());
    return UC_OK;
}

void CUcLiveOnDemand::ForgetFileIf(bool isOver)
{
    if (isOver)
        m_strFileUrl.clear();
}

void CUcLiveOnDemand::On(const CUcLiveOnDemandLiveFileRspn &answer)
{
    const auto &[result, operation, time, file] = answer;
    switch (operation) {
    case uc_live_on_demand_opt_play: return On(CUcLiveOnDemandLiveFileRspnEx1{result, operation, time, 0, 0, file});
    case uc_live_on_demand_opt_skip: return sink.OnSkipLiveOnDemandConfirm(result, file, time);
    // Here the single time is the position reached: 5000 arrives in OnStopLiveOnDemandConfirm as
    // `played` 5000 with `total` 0.
    case uc_live_on_demand_opt_stop: return On(CUcLiveOnDemandLiveFileRspnEx1{result, operation, 0, 0, time, file});
    case uc_live_on_demand_opt_pause: return sink.OnPauseLiveOnDemandConfirm(result, file, 0, time == 0);
    }
}

void CUcLiveOnDemand::On(const CUcLiveOnDemandLiveFileRspnEx &answer)
{
    const auto &[result, operation, time, extension, file] = answer;
    // Other operations in this form end here, without a call to the sink.
    if (operation == uc_live_on_demand_opt_play || operation == uc_live_on_demand_opt_pause)
        On(CUcLiveOnDemandLiveFileRspnEx1{result, operation, time, extension, 0, file});
}

void CUcLiveOnDemand::On(const CUcLiveOnDemandLiveFileRspnEx1 &answer)
{
    const auto &[result, operation, total, extension, start, file] = answer;
    switch (operation) {
    // A refused start frees the place; a skip leaves it alone, and is confirmed as a start.
    case uc_live_on_demand_opt_play: ForgetFileIf(result != 0); [[fallthrough]];
    case uc_live_on_demand_opt_skip: return sink.OnStartLiveOnDemandConfirm(result, file, total, extension, start);
    case uc_live_on_demand_opt_stop:
        // If another file was started meanwhile, the late answer for the old one must not clear
        // it.
        ForgetFileIf(file == m_strFileUrl);
        return sink.OnStopLiveOnDemandConfirm(result, file, start, total);
    case uc_live_on_demand_opt_pause:
        // Widened first, since a 32-bit value cannot be shifted by 32: extension 1 and total 5
        // make 4294967301.
        return sink.OnPauseLiveOnDemandConfirm(result, file, std::uint64_t(extension) << 32 | total, extension == 0);
    case uc_live_on_demand_opt_init:
        ForgetFileIf(file == LodUrlPart(m_strFileUrl));
        return sink.OnFileInit(result, file, total);
    }
}

void CUcLiveOnDemand::On(const CUcLiveOnDemandtypeLiveStatus &status)
{
    // The server's word replaces the held file, so a client that started nothing also refuses to
    // start a different one.
    m_strFileUrl = status.fileUrl;
    sink.OnLiveStatus(status.fileUrl, status.status);
}
