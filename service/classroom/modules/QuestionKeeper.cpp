/*
 * Numbers the questions and sends them to everybody, keeping them for those who come later. A
 * question never goes on as its asker sent it: admit hands it to ask, which builds it anew with
 * the next serial, records it and tells the room. Other changes by the staff are recorded as they
 * came, and welcome joins the record into one packed history.
 */
#include "service/classroom/modules/QuestionKeeper.h"

#include "service/classroom/Session.h"

namespace service::classroom {

void QuestionKeeper::welcome(const Peer &peer)
{
    std::string history;
    for (const std::string &payload : journal.payloadsFor(peer))
        history += payload;
    if (!history.empty())
        session.tell(peer.id, ModulePdu::Encode(PackHistory(history)));
}

bool QuestionKeeper::admit(const Peer &peer, std::uint32_t, std::string_view payload)
{
    // With lastSerial at 7, a report of 12 makes the next question 13, while a report of 5 changes
    // nothing.
    if (const auto highest = ModulePdu::Decode<QaMaxSerialPdu>(payload);
        highest && peer.isStaff && highest->serialNumber < INT32_MAX)
        lastSerial = std::max(lastSerial, highest->serialNumber); // of a server before this one
    std::string_view rest = payload;
    const auto change = TakeQaChange(rest);
    if (const auto *const asked = change ? std::get_if<QaQuestionPdu>(&*change) : nullptr) {
        ask(peer, asked->question);
        return false;
    }
    // TakeQaChange leaves in rest what it did not take: of 100 bytes with 20 left, the first 80
    // are kept. welcome strings these pieces together, so nothing may stand between them.
    if (change && peer.isStaff && !std::holds_alternative<QaReplyByTextPdu>(*change))
        journal.add("", payload.substr(0, payload.size() - rest.size()));
    return true;
}

// The first to come sets the switches, whoever he is.
bool QuestionKeeper::isForStaff(const ResourceItem &resource) const { return session.find(resource.type); }

void QuestionKeeper::ask(const Peer &peer, const CQaQuestion &asked)
{
    const ResourceItem *const set = session.find(qaSwitchesResource);
    const std::uint32_t switches = set ? set->id : usualSwitches;
    // The insertion comes last, so that a question refused for its owner or the switches does not
    // use up its id.
    if (asked.ownerId != peer.userId || !(peer.isStaff || switches & QA_ENABLED) || !ids.insert(asked.id).second)
        return;
    const CQaQuestion question{asked.id,
                               asked.content,
                               asked.ownerName,
                               asked.ownerId,
                               ++lastSerial,
                               asked.time,
                               bool(switches & QA_AUTO_PUBLISH),
                               bool(switches & QA_AUTO_PUSH)};
    const std::string payload = ModulePdu::Encode(QaQuestionPdu{{question, peer.id}});
    journal.add("", payload);
    session.tell(session.channelOfAll, payload);
}

}
