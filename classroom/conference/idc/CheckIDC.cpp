/*
 * Measures which data centre answers first over HTTP. In each round all probes open together; the
 * first status 200 ends the round, and so does the failure of the last one waiting. After the
 * final round, or when the timer runs out, Report stops everything and calls the sink. The main
 * data centre is not raced but held back as the fallback.
 */
#include "classroom/conference/idc/CheckIDC.h"

#include "classroom/base/Error.h"

#include <algorithm>
#include <random>

using namespace std::chrono_literals;

CCheckIDC::CCheckIDC(const std::vector<IDCEntry> &entries, const std::string &mainId, IIDCCheckResult &sink,
                     std::uint16_t threshold, std::uint16_t rounds)
    : sink(sink), threshold(threshold == 0 ? 400 : threshold),
      roundsLeft(std::clamp<int>(rounds, 1, 5)), main{.url = {}, .id = mainId, .ispFlags = ISP_ANY}
{
    UC_CHECK(!entries.empty(), );
    if (entries.size() == 1) {
        ReportSoon(entries.front());
        return;
    }
    const bool hasMain = MakeProbes(entries);
    // One candidate or none leaves nothing to compare. The main data centre plus one other
    // therefore yields the main one, unmeasured.
    if (probes.size() < 2) {
        ReportSoon(probes.empty() || hasMain ? main : probes.front().entry);
        return;
    }
    // The 15 s cover all rounds together. When they are over the main data centre is reported,
    // even if an earlier round had a winner.
    timer.Schedule(15s, 1, [this] {
        UC_LOG(Info, "CCheckIDC::OnTimer this=" << this);
        Report(main, 0);
    });
    StartRound();
}

bool CCheckIDC::MakeProbes(const std::vector<IDCEntry> &entries)
{
    bool hasMain = false;
    for (const IDCEntry &entry : entries) {
        // No cache on the way knows this address.
        const std::string text =
            entry.url + "?" + std::to_string(std::random_device()()) + "." + std::to_string(GetTickCount());
        CHttpUrl url;
        if (!url.Initialize(text) || url.GetScheme() == "file") {
            UC_LOG(Warn, "CCheckIDC::CheckIDC, can't create the url,URL=" << MaskUrl(text) << ", idcid=" << entry.id);
        } else if (entry.id == main.id) {
            // The list's entry brings the real provider flags; until then the main one counts as
            // ISP_ANY.
            main = entry;
            hasMain = true;
        } else {
            UC_LOG(Info, "CCheckIDC::CheckIDC, URL=" << MaskUrl(text) << " this=" << this);
            probes.push_back({entry, CHttpManager::CreateHttpClient(url, true)});
        }
    }
    return hasMain;
}

void CCheckIDC::StartRound()
{
    --roundsLeft;
    roundStart = GetTickCount();
    // A client that cannot be opened sits out this round only.
    for (Probe &probe : probes)
        probe.waiting = probe.client->AsyncOpen(*this) == UC_OK;
}

void CCheckIDC::EndRound()
{
    for (const Probe &probe : probes)
        probe.client->Disconnect(UC_OK);
}

CCheckIDC::Probe &CCheckIDC::Find(const ITransport &client)
{
    return *std::ranges::find_if(probes, [&](const Probe &probe) { return probe.client.get() == &client; });
}

void CCheckIDC::OnConnect(int result, IHttpClient &client)
{
    UC_LOG(Info, "CCheckIDC::OnConnect, inResult=" << result << ", inHttpClient=" << &client << " this=" << this);
    CDataPackage nothing;
    if (result != UC_OK || client.SendData(nothing) != UC_OK)
        Fail(Find(client));
}

void CCheckIDC::OnReceive(CDataPackage &package, ITransport &client)
{
    Probe &probe = Find(client);
    const int status = probe.client->GetResponseStatus();
    UC_LOG(Info, "CCheckIDC::OnReceive, bOK=" << (status == 200) << ", data len=" << package.GetPackageLength());
    if (status == 200)
        return Win(probe);
    UC_LOG(Warn, "CCheckIDC::OnReceive, wrong status=" << status << ", url=" << MaskUrl(probe.entry.url));
    Fail(probe);
}

void CCheckIDC::Fail(Probe &probe)
{
    probe.client->Disconnect(UC_OK);
    probe.waiting = false;
    // The round goes on as long as one probe may still answer.
    if (std::ranges::any_of(probes, &Probe::waiting))
        return;
    if (roundsLeft > 0)
        StartRound();
    else
        Report(main, 0);
}

void CCheckIDC::Win(const Probe &probe)
{
    // The losers are cut off before StartRound opens the same clients again.
    EndRound();
    // The best time holds across rounds: 80 ms and then 60 ms reports the second winner with 60.
    if (const std::uint32_t elapsed = GetTickCount() - roundStart; elapsed < bestTime) {
        bestTime = elapsed;
        best = probe.entry;
    }
    if (roundsLeft > 0)
        return StartRound();
    // With a threshold of 400, a best time of 400 still wins, while 401 yields the main data
    // centre if it has an id.
    Report(!main.id.empty() && bestTime > threshold ? main : best, bestTime);
}

void CCheckIDC::ReportSoon(const IDCEntry &entry)
{
    // The delay of 0 lets the constructor return first, so the owner holds the finished object
    // when the result comes.
    timer.Schedule(0s, 1, [this, entry] { Report(entry, 0); });
}

// The entry is taken by value because it may belong to a probe or a timer callback that is dropped
// here. The sink comes last, as it may delete this object.
void CCheckIDC::Report(IDCEntry entry, std::uint32_t elapsed)
{
    timer.Cancel();
    EndRound();
    probes.clear();
    sink.OnIDCResult(entry.id, entry.GetISPCode(), elapsed);
}
