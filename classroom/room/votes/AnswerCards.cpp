#include "classroom/room/votes/AnswerCards.h"

namespace {

CardType typeOf(XmlView question) { return question.attribute("type") == "single" ? CARD_SINGLE : CARD_MULTI; }

bool contains(const AnswerCards::Ids &ids, std::uint32_t id) { return std::ranges::find(ids, id) != ids.end(); }

} // namespace

// Sending

bool AnswerCards::CardPublish(CardType type, const std::vector<CardItem> &items, std::int32_t timeLimit)
{
    UC_LOG(Info, "CardPublish, type = " << type << ", items size = " << items.size() << ", timeout = " << timeLimit);
    card = {NewUuid(), NewUuid(), type};
    XmlElement question = QuestionElement();
    for (const CardItem &item : items) {
        card.items.push_back({item});
        question.child(XmlElement("item").attribute("id", item.id).cdata(item.text));
    }
    return Publish(CARD_CMD_PUBLISH, CommandElement("publish_card").attribute("timestamp", timeLimit).child(question));
}

bool AnswerCards::CardPublishResult(const Ids &rightItemIds)
{
    XmlElement question = QuestionElement();
    question.attribute("total", card.submissions);
    for (const auto &[item, count] : card.items) {
        XmlElement element("item");
        element.attribute("id", item.id)
            .attribute("total", count)
            .attribute("correct", contains(rightItemIds, item.id));
        question.child(element.cdata(item.text));
    }
    return HasCard() && Publish(CARD_CMD_PUBLISHRESULT, CommandElement("publish_cardresult").child(question));
}

bool AnswerCards::CardSubmit(const Ids &itemIds)
{
    const auto own = std::uint64_t(room.users.own.userId);
    XmlElement question("question"), module("module");
    question.attribute("id", card.m_currentCardId);
    for (const std::uint32_t id : itemIds)
        question.child(XmlElement("item").attribute("id", id));
    module.attribute("name", "vote").attribute("userid", own).attribute("ver", 3);
    module.child(CommandElement("submit_card").attribute("userid", own).child(question));
    return HasCard() && send(CARD_CMD_SUBMIT, card.m_currentCardCmdId, module.print());
}

bool AnswerCards::HasCard() const
{
    const bool has = !card.m_currentCardCmdId.empty() && !card.m_currentCardId.empty();
    if (!has)
        UC_LOG(Warn, "ModuleVote::CardPublishResult: m_currentCardCmdId or m_currentCardId is empty! this=" << this);
    return has;
}

XmlElement AnswerCards::CommandElement(const char *type) const
{
    return std::move(XmlElement("command").attribute("id", card.m_currentCardCmdId).attribute("type", type));
}

XmlElement AnswerCards::QuestionElement() const
{
    const char *const type = card.type == CARD_SINGLE ? "single" : "multi";
    return std::move(XmlElement("question").attribute("id", card.m_currentCardId).attribute("type", type));
}

bool AnswerCards::Publish(VoteCommand command, const XmlElement &element)
{
    return send(command, card.m_currentCardCmdId,
                XmlElement("module").attribute("name", "vote").attribute("ver", 3).child(element).print());
}

// Receiving

void AnswerCards::OnCommand(std::uint8_t command, XmlView module)
{
    if (command == CARD_CMD_FINISH) {
        card = {};
        return room.sinks.Tell(&IVoteEvent::OnCardEnd);
    }
    const XmlView question = module.child("command").child("question");
    if (question && command == CARD_CMD_PUBLISH)
        OnPublish(module.child("command"), question);
    else if (question && command == CARD_CMD_PUBLISHRESULT)
        OnResult(question);
    else if (question && command == CARD_CMD_SUBMIT)
        OnSubmit(module.number<UserId>("userid"), question);
}

bool AnswerCards::IsConcernedBy(const VoteCommandPdu &payload) const
{
    if (payload.command == CARD_CMD_FINISH)
        return !card.m_currentCardCmdId.empty();
    return payload.command == CARD_CMD_PUBLISH || payload.id == card.m_currentCardCmdId;
}

void AnswerCards::OnPublish(XmlView command, XmlView question)
{
    card.m_currentCardCmdId = command.attribute("id");
    card.m_currentCardId = question.attribute("id");
    card.type = typeOf(question);
    std::vector<CardItem> items;
    for (const XmlView item : question.children("item"))
        items.push_back({item.number<std::uint32_t>("id"), item.text()});
    room.sinks.Tell(&IVoteEvent::OnCardPublish, typeOf(question), items, command.number("timestamp"));
}

void AnswerCards::OnResult(XmlView question)
{
    std::vector<CardItemResult> items;
    for (const XmlView item : question.children("item"))
        items.push_back({item.number<std::uint32_t>("total"), item.attribute("correct") == "true"});
    room.sinks.Tell(&IVoteEvent::OnCardPublishResult, typeOf(question), question.number<std::uint32_t>("total"), items);
}

void AnswerCards::OnSubmit(UserId user, XmlView question)
{
    Ids chosen;
    for (const XmlView item : question.children("item"))
        chosen.push_back(item.number<std::uint32_t>("id"));
    ++card.submissions;
    for (auto &[item, count] : card.items)
        count += contains(chosen, item.id);
    room.sinks.Tell(&IVoteEvent::OnCardSubmit, user, chosen);
}
