/*
 * Connects the application with the services beside the conference. Requests go out through the
 * Hongbao templates, which take a pointer to a member of IHongBao; answers come back through the
 * two sinks and are passed on as IHongbaoEvent calls. Envelope requests fail until OnJoin has made
 * the client. The sinks are inherited privately, so callers cannot reach the callbacks, yet the
 * class can hand itself over as the sink.
 */
#pragma once

#include "classroom/room/base/RoomBase.h"
#include "classroom/room/base/XmlMessage.h"

/// The services beside the conference: red envelopes and tips, and the upload of documents.
class RoomServices final : private IHongBaoSink, private IUploadServiceSink
{
public:
    explicit RoomServices(RoomBase &room) : room(room) {}

    /// A client for red envelopes, when the configuration names the service. Requests outlast a rejoin.
    void OnJoin();
    void Reset();

    /// False without that client.
    template <class... Parameters, class... Arguments>
    bool Hongbao(int (IHongBao::*request)(Parameters...), Arguments &&...arguments)
    {
        // A missing client stops here before the member pointer is used. Any request that returns
        // int fits, as its parameter types are deduced from the pointer.
        return hongbao && (*hongbao.*request)(std::forward<Arguments>(arguments)...) == UC_OK;
    }
    /// The new envelope's id, or an empty text.
    template <class... Parameters>
    std::string CreateHongbao(int (IHongBao::*request)(Parameters...), const auto &...arguments)
    {
        // The request must take the id as its last parameter and fill it before it returns,
        // because it is read right after the call. If the request fails, whatever it wrote there
        // is dropped.
        std::string id;
        return Hongbao(request, arguments..., id) ? id : "";
    }
    void OnBroadMsgEx(const std::string &xml);

    bool UploadDocument(const std::string &path);

private:
    using Event = IHongbaoEvent;

    void OnEnvelope(XmlView envelope);

    void OnQueryBalance(int result, std::uint32_t balance) override
    {
        // Here the result is reduced to yes or no; the other answers that carry a result pass its
        // number on.
        sinks.Tell(&Event::OnHongbaoQueryBalance, result == 0, balance);
    }
    void OnCreateHongbaoResult(int result, const std::string &id) override
    {
        sinks.Tell(&Event::OnHongbaoCreate, result, id);
    }
    void OnGrabHongbao(int result, const std::string &id, std::uint32_t amount) override
    {
        sinks.Tell(&Event::OnHongbaoGrab, result, id, amount);
    }
    void OnQueryHongbaoList(const std::vector<CHongbaoInfo> &list) override
    {
        sinks.Tell(&Event::OnHongbaoQueryList, list);
    }
    void OnQueryHongbaoGrabList(const std::string &id, const std::vector<CGrabInfo> &list) override
    {
        sinks.Tell(&Event::OnHongbaoQueryGrabList, id, list);
    }
    void OnQuerySelfGrabList(const std::vector<CUserGrabInfo> &list) override
    {
        sinks.Tell(&Event::OnHongbaoQuerySelfGrabList, list);
    }
    void OnQueryTipTotalAmount(int result, std::uint32_t total) override
    {
        sinks.Tell(&Event::OnQueryTipTotalAmount, result, total);
    }
    void OnQueryTipTopList(int result, const std::vector<TipEntry> &list) override
    {
        sinks.Tell(&Event::OnQueryTipTopList, result, list);
    }
    void OnUploadStatus(const std::string &path, int status, int percentage) override;

    RoomBase &room;
    // Initialised from room, so it must stay declared after it.
    Sinks &sinks = room.sinks;
    CSmartPointer<IHongBao> hongbao;
    std::unique_ptr<IUploadService> uploads;
};
