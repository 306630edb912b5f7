#pragma once

#include "classroom/room/votes/votePayloads.h"
#include "service/classroom/modules/JournalKeeper.h"

#include <map>
#include <set>

namespace service::classroom {

/// Everybody submits once, to a vote as to a card. Of the repeats of one who is back, only the lost ones go on.
class VoteKeeper final : public JournalKeeper
{
public:
    using JournalKeeper::JournalKeeper;

    bool admit(const Peer &peer, std::uint32_t, std::string_view payload) override;
    bool isForStaff(const ResourceItem &resource) const override { return resource.type == importedTemplatesResource; }

private:
    bool submit(const Peer &peer, const VoteCommandPdu &vote, std::string_view payload);
    bool order(const VoteCommandPdu &vote, std::string_view payload);
    void keep(const VoteCommandPdu &vote, std::string_view payload);

    const std::string card{'\0'}; // a topic that no vote has
    std::string cardId;
    std::map<std::string, std::set<UserId>> submitters;
    std::map<std::string, std::set<std::size_t>> orders; // their fingerprints, by the id of the vote or card
    std::set<std::string> deleted;
};

}
