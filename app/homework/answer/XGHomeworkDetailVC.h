#pragma once

#include "app/homework/question/QuestionPage.h"

class HomeworkAnswers;
class ViewController;

/// One question of a homework, which may be answered on scratch paper or with a photo too.
class XGHomeworkDetailVC : public QuestionPage
{
    Q_OBJECT

public:
    /// Other screens open over the given one.
    XGHomeworkDetailVC(XGQuestionModel &question, HomeworkAnswers &answers, ViewController &screen);

private:
    QString picture(const QString &id) const;
    void setPicture(const QString &id, const QImage &picture, int source);
    void draw(const QString &id, bool goesOn);
    void openPaper(const QString &id, const QImage &before);
    void photograph(const QString &id);
    void getWkUrlWith(int index);

    XGQuestionModel &quesModel;
    HomeworkAnswers &answers;
    ViewController &host;
};
