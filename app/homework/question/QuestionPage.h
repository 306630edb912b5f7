#pragma once

#include "app/homework/question/TemplatePage.h"
#include "app/homework/question/XGQuestionModel.h"

class QTimer;

/// One question to answer, drawn by the page "lianyuce.html". Each answer is in the question's model as soon as the
/// student gives it. What a page cannot do itself, such as taking a photo, it asks of its screen by signals.
class QuestionPage : public TemplatePage
{
    Q_OBJECT

public:
    explicit QuestionPage(XGQuestionModel &question, QWidget *parent = nullptr);

    /// Where the page finds the picture of an answer: its path or address. Unset: as the answer has it.
    std::function<QString(const XGQuesAnswerModel &answer)> pictureOf;

    /// The student has a new picture for an answer.
    void saveCanvas(const QString &id, const QString &path, int source);

    /// Answers reach the model a moment after they were given. This waits for the last of them, and tells whether all
    /// have come: a page that no longer answers, or that ends, may hold another. Only while the asker lives.
    void finishAnswers(QObject *asker, const std::function<void(bool hasAll)> &done);

    /// A page that waits beside the one that is seen takes no keys and plays nothing.
    void setSeen(bool isSeen);

    /// The mouse is over something that has its own use for a drag, such as a text to select.
    bool wantsDrag() const { return isOverControl; }

signals:
    void answered(const XGQuesAnswerModel &answer);

    /// The question needs nothing more: its only choice is made.
    void hasAnswerFinish();

    /// The mode "1" goes on with the picture that the answer has.
    void useCanvasWithQuesID(const QString &id, const QString &mode);
    void usePhotoWithQuesID(const QString &id);
    void lookPicWithQuesID(const QString &id, const QString &kind);
    void showWkList();

    /// A finger on a touch screen asks for the next question (1) or the one before (-1). The browser keeps such
    /// touches from the views around it.
    void swiped(int step);

private:
    void takeReport(const QString &query) override;
    QJsonObject pageData() const override;
    void take(const QString &report);
    void endOnceAllIsTold(QTimer *patience, const std::function<void(bool)> &done);

    XGQuestionModel &question;
    bool isOverControl = false;
};
