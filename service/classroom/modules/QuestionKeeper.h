#pragma once

#include "classroom/room/questions/qaPayloads.h"
#include "service/classroom/modules/JournalKeeper.h"

#include <set>

namespace service::classroom {

/// Numbers the questions. Everybody gets all of them; what he shows is his own affair.
class QuestionKeeper final : public JournalKeeper
{
public:
    using JournalKeeper::JournalKeeper;

    void welcome(const Peer &peer) override;
    bool admit(const Peer &peer, std::uint32_t, std::string_view payload) override;

    bool isForStaff(const ResourceItem &resource) const override;

private:
    void ask(const Peer &peer, const CQaQuestion &asked);

    std::set<std::string> ids;
    std::uint32_t lastSerial = 0;
};

}
