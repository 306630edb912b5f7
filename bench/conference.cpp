// What the conference client costs against the local server: joining, data through a session against the same data over
// two bare TP links, a large roster, and a large file. The main thread is pumped without a pause.

#include "bench/compare.h"

#include "classroom/base/ThreadManager.h"
#include "classroom/conference/units/RoomUnits.h"
#include "classroom/net/tp/TPAcceptor.h"
#include "classroom/net/tp/TPMgr.h"
#include "service/classroom/ClassroomServer.h"
#include "tests/classroom/support/Participant.h"

#include <deque>

namespace {

// Runs a local server and two participants in one process and prints how long their work takes.
// Both must join first, because joining also opens the documents' session and obtains the handle
// that the later steps use. Messages then go from teacher to student, set against the same
// messages through BareRelay, followed by a file sent up and fetched back, and rosters of growing
// size. Each step starts its work and then waits in pumpUntil, whose heartbeats let the answers
// in.
constexpr std::uint32_t documents = 3;

// The condition is tested before the first heartbeat, so one that already holds returns at once.
// After 60 s it throws, and as nothing here catches that, the program ends.
void pumpUntil(const std::function<bool()> &holds)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    for (; !holds(); std::this_thread::yield()) {
        if (std::chrono::steady_clock::now() > end)
            throw std::runtime_error("the benchmark is stuck");
        HeartBeat();
    }
}

// Sends with so few messages under way that no queue overflows.
void transfer(std::size_t messages, const std::size_t &arrived, const std::function<int()> &send)
{
    // The counter is a running total that is not reset between runs: a second run of 10,000 starts
    // at 10,000 and ends at 20,000. A send that fails is not counted and is tried again after the
    // next heartbeat.
    const std::size_t end = arrived + messages;
    std::size_t sent = arrived;
    pumpUntil([&] {
        while (sent < end && sent - arrived < 64 && send() == UC_OK)
            ++sent;
        return arrived == end;
    });
}

// Two clients on the main thread and, on the network thread, a relay that passes on whatever it gets.
class BareRelay : IAcceptorConnectorSink, ITransportSink
{
public:
    BareRelay()
    {
        // The acceptor is created on the network thread, and the loop below reads its address, so
        // the lambda must have run by the time Send returns. Port 0 lets the system choose a free
        // port.
        network->GetMsgQueue().Send([this] {
            acceptor.emplace([this](CSmartPointer<ITransport> link) { accepted.emplace_back(link)->Open(*this); });
            acceptor->Open({"127.0.0.2", 0});
        });
        // One link at a time, which fixes the order: the first client sends, and the last accepted
        // link leads to the second client, which receives.
        for (std::size_t count = 1; count <= 2; ++count) {
            const auto connector = CTPMgr::CreateConnector(CONNECTION_TP_TCP);
            connector->AsyncConnect(*this, acceptor->GetLocalAddr(), {});
            pumpUntil([&] { return clients.size() == count; });
        }
    }
    ~BareRelay()
    {
        network->GetMsgQueue().Send([this] {
            accepted.clear();
            acceptor.reset();
        });
    }

    int send(const std::string &message)
    {
        CDataPackage package = CDataPackage::Wrap(message);
        return clients.front()->SendData(package);
    }

    std::size_t arrived = 0;

private:
    void OnConnectIndication(int, CSmartPointer<ITransport> link, IConnector &) override
    {
        clients.emplace_back(link)->Open(*this);
    }
    void OnReceive(CDataPackage &package, ITransport &link) override
    {
        // Both ends share this sink, and the thread tells them apart: off the network thread a
        // message has reached the receiving client, on it the relay has one to pass on.
        if (!network->IsCurrent())
            return void(++arrived);
        waiting.push_back(package);
        OnSend(link);
    }
    void OnSend(ITransport &) override
    {
        // The thread is tested first, so a client's call on the main thread never touches the
        // queue. A package leaves the queue only once it is sent; the rest wait, in order, for the
        // next OnSend.
        while (network->IsCurrent() && !waiting.empty() && accepted.back()->SendData(waiting.front()) == UC_OK)
            waiting.pop_front();
    }
    void OnDisconnect(int, ITransport &) override {}

    const std::shared_ptr<CThreadWrapper> network = CThreadManager::Instance().GetDefaultNetworkThread();
    std::optional<CTPAcceptor> acceptor;
    std::vector<CSmartPointer<ITransport>> accepted, clients;
    std::deque<CDataPackage> waiting;
};

// Milliseconds until he is in the room; he then goes on into the documents' session.
double join(Participant &who)
{
    const double time = seconds([&] {
        who->Join(8, false);
        pumpUntil([&] { return who.count("joined 0") > 0; });
    });
    pumpUntil([&] { return who.module(documents).blocks; });
    who.module(documents).blocks->RequestAFHandle(1);
    pumpUntil([&] { return who.count("3: handles") > 0; });
    return time * 1000;
}

void sendData(Participant::Module &from, const Participant::Module &to, std::size_t length)
{
    BareRelay bare;
    const std::string message(length, 'x');
    const auto ours = [&] { return from.session->SendData(from.channel, KIND_COMMAND, message, false); };
    compare(("session data, " + std::to_string(length) + " bytes a message").c_str(),
            [&] { transfer(10'000, to.messages, ours); },
            [&] { transfer(10'000, bare.arrived, [&] { return bare.send(message); }); });
}

void shareFile(Participant::Module &from, Participant::Module &to)
{
    const std::string block(32 << 10, 'x');
    // 20 MB / 32 KB = 640 blocks, numbered 0 to 639, so the upload is over when block 639 is
    // reported as sent.
    const std::uint32_t blocks = (20 << 20) / block.size();
    const double up = seconds([&] {
        for (std::uint32_t id = 0; id < blocks; ++id)
            from.blocks->SendCacheData(from.handle, id, block);
        pumpUntil([&] { return from.who.heard.back() == "3: sent " + std::to_string(blocks - 1); });
    });
    const double down = seconds([&] {
        for (std::uint32_t id = 0; id < blocks; ++id)
            to.blocks->RequestCacheData(from.handle, id, 0, true);
        pumpUntil([&] { return to.got.size() == blocks; });
    });
    std::printf("20 MB in blocks of 32 KB: up %.0f ms, down %.0f ms\n", up * 1000, down * 1000);
}

void takeRoster(ClassroomServer &server, Participant &who, std::uint32_t users)
{
    CUcRosterNotifyRoom roster{.channelId = server.attendees("c1").front().roomUserId};
    // Numbers start at the size of the roster, so 500 users get 500 to 999, 2000 get 2000 to 3999
    // and 8000 get 8000 to 15999. No call repeats a user of an earlier one, which the wait for
    // before + users relies on.
    for (std::uint32_t i = 0; i < users; ++i)
        roster.updates.push_back({UT_ADD, {.confUserId = 0x8000000 + (users + i) * 256, .m_dwUserID = users + i}});
    const double time = seconds([&, before = who.roster.size()] {
        server.send("c1", who.id, roster);
        pumpUntil([&] { return who.roster.size() == before + users; });
    });
    std::printf("a roster of %u users: %.2f ms, %.2f us a user\n", users, time * 1000, time * 1e6 / users);
}

void run()
{
    ClassroomServer server;
    Participant teacher({.confId = "c1", .userId = 1, .albAddress = server.tcpBalancer()});
    Participant student({.confId = "c1", .userId = 2, .albAddress = server.url()});
    std::printf("from ping to joined, over TCP: %.2f ms\n", join(teacher));
    std::printf("from ping to joined, over HTTP: %.2f ms\n", join(student));
    for (const std::size_t length : {200, 1200, 16'000})
        sendData(teacher.module(documents), student.module(documents), length);
    shareFile(teacher.module(documents), student.module(documents));
    for (const std::uint32_t users : {500, 2000, 8000})
        takeRoster(server, teacher, users);
}

} // namespace

int main()
{
    CLogWrapper::Instance().SetLogLevel(LogLevel::Error);
    CThreadManager::Instance().Initialize();
    // The server and the participants are locals of run, so they are gone before Shutdown.
    run();
    CThreadManager::Instance().Shutdown();
}
