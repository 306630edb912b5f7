#pragma once

#include "app/common/CommonModel.h"
#include "app/homework/answer/HomeworkAnswers.h"
#include "app/net/Farewell.h"
#include "platform/ui/screens/ViewController.h"

class Button;
class PageView;
class QuestionTabs;
class XGHomeworkDetailVC;

/// Answering a homework: a page for each question, and a way to save a draft or to submit.
class XGHomeworkScrollVC : public ViewController
{
    Q_OBJECT

public:
    /// The questions hold the answers given so far, if any.
    XGHomeworkScrollVC(const CommonModel &homework, std::vector<XGQuestionModel> questions);

    void viewDidLoad() override;
    void viewDidAppear() override;

    const CommonModel homework;

private:
    XGHomeworkDetailVC *makePage(int index);
    XGQuestionModel &currQuesModel();
    XGHomeworkDetailVC *page() const;
    void turnTo(int index, bool isByItself = false);
    void finishAnswers(std::function<void(bool hasAll)> done);
    void showQuestion(int index);

    void setCollected(XGQuestionModel &question, bool isCollected);
    void collect();

    void leave();
    void keepAnswers();
    void sendAcitonWithState(HomeworkAnswers::State state);
    void finish(HomeworkAnswers::State state, bool isAccepted, const QString &error);
    void leaveIfOver();

    HomeworkAnswers answers;
    PageView *pages = nullptr;
    std::optional<int> awaited; // the page to turn to once the current one has told all
    QuestionTabs *tabs = nullptr;
    Button *collectButton = nullptr;
    QSet<const XGQuestionModel *> collecting; // or giving back, until the service has answered
    std::optional<StayRunning> sending;       // or keeping the answers
    bool hasFailed = false;                   // to send: what became of the answers is not known for sure
    QString endedLogin;                       // the token with which it has failed, if the login has ended
};
