/*
 * Declares the module that sends question and answer payloads, keeps the list they build up and
 * tells the sinks of changes, with incoming data led through QaReader to ProcessData.
 */
#pragma once

#include "classroom/room/base/ModuleBase.h"
#include "classroom/room/questions/QaReader.h"
#include "classroom/room/questions/QuestionList.h"
#include "classroom/room/web/IWebServiceAccess.h"

/// Questions and answers. The operations only send: the list changes when the payload comes back.
class ModuleQa final : public ModuleBase
{
public:
    static constexpr SessionType sessionType = SESSION_QA;
    using ModuleBase::ModuleBase;
    using Id = const std::string &;

    bool AddQuestion(const std::string &content);
    bool AddAnswer(Id id, const std::string &content);
    bool Publish(Id id, bool publish);
    bool Push2Panelist(Id id) { return Command(id, QaCommandPdu::QA_CMD_PUSH_PANELIST); }
    bool Assign2Panelist(Id id, UserId user);
    bool SetReplyByVoice(Id id, bool isWanted);
    bool NowReplyingByVoice(Id id, bool isReplying);
    bool NowReplyingByText(Id id, std::uint32_t duration);
    bool SetState(bool autoPush, bool autoPublish, bool isEnabled);

    /// Null when it is not held.
    [[nodiscard]] const CQaQuestion *QueryQuestionById(Id id) { return questions.Find(id); }
    [[nodiscard]] const CQaQuestion *QueryQuestionBySerialNumber(std::uint32_t number) const
    {
        return questions.FindBySerialNumber(number);
    }

private:
    void OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given) override;
    void OnUpdateResource(const MeetingResourceUpdates &updates) override;
    void OnData(std::uint32_t flags, UserId sender, std::string_view data) override;
    void ProcessData(UserId attendee, const QaChange &change);

    void Start();
    bool ReadSwitches();
    void TellSwitches();
    // `number` and `text` depend on the command: user id and name for an assignment, 0 or 1 and
    // XML for the voice commands.
    bool Command(Id id, std::uint8_t command, std::int64_t number = 0, const std::string &text = {});
    // The Query methods answer from the list at any time; this one also demands a ready session,
    // so the operations resting on it fail before sending.
    [[nodiscard]] const CQaQuestion *Held(Id id) { return IsReady() ? QueryQuestionById(id) : nullptr; }

    std::int32_t switches = usualSwitches;
    QuestionList questions;
    // Null until Start finds a push URL; AddAnswer reports the answer only when it exists.
    std::unique_ptr<IWebServiceAccess> web;
    // Declared last and so destroyed first, while the members that ProcessData uses still exist.
    QaReader reader{[this](UserId sender, const QaChange &change) { ProcessData(sender, change); }};
};

/// With 1 the questions from before the own arrival are dropped. It outlives the routine.
void RoutineSetQaHistoryMode(int mode);
