#include "app/homework/list/HomeWorkListViewController.h"

#include "app/basicdata/CFReadlocData.h"
#include "app/basicdata/XGDropListView.h"
#include "app/common/VUDFileHelper.h"
#include "app/homework/answer/XGHomeworkScrollVC.h"
#include "app/homework/list/HomeWorkListViewCell.h"
#include "app/homework/list/HomeworkDetail.h"
#include "app/homework/papers/PaperDownload.h"
#include "app/net/PagedList.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Notifications.h"
#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/PageDots.h"
#include "platform/ui/controls/SearchBar.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Steps.h"

namespace {

constexpr int sizeNum = 5;
constexpr int searchHeight = 49;
constexpr int rowHeight = 122;
constexpr int guidePages = 4;
constexpr char loading[] = "数据加载中...";

// The subjects that homework may have: the combined ones are papers of their own.
QVariantList subjects()
{
    QVariantList subjects;
    for (const QVariant &section : CFReadlocData::getArrayBasicDataWithFileName("Subject"))
        for (const QVariant &subject : section.toMap()["content"].toList())
            if (const QString name = subject.toMap()["Subject"].toString(); name != "高中理综" && name != "高中文综")
                subjects.append(subject);
    return subjects;
}

}

void HomeWorkListViewController::viewDidLoad()
{
    setTitle("我的作业");
    setBackground(theme::background);
    if (settings().contains("homeGaide"))
        return loadbasdUIAndData();
    settings().set("homeGaide", "one");
    loadGuideView();
}

void HomeWorkListViewController::loadGuideView()
{
    setBarHidden(true);
    auto *guide = new PictureView("homeGaide0", this);
    place(guide, [this] { return rect(); });
    place(new Label(text("homework.guide"),
                    {.size = theme::detail, .colour = theme::white, .alignment = Qt::AlignCenter}, guide),
          {0, 490, 320, 22});
    auto *dots = new PageDots(guide);
    dots->setCount(guidePages);
    dots->setColours(theme::white, QColor(255, 255, 255, 110));
    place(dots, {0, 516, 320, 20});
    const auto next = [=, this] {
        if (++tapCount < guidePages) {
            dots->setCurrent(tapCount);
            return guide->setPicture(QString("homeGaide%1").arg(tapCount));
        }
        guide->hide();
        setBarHidden(false);
        loadbasdUIAndData();
    };
    onTap(guide, next);
    onKey(guide, Qt::Key_Space, next);
    onKey(guide, Qt::Key_Return, next);
    guide->setFocus();
}

void HomeWorkListViewController::loadbasdUIAndData()
{
    setRightItem({.text = "筛选", .tapped = [this] { navigtionBarRightDidTap(); }});
    addSearch();
    addList();
    loadListData();
}

void HomeWorkListViewController::addSearch()
{
    auto *bar = new SearchBar("搜索", this);
    bar->setGround(theme::white);
    place(bar, [this] { return QRect(0, 0, width(), searchHeight); });
    connect(bar, &SearchBar::searched, this, &HomeWorkListViewController::search);
    connect(bar, &SearchBar::cancelled, this, [this] { search({}); });
}

void HomeWorkListViewController::addList()
{
    const auto fetch = [this](int page, int size, const Completion &done) {
        api().getHomeWorkListWithWork_name(search_name, page, size, subjectID, done);
    };
    list = new PagedList(sizeNum, fetch, this);
    place(list, [this] { return rect().adjusted(0, searchHeight, 0, 0); });
    list->setLook({.ground = theme::background, .row = theme::background, .lines = false, .highlights = false});
    list->rowsOfReply = [](const Reply &reply) -> std::optional<QVariantList> {
        const QVariantList rows = reply["success_response"].toList();
        return rows.isEmpty() && !reply.isAccepted() ? std::nullopt : std::optional(rows);
    };
    connect(&Notifications::instance(), &Notifications::refreshDataList, list, &PagedList::startOver);
    list->rowHeight = [](int) { return rowHeight; };
    list->showRows<HomeWorkListViewCell>([this](int row, HomeWorkListViewCell &cell) {
        cell.setupCell(homeworkAt(row));
        cell.homeworkButtonTapAction = [this, row] { openAsItIsNow(homeworkAt(row)); };
        cell.downLoadButtonTapAction = [this, row] { downLoadWithModel(homeworkAt(row), *this); };
    });
}

CommonModel HomeWorkListViewController::homeworkAt(int row) const
{
    return CommonModel::initWithHomeWorkItem(list->entry(row));
}

void HomeWorkListViewController::loadListData()
{
    const bool isNarrowed = subjectID != 0 || !search_name.isEmpty();
    list->setEmptyNote("nodata_homework",
                       isNarrowed ? text("homework.noneFound") : "您当前还没有收到作业\n请联系老师布置哦~");
    list->startOver();
}

void HomeWorkListViewController::search(const QString &name)
{
    search_name = name;
    loadListData();
}

void HomeWorkListViewController::navigtionBarRightDidTap()
{
    if (xgDropListView)
        xgDropListView->dismissFloatView();
    xgDropListView = new XGDropListView(subjects());
    connect(xgDropListView, &XGDropListView::chosen, this, &HomeWorkListViewController::chooseSubject);
    xgDropListView->showInView(this);
}

void HomeWorkListViewController::chooseSubject(const QString &name, qint64 id)
{
    setRightItem({.text = name, .tapped = [this] { navigtionBarRightDidTap(); }});
    subjectID = id;
    loadListData();
}

// Another client may have saved a draft since the list came, which an empty homework would replace, or handed it in.
void HomeWorkListViewController::openAsItIsNow(const CommonModel &shown)
{
    if (stateOf(shown) == HomeworkState::Corrected) // and stays so
        return open(shown);
    hints::showProgress(loading, this);
    askForState(shown, this, [=, this](const std::optional<CommonModel> &now, const Reply &reply) {
        hints::endProgress(this);
        if (!now && !reply.isAccepted())
            return api().showProgressHUDWith(reply);
        const CommonModel homework = now.value_or(shown);
        if (stateOf(homework) != stateOf(shown))
            emit Notifications::instance().refreshDataList();
        open(homework);
    });
}

void HomeWorkListViewController::open(const CommonModel &homework)
{
    switch (stateOf(homework)) {
    case HomeworkState::Open: return answerQuestionWithModel(homework);
    case HomeworkState::Draft: return tempHomeWorkWithModel(homework);
    case HomeworkState::Corrected: return yulanHomework(homework);
    case HomeworkState::HandedIn: return hints::showText(text("answers.handedIn"));
    case HomeworkState::Unknown: break;
    }
}

void HomeWorkListViewController::answerQuestionWithModel(const CommonModel &homework)
{
    loadDetail(homework, "1",
               [=, this](const QJsonObject &results) { showPager(homework, homeworkdetail::questions(results)); });
}

void HomeWorkListViewController::tempHomeWorkWithModel(const CommonModel &homework)
{
    loadDetail(homework, "2",
               [=, this](const QJsonObject &results) { showPager(homework, homeworkdetail::draft(results)); });
}

void HomeWorkListViewController::yulanHomework(const CommonModel &homework)
{
    loadDetail(homework, "3", [this](const QJsonObject &results) {
        Correction correction = homeworkdetail::correction(results);
        if (correction.quesArray.empty())
            return hints::showError(text("homework.empty"));
        goOn(*this, new XGLookCorrectionVC(std::move(correction)));
    });
}

void HomeWorkListViewController::loadDetail(const CommonModel &homework, const QString &mode,
                                            std::function<void(const QJsonObject &)> show)
{
    hints::showProgress(mode == "1" ? loading : "正在加载中...", this);
    const auto answered = [this, show = std::move(show)](const Reply &reply) {
        hints::endProgress(this);
        if (reply.isAccepted())
            show(reply.response["results"].toObject());
        else if (reply.isSuccess())
            api().showProgressHUDWith(reply);
    };
    api().getHomeworkDetailWithHomeworkID(homework.homework_ID, mode, {this, answered});
}

void HomeWorkListViewController::showPager(const CommonModel &homework, std::vector<XGQuestionModel> questions)
{
    if (questions.empty())
        return hints::showError(text("homework.empty"));
    // A notice may have led here from the homework itself. Opened twice, its older answers could replace the newer.
    const QList<ViewController *> &screens = navigation()->screens();
    const auto open = std::ranges::find_if(screens, [&](ViewController *screen) {
        const auto *pager = qobject_cast<XGHomeworkScrollVC *>(screen);
        return pager && pager->homework.homework_ID == homework.homework_ID;
    });
    if (open == screens.end())
        goOn(*this, new XGHomeworkScrollVC(homework, std::move(questions)));
    else if (open - screens.begin() < screens.indexOf(this))
        goBackTo(open - screens.begin(), *this);
}
