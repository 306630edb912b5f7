#include "classroom/ui/facade/BKConverter.h"

namespace BKConverter {
namespace {

const QStringList questionTypes{"single", "multi", "text"};

QList<qint64> usersOf(const std::vector<UserId> &users) { return {users.begin(), users.end()}; }

std::vector<UserId> usersOf(const QList<qint64> &users) { return {users.begin(), users.end()}; }

BKInvestigationOption convertFromVoteAnswer(const CVoteAnwser &item)
{
    return {textOf(item.id), textOf(item.content), item.isCorrect, item.isSelected, item.total, usersOf(item.users)};
}

CVoteAnwser convertFromInvestigationOption(const BKInvestigationOption &option)
{
    return {.isCorrect = option.isCorrectItem,
            .isSelected = option.isSelected,
            .total = quint32(option.totalSumOfUsers),
            .id = option.ID.toStdString(),
            .content = option.content.toStdString(),
            .users = usersOf(option.users)};
}

BKInvestigationQuestion convertFromVoteQuestion(const CVoteQuestion &question)
{
    const qsizetype type = questionTypes.indexOf(textOf(question.type));
    return {.ID = textOf(question.id),
            .content = textOf(question.content),
            .essayAnswer = textOf(question.essayAnswer),
            .questionType = BKInvestigationQuestion::Type(std::max<qsizetype>(type, 0)),
            .options = convertAll(question.items, convertFromVoteAnswer),
            .totalSumOfUsers = question.total,
            .users = usersOf(question.users),
            .score = question.score};
}

CVoteQuestion convertFromInvestigationQuestion(const BKInvestigationQuestion &question)
{
    return {.score = quint32(question.score),
            .total = quint32(question.totalSumOfUsers),
            .id = question.ID.toStdString(),
            .content = question.content.toStdString(),
            .essayAnswer = question.essayAnswer.toStdString(),
            .type = questionTypes.value(qsizetype(question.questionType)).toStdString(),
            .items = convertAll<std::vector>(question.options, convertFromInvestigationOption),
            .users = usersOf(question.users)};
}

}

BKInvestigation convertFromVoteGroup(const CVoteGroup &vote)
{
    return {.ID = textOf(vote.id),
            .ownerID = vote.ownerId,
            .theme = textOf(vote.theme),
            .isForce = vote.isForced,
            .isPublished = vote.isPublished,
            .isResultPublished = vote.isResultPublished,
            .hasTerminated = vote.isTerminated,
            .users = usersOf(vote.users),
            .questions = convertAll(vote.questions, convertFromVoteQuestion)};
}

CVoteGroup convertFromInvestigation(const BKInvestigation &vote)
{
    return {.isForced = vote.isForce,
            .isPublished = vote.isPublished,
            .isResultPublished = vote.isResultPublished,
            .isTerminated = vote.hasTerminated,
            .ownerId = vote.ownerID,
            .id = vote.ID.toStdString(),
            .theme = vote.theme.toStdString(),
            .questions = convertAll<std::vector>(vote.questions, convertFromInvestigationQuestion),
            .users = usersOf(vote.users)};
}

CVoteResultItem convertFromInvestigationMyAnswer(const BKInvestigationMyAnswer &answer)
{
    return {answer.questionID.toStdString(), answer.optionID.toStdString(), answer.essayAnswer.toStdString()};
}

BKInvestigationMyAnswer convertFromVoteResultItem(const CVoteResultItem &item)
{
    return {textOf(item.questionId), textOf(item.itemId), textOf(item.essayAnswer)};
}

}
