#pragma once

#include "platform/ui/screens/ViewController.h"

class PagedList;
class Reply;

/// A question with the teachers' answers, to read. An answer may point to a micro-lecture.
class XGMyQuesDetailVC : public ViewController
{
    Q_OBJECT

public:
    explicit XGMyQuesDetailVC(qint64 id) : id(id) {}

    void viewDidLoad() override;

private:
    void showQuestion(const Reply &reply);
    void getWkUrlWith(const QString &wk_url);

    const qint64 id;
    PagedList *list = nullptr;
};

using XGQuestionDetailVC = XGMyQuesDetailVC;
