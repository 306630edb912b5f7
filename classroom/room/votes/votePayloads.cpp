#include "classroom/room/votes/votePayloads.h"

#include <functional>

std::size_t VoteCommandPdu::Fingerprint() const
{
    return std::hash<std::string>()(ModulePdu::Encode(VoteCommandPdu{command, id, sender, xml}));
}

bool VoteCommandPdu::IsSubmissionOf(UserId user) const
{
    if (!IsSubmission())
        return false;
    const std::function<bool(XmlView)> isHis = [&](XmlView element) {
        return element.number<UserId>("userid", user) == user && !element.has("total")
            && std::ranges::all_of(element.children(), isHis);
    };
    const XmlDocument document(xml);
    return std::ranges::all_of(document.children("module"), isHis);
}
