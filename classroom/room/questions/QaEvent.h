#pragma once

#include "classroom/room/base/UserInfo.h"

#include <vector>

struct CQaAnswer {
    std::string id{}, content{}, ownerName{};
    UserId ownerId = 0;
    std::uint32_t time = 0; // seconds since 1970
};

enum QaVoice : std::uint8_t { QA_VOICE_WANTED = 1, QA_VOICE_REPLIED = 2, QA_VOICE_REPLYING = 4 };

struct CQaQuestion {
    std::string id{}, content{}, ownerName{};
    UserId ownerId = 0;
    std::uint32_t serialNumber = 0xFFFFFFFF; // given by the server
    std::uint32_t time = 0;
    bool isPublished = false, isAssignedToPanelist = false;
    UserId assignedUserId = 0;
    std::string assignedUserName{};
    std::vector<CQaAnswer> answers{};
    std::uint8_t m_bTaggedAudio = 0; // of QaVoice
};

enum QaStatus : int {
    QA_QUESTION_ADDED, // it replaces one with the same id
    QA_ANSWER_ADDED,
    QA_PUBLISHED,
    QA_PUBLISH_CANCELLED,
    QA_PUSHED_TO_PANELIST,
    QA_ASSIGNED_TO_PANELIST,
    QA_REPLY_BY_VOICE,
    QA_REPLYING_BY_VOICE,
    QA_REPLYING_BY_TEXT,
};

/// On the main thread. The question is the module's, to be read during the call.
class IQaEvent
{
public:
    virtual void OnQaJoinConfirm(bool /*isReady*/) {}
    virtual void OnQaSetting(bool /*autoPush*/, bool /*autoPublish*/, bool /*isEnabled*/) {}
    virtual void OnQaQuestion(const CQaQuestion &, QaStatus) {}

protected:
    ~IQaEvent() = default;
};
