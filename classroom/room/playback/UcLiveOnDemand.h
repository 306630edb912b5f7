#pragma once

#include "classroom/conference/units/LiveOnDemandUnits.h"

/// What the server has answered. Times are in milliseconds.
class ILivedemandSink
{
public:
    using File = const std::string &;

    virtual void OnStartLiveOnDemandConfirm(std::uint32_t result, File file, std::uint32_t total, std::uint32_t loops,
                                            std::uint32_t position) = 0;
    virtual void OnStopLiveOnDemandConfirm(std::uint32_t result, File file, std::uint32_t played,
                                           std::uint32_t total) = 0;
    virtual void OnSkipLiveOnDemandConfirm(std::uint32_t result, File file, std::uint32_t time) = 0;
    virtual void OnPauseLiveOnDemandConfirm(std::uint32_t /*result*/, File, std::uint64_t /*time*/, bool /*flag*/) {}
    virtual void OnFileInit(std::uint32_t result, File file, std::uint32_t total) = 0;
    virtual void OnLiveStatus(File file, std::uint32_t position) = 0;
    virtual int SendLodData(std::string_view data, std::uint32_t flags) = 0;

protected:
    ~ILivedemandSink() = default;
};

/// Speaks with the server that plays files into the room, and knows which one is playing. It answers UC_OK or
/// UC_ERROR_FAILURE.
class CUcLiveOnDemand
{
public:
    using File = const std::string &;

    explicit CUcLiveOnDemand(ILivedemandSink &sink) : sink(sink) {}

    /// It fails while another file plays, and when the request cannot be sent.
    int StartLiveOnDemand(File file, std::uint32_t time, std::uint32_t loops);
    int StopLiveOnDemand(File file, std::uint32_t played);
    int SkipLiveOnDemand(File file, std::uint32_t time)
    {
        return OptLiveOnDemand(uc_live_on_demand_opt_skip, file, time);
    }
    int ReceivedData(std::string_view data);

    /// For a client that plays a file of its own. The module has no player, and pauses by stopping.
    int PauseLiveOnDemand(File file, std::uint32_t time, bool withoutFile, bool flag);
    int ReportLiveStatus(std::uint32_t position) { return Send(CUcLiveOnDemandtypeLiveStatus{position, m_strFileUrl}); }
    int SendLocalFileData(const CDataPackage &data, std::uint16_t flags, std::uint32_t value)
    {
        return Send(CUcLiveOnDemandLocalFileData{flags, value, data}, flags);
    }

private:
    int OptLiveOnDemand(LiveOnDemandOperation operation, File file, std::uint32_t time, std::uint32_t loops = 1);
    int Send(UnitView unit, std::uint32_t flags = 1);

    /// The sink is told last: it may start the next file there.
    void On(const CUcLiveOnDemandLiveFileRspn &answer);
    void On(const CUcLiveOnDemandLiveFileRspnEx &answer);
    void On(const CUcLiveOnDemandLiveFileRspnEx1 &answer);
    void On(const CUcLiveOnDemandtypeLiveStatus &status);
    void On(const CUcLiveOnDemandStartRspn &) {}
    void On(const CUcLiveOnDemandStopRspn &) {}
    void ForgetFileIf(bool isOver);

    ILivedemandSink &sink;
    std::string m_strFileUrl;
};

/// Only in answers: the server has looked at a file that was published.
constexpr std::uint16_t uc_live_on_demand_opt_init = 4;
