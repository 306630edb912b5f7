#include "tests/classroom/fuzz/Engine.h"
#include "tests/classroom/net/tp/TestTransport.h"
#include "tests/classroom/support/FakeClock.h"
#include "tests/support/Fuzz.h"

#include "classroom/net/tp/TcpTPClient.h"
#include "classroom/net/tp/TcpTPServer.h"
#include "classroom/net/tp/UdpTPClient.h"
#include "classroom/net/tp/UdpTPServer.h"

#include <ranges>

using namespace std::chrono_literals;
using namespace std::string_literals;

namespace {

// Where one read or datagram of the input ends; some time passes there.
constexpr char cut = '|';

// What the peer may confirm, or ask for again.
void sendSome(ITransport &endpoint)
{
    for (unsigned mode : {SEND_RELIABLE, SEND_RELIABLE, SEND_CHANNEL}) {
        CDataPackage package("hello"s);
        endpoint.SendDataByUDP(package, mode, -1, 1);
    }
}

template <class Endpoint>
void feed(std::string_view input)
{
    CThreadWrapper &thread = mainThread();
    static FakeClock clock;
    const CSmartPointer transport(new TestTransport);
    transport->sent = [](const CDataPackage &) {};
    CSmartPointer<CTPBase> endpoint;
    if constexpr (requires { new Endpoint(transport); })
        endpoint = new Endpoint(transport);
    else
        endpoint = new Endpoint(transport, "room");
    TestSink sink;
    endpoint->Open(sink);
    endpoint->SetOption(TP_OPT_ORDERED_DELIVERY, std::int64_t(input.size() % 2));
    endpoint->Connect([&](int) { sendSome(*endpoint); });
    for (const auto part : input | std::views::split(cut)) {
        transport->receive(CDataPackage::Wrap({part.begin(), part.end()}));
        clock.advance(700ms);
        thread.HeartBeatOnce();
    }
    endpoint.reset();
    thread.HeartBeatOnce();
}

const std::vector<std::string> overTcp = {
    "\x04\x02hi\x05\x02\0|\0\0hi\x03"s,
    "\x06\1\0\0\0\x07\1\0\0\0|\x0c\1\0\0\0\2\0\0\0\x0d\1\0\0\0\2\0\0\0|\x02\7\0\0\0"s,
};
const std::vector<std::string> overUdp = {
    "\x04\x02hi|\x05\x02\0\0\0hi\x03"s,
    overTcp[1],
    "\x08\3\0\0\0\2\0hi|\x08\1\0\0\0\2\0hi|\x09\0\0\0\0\1\0\3\0\0\0h"s,
    "\x0a\0\2\1\0\0\0\7\0\0\0|\x0a\1\1\0\0\0\0|\x0b\0\1\0\0\0\0"s,
    "\x0e\2\0\0\0\1\0\1h|\x0e\0\0\0\0\1\0\1h|\x0f\5\0\0\0\1\0\1\2\0\0\0h"s,
};

std::vector<std::string> behind(const std::string &greeting, std::vector<std::string> talks)
{
    for (std::string &talk : talks)
        talk = greeting + cut + talk;
    return talks;
}

const std::string request = "\0\4room"s, response = "\1\0\0\0\0"s;
const FuzzTarget targets[] = {
    {"tpTcpClient", feed<CTcpTPClient>, behind(response, overTcp)},
    {"tpTcpServer", feed<CTcpTPServer>, behind(request, overTcp)},
    {"tpUdpClient", feed<CUdpTPClient>, behind(response, overUdp)},
    {"tpUdpServer", feed<CUdpTPServer>, behind(request, overUdp)},
};

} // namespace
