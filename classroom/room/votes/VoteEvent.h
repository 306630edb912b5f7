#pragma once

#include "classroom/room/base/UserInfo.h"

#include <vector>

/// One choice of a question. Ids that are left empty are made by the module.
struct CVoteAnwser {
    bool isCorrect = false, isSelected = false; // by the own user
    std::uint32_t total = 0;
    std::string id{}, content{};
    std::vector<UserId> users{};
};

struct CVoteQuestion {
    std::uint32_t score = 0, total = 0;
    std::string id{}, content{}, essayAnswer{};
    std::string type{}; // "single", "multi" or "text"
    std::vector<CVoteAnwser> items{};
    std::vector<UserId> users{};
};

struct CVoteGroup {
    bool isForced = false, isPublished = false, isResultPublished = false, isTerminated = false;
    UserId ownerId = 0;
    std::string id{}, theme{};
    std::vector<CVoteQuestion> questions{};
    std::vector<UserId> users{}; // who have submitted
};

/// One chosen item, or the answer to a text question.
struct CVoteResultItem {
    std::string questionId{}, itemId{}, essayAnswer{};
};

enum CardType : std::uint32_t { CARD_SINGLE = 1, CARD_MULTI };

struct CardItem {
    std::uint32_t id = 0;
    std::string text{};
};

struct CardItemResult {
    std::uint32_t count = 0;
    bool isCorrect = false;
};

/// On the main thread. The user is the one who has acted; the own operations on votes are reported too.
class IVoteEvent
{
public:
    virtual void OnVoteJoinConfirm(bool /*isReady*/) {}
    virtual void OnVoteAdd(const CVoteGroup &, UserId) {}
    virtual void OnVoteDelete(const CVoteGroup &, UserId) {}
    virtual void OnVotePublish(const CVoteGroup &, UserId) {}
    virtual void OnVotePublishResult(const CVoteGroup &, UserId) {}
    virtual void OnVoteSubmit(const CVoteGroup &, UserId) {}
    virtual void OnVoteDeadline(const CVoteGroup &, UserId) {}
    virtual void OnVoteThirdUrl(const std::string & /*url*/, UserId /*0 for a received one*/) {}

    /// Of the others only.
    virtual void OnCardPublish(CardType, const std::vector<CardItem> &, std::int32_t /*timeLimit*/) {}
    virtual void OnCardPublishResult(CardType, std::uint32_t /*submissions*/, const std::vector<CardItemResult> &) {}
    virtual void OnCardSubmit(UserId, const std::vector<std::uint32_t> & /*itemIds*/) {}
    virtual void OnCardEnd() {}

protected:
    ~IVoteEvent() = default;
};
