#pragma once

#include "classroom/conference/ping/PingTransport.h"
#include "classroom/net/http/HttpApi.h"

/// Sends the ping as a GET. It connects to all addresses at once and asks only the first that is there, because a ping
/// may create the conference.
class CHttpPingTransport final : public CPingTransport, private IHttpClientSink
{
public:
    CHttpPingTransport(Owner &owner, std::vector<CHttpUrl> urls) : CPingTransport(owner), urls(std::move(urls)) {}

    void Connect() override;

private:
    void Close() override { KeepOnly(nullptr); }
    void KeepOnly(const ITransport *kept);
    void Lose(const ITransport &client);
    void OnConnect(int result, IHttpClient &client) override;
    void OnReceive(CDataPackage &package, ITransport &) override;
    void OnSend(ITransport &) override {}
    void OnDisconnect(int, ITransport &client) override;

    const std::vector<CHttpUrl> urls;
    std::vector<CSmartPointer<IHttpClient>> clients;
};
