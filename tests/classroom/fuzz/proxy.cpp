#include "tests/classroom/fuzz/Engine.h"
#include "tests/classroom/net/tp/TestTransport.h"
#include "tests/classroom/support/RecordingSink.h"
#include "tests/support/Fuzz.h"

#include "classroom/net/http/ProxyMgr.h"
#include "classroom/net/http/SocksProxyConnector.h"

#include <cstdlib>

using namespace std::string_literals;

namespace {

struct ConnectedAtOnce : CReferenceControlT<IConnector> {
    void AsyncConnect(IAcceptorConnectorSink &sink, const CNetAddress &, const ConnectOptions &) override
    {
        transport->sent = [](const CDataPackage &) {};
        sink.OnConnectIndication(UC_OK, transport, *this);
    }
    void CancelConnect() override {}

    const CSmartPointer<TestTransport> transport = new TestTransport;
};

// Two replies of any kind are enough for exactly one answer.
template <ProxyType type>
void readReplies(std::string_view input)
{
    CThreadWrapper &thread = mainThread();
    const CSmartPointer wire(new ConnectedAtOnce);
    RecordingSink sink;
    CSmartPointer connector(new CSocksProxyConnector(CHttpProxyInfo::Create("proxy", type), wire));
    connector->AsyncConnect(sink, {"host", 443}, {});
    const std::size_t cut = type == ProxyType::Socks5 ? std::min<std::size_t>(2, input.size()) : input.size();
    wire->transport->receive(CDataPackage::Wrap(input.substr(0, cut)));
    wire->transport->receive(CDataPackage::Wrap(input.substr(cut)));
    if (sink.results.size() != 1)
        std::abort();
    connector.reset();
    thread.HeartBeatOnce();
}

void readSetting(std::string_view input)
{
    CProxyManager manager;
    manager.SetProxies({std::string(input)});
}

const FuzzTarget targets[] = {
    {"socks4Reply", readReplies<ProxyType::Socks4>, {"\0\x5a\0\0\0\0\0\0"s}},
    {"socks5Reply", readReplies<ProxyType::Socks5>, {"\5\0\5\0\0\1\0\0\0\0\0\0"s}},
    {"proxySetting", readSetting, {"http://us%40er:p%3Aw@host:3128/", "socks5://host"}},
};

} // namespace
