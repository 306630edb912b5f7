#pragma once

#include "app/homework/question/XGQuestionModel.h"
#include "platform/ui/ViewController.h"

/// Answering a homework: a page for each question, and a way to save a draft or to submit.
class XGHomeworkScrollVC : public ViewController
{
    Q_OBJECT

public:
    /// The questions hold the answers given so far, if any.
    XGHomeworkScrollVC(const QString &homeworkID, const QString &subjectID, std::vector<XGQuestionModel> questions);

    void viewDidLoad() override;

signals:
    /// The service has accepted a draft or the submission.
    void refreshDataList();

private:
    QString homeworkID;
    QString subjectID;
    std::vector<XGQuestionModel> quesArray;
};
