#pragma once

#include "app/homework/question/ParserModel.h"

#include <QJsonObject>

#include <functional>

/// A student's answer to a question or sub-question, and what the teacher made of it.
struct XGQuesAnswerModel {
    QString ID = {};            // of the question or sub-question; one without gets a name of its own here
    QString answer = {};        // the letters of a choice, else what the student wrote
    QString answer_pic = {};    // its address; until it is uploaded, its path among the answer pictures
    QString answerPicFrom = {}; // "1" drawn on the scratch paper, "2" photographed
    QString answer_voi = {};
    QString judging = {};
    QString judging_pic = {};
    QString judging_voi = {};
    QString examResult = {}; // "1" right, "2" wrong, "0" left out, "3" left out in a corrected homework
    QString ch_score = {};
};

struct XGSubQuestionModel {
    QString questionID;
    QString subTitle;
    QStringList subOptions;
    bool subIsChoose = false;
    bool subIsManyChoose = false;
    QString subAnswer; // the right one
    QString subParse;
    XGQuesAnswerModel subAnswerModel;
};

/// One question of the service's question bank, with the student's answers to it. Titles, options, right answers and
/// analyses are HTML, as the service sends them; the right answer to a choice is its letters, such as "A,C".
struct XGQuestionModel {
    /// A question that the service no longer has comes as an item without content; it makes an empty question.
    static XGQuestionModel initWithItem(const QJsonObject &item);

    bool isGone() const { return content.quesTitle.isEmpty() && content.elementContent.empty(); }

    /// Whether the sub-questions are answered, not the question: the service counts some, and has sent them too.
    bool haveChild() const { return quesSubNum > 0 && !subQuesArray.empty(); }

    /// Whether the question itself is answered by choosing among options.
    bool hasOptions() const { return !quesOptions.isEmpty(); }

    /// The answers that count: one for each sub-question, else the question's own.
    std::vector<XGQuesAnswerModel *> answers();

    /// Null when no sub-question has the id. A question without sub-questions has one answer, whatever the id.
    XGQuesAnswerModel *answerTo(const QString &id);

    /// A value of each answer with its id, as they travel together: "5001.A,5002.".
    QString pairs(const std::function<QString(const XGQuesAnswerModel &)> &value) const;

    /// Keeps an answer, and judges it when it is a choice.
    void setAnswer(const QString &id, const QString &answer);

    QJsonObject item;              // as it came
    ChoiceModelSecondStep content; // what it holds, as its pages show it

    QString questionID;
    QString quesTitle;
    QString quesText; // the title as plain text, for lists
    QString quesType;
    QString quesSubject;
    qint64 quesSubjectID = 0;
    QString origKeyID;
    QString origKeyCascadeID;
    QString createdAt;
    QString difficulty;
    qint64 quesSubNum = 0;
    bool isCollection = false;
    bool isParsing = false; // shown with its analysis
    bool isChoose = false;  // there are options, be it in a sub-question
    int scrollPosition = 0; // of its page, which is made anew each time that the student comes back
    std::vector<XGSubQuestionModel> subQuesArray;

    // Of a question without sub-questions
    QStringList quesOptions;
    bool isManyChoose = false;
    QString quesAnswer; // the right one
    QString quesParse;
    XGQuesAnswerModel quesAnswerModel;
};

/// The letters in the right answer to a choice, such as "A,C", in the case in which they stand there.
[[nodiscard]] QString rightLetters(const ChoiceModelForthStep &choice);

/// A choice is right when it has all the right letters and no other, in any order.
[[nodiscard]] bool isRightChoice(const QString &answer, const QString &right);
