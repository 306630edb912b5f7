/*
 * Applies the decoded payloads to the room's questions, one at a time. Apply picks the On overload
 * for the payload's type; the overload looks its question up, changes it where needed and returns
 * it with the status to report. The list keeps the order of arrival and the map leads from an id
 * to a place in that list, so the two must always change together.
 */
#include "classroom/room/questions/QuestionList.h"

namespace {

// Each character is replaced on its own: "a\tb\r\nc" becomes "a  b  c", as the tab gives two
// spaces and the CR and LF one each.
std::string inOneLine(std::string_view text)
{
    std::string line;
    for (const char letter : text)
        if (letter == '\t')
            line += "  ";
        else
            line += letter == '\r' || letter == '\n' ? ' ' : letter;
    return line;
}

} // namespace

QuestionList::Outcome QuestionList::Apply(const QaChange &change)
{
    return std::visit([this](const auto &payload) { return On(payload); }, change);
}

void QuestionList::Clear()
{
    places.clear();
    questions.clear();
}

CQaQuestion *QuestionList::Find(const std::string &id)
{
    const auto found = places.find(id);
    return found != places.end() ? &*found->second : nullptr;
}

const CQaQuestion *QuestionList::FindBySerialNumber(std::uint32_t number) const
{
    const auto found = std::ranges::find(questions, number, &CQaQuestion::serialNumber);
    return found != questions.end() ? &*found : nullptr;
}

QuestionList::Outcome QuestionList::On(const QaQuestionPdu &payload)
{
    // A question that comes again replaces the former one, whose answers go with it, and moves to
    // the end. The map entry is extracted first, so no iterator to the erased element stays
    // behind.
    if (const auto former = places.extract(payload.question.id))
        questions.erase(former.mapped());
    CQaQuestion &question = *(places[payload.question.id] = questions.insert(questions.end(), payload.question));
    question.content = inOneLine(question.content);
    // Any value but zero is stored as 1, so a 6 from the wire sets no further bits in a field that
    // the commands below treat as bits.
    question.m_bTaggedAudio = question.m_bTaggedAudio != 0;
    return {&question, QA_QUESTION_ADDED};
}

QuestionList::Outcome QuestionList::On(const QaAnswerPdu &payload)
{
    CQaQuestion *const question = Find(payload.body.question.id);
    if (question) {
        // An answer with a known id is replaced, not doubled, and becomes the last one.
        std::erase_if(question->answers, [&](const CQaAnswer &each) { return each.id == payload.answer.id; });
        question->answers.emplace_back(payload.answer).content = inOneLine(payload.answer.content);
    }
    return {question, QA_ANSWER_ADDED};
}

QuestionList::Outcome QuestionList::On(const QaPublishPdu &payload)
{
    CQaQuestion *const question = Find(payload.body.question.id);
    if (question)
        question->isPublished = true;
    return {question, QA_PUBLISHED};
}

QuestionList::Outcome QuestionList::On(const QaCommandPdu &payload)
{
    CQaQuestion *const question = Find(payload.questionId);
    if (!question)
        return {};
    std::uint8_t &voice = question->m_bTaggedAudio;
    switch (payload.command) {
    case QaCommandPdu::QA_CMD_CANCEL_PUBLISH: question->isPublished = false; return {question, QA_PUBLISH_CANCELLED};
    case QaCommandPdu::QA_CMD_PUSH_PANELIST:
        question->isAssignedToPanelist = true;
        return {question, QA_PUSHED_TO_PANELIST};
    case QaCommandPdu::QA_CMD_TAG_AUDIO:
        voice = (voice & ~QA_VOICE_WANTED) | (payload.m_numParam == 1 ? QA_VOICE_WANTED : 0);
        return {question, QA_REPLY_BY_VOICE};
    case QaCommandPdu::QA_CMD_ASSIGN_PANELIST:
        question->assignedUserId = payload.m_numParam;
        question->assignedUserName = payload.text;
        return {question, QA_ASSIGNED_TO_PANELIST};
    case QaCommandPdu::QA_CMD_HIGHLIGHT:
        // Only the wanted bit is kept, so that replying and replied replace each other.
        voice = (voice & QA_VOICE_WANTED) | (payload.m_numParam == 1 ? QA_VOICE_REPLIED : QA_VOICE_REPLYING);
        return {question, QA_REPLYING_BY_VOICE};
    default: return {};
    }
}

QuestionList::Outcome QuestionList::On(const QaReplyByTextPdu &payload)
{
    return {FindBySerialNumber(payload.serialNumber), QA_REPLYING_BY_TEXT};
}
