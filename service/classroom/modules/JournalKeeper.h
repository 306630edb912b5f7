#pragma once

#include "service/classroom/modules/Journal.h"

namespace service::classroom {

/// Sends a latecomer the payloads as they were.
class JournalKeeper : public Keeper
{
public:
    explicit JournalKeeper(Session &session, std::size_t most = 50'000) : Keeper(session), journal(most) {}

    void welcome(const Peer &peer) override;

protected:
    Journal journal;
};

}
