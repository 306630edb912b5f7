#pragma once

#include "tests/classroom/support/EngineTest.h"
#include "tests/classroom/support/FakeClock.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/conference/routing/ConferenceState.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

/// The engine without its log, in a time that stands still until the test lets it pass.
class QuietTest : public EngineTest
{
protected:
    QuietTest() { CLogWrapper::Instance().SetLogLevel(std::getenv("TOVANI_LOG") ? LogLevel::Func : LogLevel::Nothing); }
    ~QuietTest() override { shutDown(); }

    void pass(EngineClock::duration time)
    {
        for (const auto end = EngineClock::now() + time; EngineClock::now() < end; pump())
            clock.advance(std::min<EngineClock::duration>(100ms, end - EngineClock::now()));
    }

    FakeClock clock;
};

/// Takes a transport's place and keeps what it is given.
struct RecordingTransport final : IArmTransport {
    int Connect(const CNetAddress &, const std::string &) override { return UC_OK; }
    int SendData(const CDataPackage &package, std::uint32_t word) override
    {
        if (writable) {
            packages.push_back(package);
            flags.push_back(word);
        }
        return writable ? UC_OK : UC_ERROR_NOT_AVAILABLE;
    }
    void Disconnect(int reason) override { end = reason; }
    bool IsWritable() const override { return writable; }

    /// Those of that type among all that were sent since the last call.
    template <class Unit>
    std::vector<Unit> take()
    {
        std::vector<Unit> units;
        for (CDataPackage &package : std::exchange(packages, {}))
            if (CUcPduBase pdu; CUcPduBase::DecodePdu(package, pdu) == UC_OK && pdu.As<Unit>())
                units.push_back(*pdu.As<Unit>());
        return units;
    }

    std::vector<CDataPackage> packages;
    std::vector<std::uint32_t> flags;
    bool writable = true;
    int end = UC_OK;
};

/// An open conference whose units go nowhere.
class RouterTest : public QuietTest, protected IArmNetSink
{
protected:
    RouterTest()
    {
        conference->m_status = CONF_OPEN;
        conference->m_net = new CArmNet("c1", *this, false);
        conference->m_net->UseTransport(true, wire);
    }

    void OnTransportReady(int, bool) override {}
    void OnTransportOver(int, bool) override {}
    void OnReceive(CDataPackage &, bool) override {}
    void OnSend(bool) override {}

    const std::shared_ptr<ConferenceState> conference = std::make_shared<ConferenceState>();
    const CSmartPointer<RecordingTransport> wire = new RecordingTransport;
};
