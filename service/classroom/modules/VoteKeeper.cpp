/*
 * Takes one submission from each user for a vote or the present card, and records commands and
 * answers by topic. admit sends submissions to submit and the staff's other commands to order,
 * which drops the repeats it knows by their fingerprints and leaves most of the recording to keep.
 * The cards share one topic, so publishing the next clears the last one's answers, and cardId
 * tells them apart.
 */
#include "service/classroom/modules/VoteKeeper.h"

namespace service::classroom {

bool VoteKeeper::admit(const Peer &peer, std::uint32_t, std::string_view payload)
{
    const auto vote = ModulePdu::Decode<VoteCommandPdu>(payload);
    if (!vote)
        return true;
    if (vote->IsSubmission())
        return (peer.isStaff || vote->IsSubmissionOf(peer.userId)) && submit(peer, *vote, payload);
    return peer.isStaff && order(*vote, payload);
}

// The submission itself names what it is for; the payload's id is anything that its sender likes.
bool VoteKeeper::submit(const Peer &peer, const VoteCommandPdu &vote, std::string_view payload)
{
    const XmlDocument document(vote.xml);
    const XmlView command = document.child("module").child("command");
    const bool isOfCard = vote.command == CARD_CMD_SUBMIT || command.attribute("type") == "submit_card";
    const std::string topic = isOfCard ? card : command.attribute("id");
    if (isOfCard && !cardId.empty() && command.attribute("id") != cardId)
        return false; // too late: it would count for the next card
    // The insertion is test and entry in one. Without a command it is not reached, so a malformed
    // submission does not use up the user's turn.
    if (!command || !submitters[topic].insert(peer.userId).second)
        return false;
    journal.add(topic, payload);
    return true;
}

bool VoteKeeper::order(const VoteCommandPdu &vote, std::string_view payload)
{
    // This must be asked before the next line, where orders[vote.id] makes the entry.
    const bool isFirst = !orders.contains(vote.id);
    const bool isNew = orders[vote.id].insert(vote.Fingerprint()).second;
    // A repeat goes on only if its fingerprint is new here and its vote has not been deleted, or a
    // client coming back would revive it.
    if (vote.isRepeat && (!isNew || deleted.contains(vote.id)))
        return false;
    // After a restart the answers may be here before their vote.
    if (vote.isRepeat && isFirst && vote.command == VOTE_CMD_NEW)
        journal.addInFront(vote.id, payload);
    else
        keep(vote, payload);
    return true;
}

void VoteKeeper::keep(const VoteCommandPdu &vote, std::string_view payload)
{
    const std::string topic = vote.IsOfCard() ? card : vote.id;
    // A vote or card that begins anew may be answered again by those who have answered before.
    if (vote.command == VOTE_CMD_NEW || vote.command == CARD_CMD_PUBLISH)
        submitters.erase(topic);
    if (vote.command == CARD_CMD_PUBLISH) {
        cardId = vote.id;
        journal.forget(topic);
    }
    if (vote.command == VOTE_CMD_DEL)
        deleted.insert(topic);
    if (vote.command == VOTE_CMD_DEL || vote.command == CARD_CMD_FINISH)
        journal.end(topic, payload);
    else
        journal.add(topic, payload);
}

}
