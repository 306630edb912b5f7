#pragma once

#include "classroom/room/base/RoomBase.h"
#include "classroom/room/votes/VoteEvent.h"
#include "classroom/room/votes/votePayloads.h"

/// The one quick question that is put to the room. Only its publisher counts the answers by item.
class AnswerCards
{
public:
    using Ids = std::vector<std::uint32_t>;
    using Sender = std::function<bool(VoteCommand, const std::string &id, const std::string &xml)>;
    AnswerCards(RoomBase &room, Sender send) : room(room), send(std::move(send)) {}

    bool CardPublish(CardType type, const std::vector<CardItem> &items, std::int32_t timeLimit);
    bool CardPublishResult(const Ids &rightItemIds);
    bool CardSubmit(const Ids &itemIds);
    bool CardEnd() { return send(CARD_CMD_FINISH, card.m_currentCardCmdId, ""); }

    void OnCommand(std::uint8_t command, XmlView module);
    /// Whether a command that comes late still concerns the card that is held.
    [[nodiscard]] bool IsConcernedBy(const VoteCommandPdu &payload) const;
    void Forget() { card = {}; }

private:
    struct Counted {
        CardItem item;
        std::uint32_t count = 0;
    };
    struct Card {
        std::string m_currentCardCmdId{}, m_currentCardId{};
        CardType type = CARD_MULTI;
        std::vector<Counted> items{};
        std::uint32_t submissions = 0;
    };

    void OnPublish(XmlView command, XmlView question);
    void OnResult(XmlView question);
    void OnSubmit(UserId user, XmlView question);

    [[nodiscard]] bool HasCard() const;
    [[nodiscard]] XmlElement CommandElement(const char *type) const;
    [[nodiscard]] XmlElement QuestionElement() const;
    bool Publish(VoteCommand command, const XmlElement &element);

    RoomBase &room;
    const Sender send;
    Card card;
};
