#include "app/questions/QuestListViewController.h"

#include "app/common/DateTexts.h"
#include "app/common/TextForm.h"
#include "app/common/views/TwoLineCell.h"
#include "app/net/PagedList.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/questions/NoteViewController.h"
#include "app/questions/XGMyQuesDetailVC.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

void QuestListViewController::viewDidLoad()
{
    setTitle("我的提问");
    if (!whereFrom)
        setRightItem({.text = "我要提问", .tapped = [this] { navigation()->push(new AddQuestViewController); }});
    auto *list = new PagedList(15, std::bind_front(&XGAsyncRequestManager::getProblemListWithPage, &api()), this);
    place(list, [this] { return rect(); });
    list->setEmptyNote("nodata_wenhao", text("questions.none"));
    list->rowHeight = [](int) { return TwoLineCell::rowHeight; };
    list->showRows<TwoLineCell>([list](int row, TwoLineCell &cell) {
        const QVariantMap question = list->entry(row);
        const QString time = question["time"].toString();
        cell.fill(question["content"].toString(),
                  {question["grade_name"].toString() + question["subject_name"].toString(),
                   QString("%1个回答").arg(integerForm(question["answer_num"])),
                   time.isEmpty() ? time : dates::timeStamp(time).section(' ', 0, 0)});
    });
    list->tapped = [=, this](int row) {
        navigation()->push(new XGMyQuesDetailVC(integerForm(list->entry(row)["id"])));
    };
    list->loadFirstPage();
}
