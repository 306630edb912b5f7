#pragma once

#include <QJsonArray>
#include <QStringList>

#include <vector>

/// What belongs to one sub-question, as HTML. What the question does not have is null.
struct ChoiceModelForthStep {
    QStringList choiceContent;
    QStringList choiceLetters; // of the options, in their order
    QString answerStep;
    QString analysisStep;
};

struct ChoiceModelThirdStep {
    QString elementName; // null when the service has sent no such sub-question
    QString subQuesID;
    QString quesTitle;
    ChoiceModelForthStep forthStep;
};

/// A title with its sub-questions. A question without any has a single one here that only holds what belongs to it.
struct ChoiceModelSecondStep {
    QString quesTitle;
    std::vector<ChoiceModelThirdStep> elementContent;
};

struct ChoiceModelFirstStep {
    std::vector<ChoiceModelSecondStep> contentAry;
};

/// Makes a tree of the flat list of elements in which the service sends a question.
struct ParserModel {
    static ChoiceModelFirstStep parserContentArray(const QJsonArray &elements);
};
