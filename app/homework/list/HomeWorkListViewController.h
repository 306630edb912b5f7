#pragma once

#include "app/common/CommonModel.h"
#include "app/homework/question/XGQuestionModel.h"
#include "platform/ui/screens/ViewController.h"

class PagedList;
class XGDropListView;

/// The homework that teachers have given the student, a page at a time, by subject and by name. From here a homework is
/// answered, its correction read, and its paper downloaded.
class HomeWorkListViewController : public ViewController
{
    Q_OBJECT

public:
    /// Starts with a guide the first time that a student comes here.
    void viewDidLoad() override;

private:
    void loadGuideView();
    void loadbasdUIAndData();
    void addSearch();
    void addList();

    void loadListData();
    void search(const QString &name);
    void navigtionBarRightDidTap();
    void chooseSubject(const QString &name, qint64 id);

    CommonModel homeworkAt(int row) const;
    void openAsItIsNow(const CommonModel &shown);
    void open(const CommonModel &homework);
    void answerQuestionWithModel(const CommonModel &homework);
    void tempHomeWorkWithModel(const CommonModel &homework);
    void yulanHomework(const CommonModel &homework);
    void loadDetail(const CommonModel &homework, const QString &mode, std::function<void(const QJsonObject &)> show);
    void showPager(const CommonModel &homework, std::vector<XGQuestionModel> questions);

    PagedList *list = nullptr;
    QPointer<XGDropListView> xgDropListView;
    qint64 subjectID = 0;
    QString search_name;
    int tapCount = 0; // on the guide
};
