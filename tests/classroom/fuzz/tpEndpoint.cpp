#include "tests/classroom/fuzz/Fuzz.h"
#include "tests/classroom/net/tp/TestTransport.h"

#include "classroom/net/tp/TcpTPServer.h"
#include "classroom/net/tp/UdpTPClient.h"

// An endpoint whose handshake is done gets the input in two parts, as reads or datagrams may cut it.
static void feed(CSmartPointer<TestTransport> transport, CSmartPointer<CTPBase> endpoint, const std::string &greeting,
    std::span<const std::uint8_t> input)
{
    [[maybe_unused]] static const int started = CThreadManager::Instance().Initialize();
    TestSink sink;
    transport->sent = [](const CDataPackage &) {};
    endpoint->Connect([](int) {});
    endpoint->Open(sink);
    transport->receive(greeting);
    const std::string bytes(input.begin(), input.end());
    transport->receive(bytes.substr(0, bytes.size() / 2));
    transport->receive(bytes.substr(bytes.size() / 2));
    endpoint.reset();
    CThreadManager::Instance().GetMainThread()->HeartBeatOnce();
}

static void fuzzTcp(std::span<const std::uint8_t> input)
{
    const CSmartPointer transport(new TestTransport);
    feed(transport, new CTcpTPServer(transport), std::string("\x00\x00", 2), input);
}

static void fuzzUdp(std::span<const std::uint8_t> input)
{
    const CSmartPointer transport(new TestTransport);
    feed(transport, new CUdpTPClient(transport, {}), std::string("\x01\x00\x00\x00\x00", 5), input);
}

static const std::vector<std::string> units = {std::string("\x04\x02hi\x05\x02\x00\x00\x00hi", 11),
    std::string("\x08\x00\x00\x00\x00\x02\x00hi", 9), std::string("\x09\x00\x00\x00\x00\x01\x00\x03\x00\x00\x00h", 12),
    std::string("\x0a\x00\x01\x07\x00\x00\x00", 7), std::string("\x0b\x00\x07\x00\x00\x00\x00", 7),
    std::string("\x0c\x01\x00\x00\x00\x02\x00\x00\x00", 9), std::string("\x0e\x00\x00\x00\x00\x01\x00\x01h", 9)};
static const FuzzTarget tcp("tpTcp", fuzzTcp, units);
static const FuzzTarget udp("tpUdp", fuzzUdp, units);
