#include "classroom/room/votes/votePayloads.h"

std::size_t VoteCommandPdu::Fingerprint() const
{
    return std::hash<std::string>()(ModulePdu::Encode(VoteCommandPdu{command, id, sender, xml}));
}

bool VoteCommandPdu::IsSubmissionOf(UserId user) const
{
    if (!IsSubmission())
        return false;
    const auto namesHim = [&](XmlView element) { return element.number<UserId>("userid", user) == user; };
    const XmlDocument document(xml);
    return std::ranges::all_of(document.children("module"), [&](XmlView module) {
        return namesHim(module) && std::ranges::all_of(module.children("command"), namesHim);
    });
}
