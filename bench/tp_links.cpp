// How fast the classroom's links carry a burst between two processes: a TP link over TCP and the reliable stream over
// UDP against a bare TCP connection. Every burst has a connection of its own. Where there is a bad line between the
// group 2000 and the others, as $LINE_UP tells, the receiver lies at the far end of it.

#include "bench/compare.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/base/ThreadManager.h"
#include "classroom/net/IPCSap.h"
#include "classroom/net/tp/TPAcceptor.h"
#include "classroom/net/tp/TPMgr.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <grp.h>
#include <netinet/tcp.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <csignal>
#include <deque>
#include <string>

namespace {

// Goes through a pipe as raw bytes, which works because both ends are the same program and it
// holds plain numbers only.
struct Ports {
    std::uint16_t links = 0, bare = 0;
};

// The last byte of a burst, and of the answer to it.
constexpr char end = 'e';

// Port 0 lets the system choose a free port.
sockaddr_in loopback(std::uint16_t port)
{
    return {.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
}

CIPCSap openStream()
{
    // With Nagle's algorithm on, small messages could be held back until earlier ones are
    // acknowledged.
    CIPCSap socket(::socket(AF_INET, SOCK_STREAM, 0));
    socket.SetOption(IPPROTO_TCP, TCP_NODELAY, 1);
    return socket;
}

// Answers each burst once it is there.
class Receiver : ITransportSink
{
public:
    Ports open()
    {
        const sockaddr_in any = loopback(0);
        bind(port.GetHandle(), reinterpret_cast<const sockaddr *>(&any), sizeof any);
        // From here on the system completes connections by itself, so many senders can connect
        // before serveBare() accepts the first.
        listen(port.GetHandle(), SOMAXCONN);
        acceptor.Open({"127.0.0.1", 0});
        return {acceptor.GetLocalAddr().GetPort(), port.GetLocalAddr()->GetPort()};
    }

    void serveBare() const
    {
        std::vector<char> buffer(0x20000);
        while (true) {
            // One connection is served until its sender closes it, and only then the next. Senders
            // must therefore use their connections in the order in which they opened them, as
            // measure() does.
            const CIPCSap socket(accept(port.GetHandle(), nullptr, nullptr));
            for (ssize_t length; (length = recv(socket.GetHandle(), buffer.data(), buffer.size(), 0)) > 0;)
                if (buffer[std::size_t(length) - 1] == end)
                    send(socket.GetHandle(), &end, 1, 0);
        }
    }

private:
    void OnReceive(CDataPackage &package, ITransport &transport) override
    {
        if (package.FlattenPackage().back() == end)
            transport.SendDataByUDP(package = CDataPackage(std::string(1, end)), SEND_RELIABLE, -1, 0);
    }
    void OnSend(ITransport &) override {}
    void OnDisconnect(int, ITransport &transport) override { std::erase(links, CSmartPointer(&transport)); }

    const CIPCSap port = openStream();
    std::vector<CSmartPointer<ITransport>> links;
    // Declared after the list, so it is destroyed first and its callback cannot reach a list that
    // is gone.
    CTPAcceptor acceptor{[this](const CSmartPointer<ITransport> &link) {
        link->Open(*this);
        links.push_back(link);
    }};
};

struct Burst {
    std::size_t messages, length;

    // Counts down: of 1,000 messages of 40 bytes, 999 are all 'x' and the one with left == 1 ends
    // in the end mark. The length must be at least 1.
    [[nodiscard]] std::string message(std::size_t left) const
    {
        return std::string(length - 1, 'x') + (left == 1 ? end : 'x');
    }
};

// A connection on a network thread.
class Link : IAcceptorConnectorSink, ITransportSink
{
public:
    Link(ConnectionType type, std::uint16_t port)
    {
        // The connector and the transport are used on the network thread only. The constructor
        // waits for OnConnectIndication(), so a finished Link is ready to carry.
        network->GetMsgQueue().Send([&] {
            connector = CTPMgr::CreateConnector(type);
            connector->AsyncConnect(*this, {"127.0.0.1", port}, {});
        });
        event.Wait();
    }
    ~Link()
    {
        network->GetMsgQueue().Send([&] { transport->Disconnect(UC_OK); });
    }

    void carry(const Burst &next)
    {
        network->GetMsgQueue().Post([this, next] {
            burst = next;
            OnSend(*transport);
        });
        // The event that told of the connection now tells of the answer, so a second burst must
        // not start before this returns.
        event.Wait();
    }

private:
    void OnConnectIndication(int, CSmartPointer<ITransport> opened, IConnector &) override
    {
        transport = opened;
        transport->Open(*this);
        event.Signal();
    }
    void OnSend(ITransport &) override
    {
        // A message is counted off only once the transport has taken it. When it refuses, the loop
        // stops, and the next OnSend() goes on with that same message. With no burst under way the
        // call does nothing.
        for (; burst.messages > 0; --burst.messages)
            if (CDataPackage message(burst.message(burst.messages));
                transport->SendDataByUDP(message, SEND_RELIABLE, -1, 0) != UC_OK)
                return;
    }
    void OnReceive(CDataPackage &, ITransport &) override { event.Signal(); }
    void OnDisconnect(int reason, ITransport &) override { std::fprintf(stderr, "the link is lost: %d\n", reason); }

    const std::shared_ptr<CThreadWrapper> network = CThreadManager::Instance().GetDefaultNetworkThread();
    CSmartPointer<IConnector> connector;
    CSmartPointer<ITransport> transport;
    Burst burst = {};
    CEventWrapper event;
};

class BareLink
{
public:
    explicit BareLink(std::uint16_t port)
    {
        const sockaddr_in address = loopback(port);
        connect(socket.GetHandle(), reinterpret_cast<const sockaddr *>(&address), sizeof address);
    }

    void carry(Burst burst) const
    {
        for (; burst.messages > 0; --burst.messages) {
            const std::string message = burst.message(burst.messages);
            send(socket.GetHandle(), message.data(), message.size(), 0);
        }
        char answer;
        recv(socket.GetHandle(), &answer, 1, 0);
    }

private:
    const CIPCSap socket = openStream();
};

void measure(const Ports &ports)
{
    constexpr struct {
        const char *name;
        ConnectionType type;
        Burst burst;
    } rows[] = {
        {"1 MB over UDP", CONNECTION_TP_UDP, {1, 1'000'000}},
        {"1 MB over TCP", CONNECTION_TP_TCP, {1, 1'000'000}},
        {"1,000 messages of 40 bytes over UDP", CONNECTION_TP_UDP, {1000, 40}},
    };
    for (const auto &[name, type, burst] : rows) {
        // A Link gives its own address away as a sink and so must not move; a deque leaves its
        // elements in place when others are added or taken off at the ends.
        std::deque<Link> links;
        std::deque<BareLink> bare;
        for (std::size_t turn = 0; turn < turns; ++turn) {
            // All connections are opened beforehand, so connecting is not measured. Each run uses
            // up one, so there must be no more than `turns` runs.
            links.emplace_back(type, ports.links);
            bare.emplace_back(ports.bare);
        }
        const auto carry = [&burst](auto &some) {
            some.front().carry(burst);
            some.pop_front();
        };
        compare(
            name, [&] { carry(links); }, [&] { carry(bare); });
    }
}

} // namespace

int main()
{
    int line[2];
    if (pipe(line) != 0)
        return 1;
    // Forked before any thread is started, because only the calling thread lives on in the child.
    const bool isReceiver = fork() == 0;
    if (isReceiver && std::getenv("LINE_UP") && (setgroups(0, nullptr) != 0 || setgid(2000) != 0))
        return 1;
    CLogWrapper::Instance().SetLogLevel(LogLevel::Error);
    CThreadManager::Instance().Initialize();
    Ports ports;
    // Blocks until the receiver has written its ports, by which time it is listening.
    if (!isReceiver && read(line[0], &ports, sizeof ports) == sizeof ports)
        measure(ports);
    // serveBare() never returns, so the receiver has to be killed when the measuring process ends.
    if (isReceiver && prctl(PR_SET_PDEATHSIG, SIGKILL) == 0) {
        std::optional<Receiver> receiver;
        // Built and opened on the network thread, where its links are served, while this thread
        // goes on to serve the bare connections.
        CThreadManager::Instance().GetDefaultNetworkThread()->GetMsgQueue().Send(
            [&] { ports = receiver.emplace().open(); });
        if (write(line[1], &ports, sizeof ports) == sizeof ports)
            receiver->serveBare();
    }
    CThreadManager::Instance().Shutdown();
}
