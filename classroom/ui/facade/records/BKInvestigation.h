#pragma once

#include <QList>
#include <QString>

struct BKInvestigationOption {
    QString ID = {};
    QString content = {};
    bool isCorrectItem = false;
    bool isSelected = false;
    quint64 totalSumOfUsers = 0;
    QList<qint64> users = {}; // who chose it
};

struct BKInvestigationQuestion {
    enum Type : quint64 { SingleChoice, MultipleChoice, Essay };

    QString ID = {};
    QString content = {};
    QString essayAnswer = {};
    Type questionType = SingleChoice;
    QList<BKInvestigationOption> options = {};
    quint64 totalSumOfUsers = 0;
    QList<qint64> users = {}; // who answered it
    quint64 score = 0;
};

/// A vote: questions that the host puts to everybody.
struct BKInvestigation {
    QString ID = {};
    qint64 ownerID = 0;
    QString theme = {};
    bool isForce = false; // everybody must answer
    bool isPublished = false;
    bool isResultPublished = false;
    bool hasTerminated = false;
    QList<qint64> users = {}; // who has submitted
    QList<BKInvestigationQuestion> questions = {};
    bool isHaveAnswer = false; // for the application's own use
};

struct BKInvestigationMyAnswer {
    QString questionID = {}, optionID = {}, essayAnswer = {};
};

/// An answer card is a single question with numbered items.
enum class BKCardType { SingleChoice = 1, MultipleChoice };

struct BKCardAnswerInfo {
    qint32 choosedNum = 0;
    bool isRigth = false;
};
