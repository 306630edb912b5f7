#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/conference/idc/IDCEntry.h"
#include "classroom/net/http/HttpApi.h"

#include <vector>

/// Lets data centres race for a small page and reports the fastest, or the main one when none answers within the
/// threshold. It reports once, never from inside its constructor, and not at all for an empty list.
class CCheckIDC final : private IHttpClientSink
{
public:
    /// A threshold of 0 stands for 400 ms; there are 1 to 5 rounds.
    CCheckIDC(const std::vector<IDCEntry> &entries, const std::string &mainId, IIDCCheckResult &sink,
              std::uint16_t threshold, std::uint16_t rounds);
    ~CCheckIDC() { EndRound(); }

private:
    struct Probe {
        IDCEntry entry;
        CSmartPointer<IHttpClient> client;
        bool waiting = false;
    };

    /// Whether the main data centre is among them.
    bool MakeProbes(const std::vector<IDCEntry> &entries);
    void StartRound();
    void EndRound();
    Probe &Find(const ITransport &client);
    void Fail(Probe &probe);
    void Win(const Probe &probe);
    void ReportSoon(const IDCEntry &entry);
    void Report(IDCEntry entry, std::uint32_t elapsed);

    void OnConnect(int result, IHttpClient &client) override;
    void OnReceive(CDataPackage &package, ITransport &client) override;
    void OnSend(ITransport &) override {}
    void OnDisconnect(int, ITransport &client) override { Fail(Find(client)); }

    IIDCCheckResult &sink;
    const std::uint32_t threshold;
    int roundsLeft;
    IDCEntry main;
    std::vector<Probe> probes;
    std::uint32_t roundStart = 0;
    IDCEntry best;
    std::uint32_t bestTime = UINT32_MAX;
    CTimerWrapper timer;
};
