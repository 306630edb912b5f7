/*
 * Replaces the base's welcome, which sends entries one by one, with one of its own, over a journal
 * limited to 100 entries.
 */
#pragma once

#include "service/classroom/modules/JournalKeeper.h"

namespace service::classroom {

/// The last hundred public messages.
class ChatKeeper final : public JournalKeeper
{
public:
    explicit ChatKeeper(Session &session) : JournalKeeper(session, 100) {}

    void welcome(const Peer &peer) override;
    bool admit(const Peer &peer, std::uint32_t destination, std::string_view xml) override;
    bool isForStaff(const ResourceItem &resource) const override;
};

}
