#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/base/TimerWrapper.h"
#include "classroom/base/UCFile.h"
#include "classroom/conference/services/Upload.h"
#include "classroom/conference/units/UploadUnits.h"
#include "classroom/net/Connector.h"

#include <deque>

/// One file on its way to an upload node: announced, streamed in blocks and closed. When the connection is lost it all
/// begins anew. The owner ends it by letting go of it, which he may do in a report.
class CUploadFile final : public CReferenceControlTimerDeleteT<>, private IAcceptorConnectorSink, private ITransportSink
{
public:
    using Report = std::function<void(UploadStatus status, int percentage)>;

    CUploadFile(const std::string &server, Report report);

    /// A node that is named by a web address listens on port 443 of that host.
    [[nodiscard]] static std::string GetNodeAddress(const std::string &server);

    /// Fills in the name and size of the announcement. After an error nothing is reported.
    int UploadFile(const std::string &path, CUpLoadRequestExPdu announcement);

private:
    enum class State { Over, Connecting, Announced, Streaming, Closing };

    int Open(const std::string &path);
    void Connect();
    void Announce();
    void StartStreaming(std::uint32_t offset);
    void SendFileData();
    bool SendBlock();
    void Send(UnitView unit);
    void Flush();
    int GetPercentage() const;
    void ReconnectLater();
    void Finish(bool stored);
    void Stop();

    void Handle(const CUpLoadResponsePdu &response);
    void Handle(const CUploadReloadResponse &response);
    void Handle(const CUploadEndResponse &response);

    void OnConnectIndication(int result, CSmartPointer<ITransport> connected, IConnector &) override;
    void OnReceive(CDataPackage &package, ITransport &) override;
    void OnSend(ITransport &) override { SendFileData(); }
    void OnDisconnect(int reason, ITransport &) override;
    void OnReleased() override { Stop(); }

    const std::string address;
    const Report report;
    State state = State::Over;
    CNetAddress node;
    CSmartPointer<IConnector> connector;
    CSmartPointer<ITransport> transport;
    std::deque<CDataPackage> pending; // for OnSend
    CTimerWrapper timer;              // of the next blocks, or of the next attempt

    std::unique_ptr<IUCFile> file;
    CUpLoadRequestExPdu announcement;
    std::string saveName;
    std::uint32_t sent = 0;
    int lastPercentage = 0;
};
