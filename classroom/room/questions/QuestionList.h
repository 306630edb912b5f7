#pragma once

#include "classroom/room/questions/qaPayloads.h"

#include <list>
#include <unordered_map>

/// The questions of the room in the order of their coming, and what the payloads do to them.
class QuestionList
{
public:
    /// No question when nothing has changed.
    struct Outcome {
        const CQaQuestion *question = nullptr;
        QaStatus status = QA_QUESTION_ADDED;
    };

    QuestionList() = default;
    QuestionList(const QuestionList &) = delete;

    Outcome Apply(const QaChange &change);
    void Clear();
    [[nodiscard]] CQaQuestion *Find(const std::string &id);
    [[nodiscard]] const CQaQuestion *FindBySerialNumber(std::uint32_t number) const;
    [[nodiscard]] const std::list<CQaQuestion> &GetAll() const { return questions; }

private:
    Outcome On(const QaQuestionPdu &payload);
    Outcome On(const QaAnswerPdu &payload);
    Outcome On(const QaPublishPdu &payload);
    Outcome On(const QaCommandPdu &payload);
    Outcome On(const QaReplyByTextPdu &payload);

    std::list<CQaQuestion> questions;
    std::unordered_map<std::string, std::list<CQaQuestion>::iterator> places;
};
