#include "classroom/ui/facade/BKConverter.h"
#include "classroom/ui/facade/Call.h"

using Manager = BKBroadcastManager;
using namespace BKConverter;

// What the students ask

void Manager::setQaHistoryMode(qint64 mode)
{
    logged(QString::number(mode));
    historyMode = mode;
    RoutineSetQaHistoryMode(int(mode));
}

bool Manager::askQuestion(Text question) { return logged().forward(&IRoutine::QaAddQuestion, question); }

bool Manager::answerQuestion(Text questionID, Text answer)
{
    return logged().forward(&IRoutine::QaAddAnswer, questionID, answer);
}

bool Manager::setQuestion(Text questionID, bool publish)
{
    return logged(QString("questionID %1  isPublished: %2").arg(questionID, QString::number(publish)))
        .forward(&IRoutine::QaPublish, questionID, publish);
}

// What they are asked

bool Manager::addInvestigation(const BKInvestigation &vote)
{
    CVoteGroup group = convertFromInvestigation(vote);
    return quiet().forward(&IRoutine::VoteAddGroup, group);
}

bool Manager::deleteInvestigation(Text id) { return quiet().forward(&IRoutine::VoteDelGroup, id); }

bool Manager::publishInvestigation(Text id, bool forceAnswer)
{
    return quiet().forward(&IRoutine::VotePublishGroup, id, forceAnswer);
}

bool Manager::publishInvestigationResult(Text id) { return quiet().forward(&IRoutine::VotePublishResultGroup, id); }

bool Manager::investigationDeadLine(Text id) { return quiet().forward(&IRoutine::VoteDeadlineGroup, id); }

bool Manager::submitInvestigation(Text id, const QList<BKInvestigationMyAnswer> &answers)
{
    return logged(QString("investigationID: %1  answersArrayCount:%2").arg(id, QString::number(answers.size())))
        .forward(&IRoutine::VoteSubmit, id, convertAll<std::vector>(answers, convertFromInvestigationMyAnswer));
}

bool Manager::investigationAddThirdUrl(Text url) { return quiet().forward(&IRoutine::VoteAddThirdURL, url); }

bool Manager::investigationImport(Text votes) { return quiet().forward(&IRoutine::VoteImport, votes); }

bool Manager::investigationExport(QString &votes)
{
    return quiet().forward([&](IRoutine &routine) {
        votes = textOf(routine.VoteExport());
        return true;
    });
}

bool Manager::cardSubmit(const QList<qint32> &items)
{
    return mRoutine && quiet().forward(&IRoutine::CardSubmit, std::vector<std::uint32_t>(items.begin(), items.end()));
}
