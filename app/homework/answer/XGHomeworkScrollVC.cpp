#include "app/homework/answer/XGHomeworkScrollVC.h"

#include "app/common/VUDFileHelper.h"
#include "app/homework/answer/LeavePanel.h"
#include "app/homework/answer/QuestionTabs.h"
#include "app/homework/answer/XGHomeworkDetailVC.h"
#include "app/homework/question/HomeworkState.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Notifications.h"
#include "app/session/Session.h"
#include "platform/base/Texts.h"
#include "platform/ui/Newcomer.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Steps.h"
#include "platform/ui/screens/Window.h"
#include "platform/ui/scrolling/PageView.h"

using State = HomeworkAnswers::State;

namespace {

constexpr int tabsHeight = 49;
constexpr int collectWidth = 100;

}

XGHomeworkScrollVC::XGHomeworkScrollVC(const CommonModel &given, std::vector<XGQuestionModel> questions)
    : homework(given), answers(given.homework_ID, QString::number(given.subject_id), std::move(questions))
{
    setHidesTabBar(true);
    setBackground(theme::lightGrayCustom); // seen beyond the first and the last page
}

void XGHomeworkScrollVC::viewDidLoad()
{
    setLeftItem({.picture = "nav_back", .tapped = [this] { leave(); }});
    setRightItem({.text = "提交", .tapped = [this] { sendAcitonWithState(State::Submitted); }, .isMain = true});
    auto *bar = new QWidget;
    collectButton = new Button({}, {.text = theme::title, .fill = theme::clear, .size = theme::detail}, bar);
    place(collectButton, [bar] { return QRect(bar->width() - collectWidth, 0, collectWidth, bar->height()); });
    connect(collectButton, &Button::clicked, this, &XGHomeworkScrollVC::collect);
    setTitleView(bar);

    const int count = int(answers.questions.size());
    tabs = new QuestionTabs(count, this);
    place(tabs, [this] { return QRect(0, height() - tabsHeight, width(), tabsHeight); });
    connect(tabs, &QuestionTabs::tapped, this, [this](int index) { turnTo(index); });

    pages = new PageView(this);
    pages->pageCount = [count] { return count; };
    pages->makePage = [this](int index) { return makePage(index); };
    pages->mayTurn = [this] { return !page()->wantsDrag(); };
    place(pages, [this] { return rect().adjusted(0, 0, 0, -tabsHeight); });
    connect(pages, &PageView::turned, this, &XGHomeworkScrollVC::showQuestion);
    connect(pages, &PageView::letGo, this, [this] { awaited.reset(); }); // a swipe says anew where to go
    pages->reload();
    showQuestion(0);
}

// Who comes back from another machine must not replace what was answered there: the next visit compares.
void XGHomeworkScrollVC::viewDidAppear()
{
    if (!endedLogin.isEmpty() && endedLogin != settings().text(keys::token))
        keepAnswers();
}

XGHomeworkDetailVC *XGHomeworkScrollVC::makePage(int index)
{
    auto *page = new XGHomeworkDetailVC(answers.questions[index], answers, *this);
    page->setSeen(index == pages->current());
    connect(pages, &PageView::turned, page, [=](int current) { page->setSeen(index == current); });
    connect(page, &QuestionPage::hasAnswerFinish, this, [=, this] {
        if (!awaited && !sending && index == pages->current())
            turnTo(index + 1, true);
    });
    connect(page, &QuestionPage::swiped, this, [=, this](int step) { turnTo(index + step); });
    return page;
}

XGQuestionModel &XGHomeworkScrollVC::currQuesModel() { return answers.questions[pages->current()]; }

XGHomeworkDetailVC *XGHomeworkScrollVC::page() const
{
    return static_cast<XGHomeworkDetailVC *>(pages->pageAt(pages->current()));
}

void XGHomeworkScrollVC::turnTo(int index, bool isByItself)
{
    if (sending || index < 0 || index >= int(answers.questions.size()))
        return;
    awaited = index;
    page()->finishAnswers(this, [=, this](bool hasAll) {
        if (awaited != index)
            return; // the student has gone elsewhere meanwhile, or is sending
        awaited.reset();
        if (!hasAll && !page()->hasNotice()) // one that has crashed has nothing more to tell
            return hints::showError(text("answers.notAllTold"));
        pages->turnTo(index, std::abs(index - pages->current()) == 1);
        if (isByItself) // who corrects the last answer meanwhile gives none to a question that he has not read
            letBeSeen(pages->pageAt(index), true);
    });
}

// The pages beside the one that is seen are asked too: the student may just have come from there.
void XGHomeworkScrollVC::finishAnswers(std::function<void(bool)> done)
{
    awaited.reset();
    sending.emplace(std::chrono::seconds(30));
    pages->turnTo(pages->current(), false); // one that goes on sliding away would be gone before it answers
    for (const int index : {pages->current() - 1, pages->current() + 1})
        if (const QPointer beside = static_cast<QuestionPage *>(pages->pageAt(index)))
            done = [=, this](bool hasAll) {
                if (hasAll && beside)
                    beside->finishAnswers(this, done);
                else
                    done(false);
            };
    page()->finishAnswers(this, done);
}

void XGHomeworkScrollVC::showQuestion(int index)
{
    tabs->setCurrent(index);
    setCollected(currQuesModel(), currQuesModel().isCollection);
}

// The collection

void XGHomeworkScrollVC::setCollected(XGQuestionModel &question, bool isCollected)
{
    question.isCollection = isCollected;
    collectButton->setText(currQuesModel().isCollection ? "取消收藏" : "收藏");
    collectButton->setPicture(currQuesModel().isCollection ? "nav_collection_pressed" : "nav_collection", {22, 22});
}

void XGHomeworkScrollVC::collect()
{
    if (!session::isSignedIn())
        return Alert{.title = text("prompt"),
                     .message = "您还没有登录，登录后才能收藏试题",
                     .buttons = {text("cancel"), "去登录"}}
            .show();
    XGQuestionModel &question = currQuesModel();
    if (collecting.contains(&question))
        return;
    collecting.insert(&question);
    const bool wanted = !question.isCollection;
    const Completion done{this, [=, this, &question](const Reply &reply) {
                              collecting.remove(&question);
                              if (!reply.isSuccess())
                                  return; // the student has been told why
                              if (!reply.isAccepted())
                                  return hints::showError(wanted ? "收藏失败！" : "取消收藏失败！");
                              hints::showSuccess(wanted ? "已收藏！" : "取消收藏！");
                              setCollected(question, wanted);
                              if (&question == &currQuesModel())
                                  letBeSeen(collectButton); // it does the opposite now
                          }};
    if (wanted)
        api().addPadCollectionWithSujectID(question.quesSubjectID, question.questionID, question.origKeyID,
                                           question.origKeyCascadeID, question.quesType, done);
    else
        api().cancelPadCollectionWithQuesID(question.questionID, done);
}

// Leaving and sending

void XGHomeworkScrollVC::leave()
{
    auto *panel = new LeavePanel;
    connect(panel, &LeavePanel::wantsDraft, this, [this] { sendAcitonWithState(State::Draft); });
    connect(panel, &LeavePanel::gaveUp, this, [this] {
        if (hasFailed)
            return keepAnswers();
        answers.giveUp();
        goBack(*this);
    });
    Window::key()->addOverlay(panel, this);
}

// Who could not save or submit wants to leave, not to lose the answers.
void XGHomeworkScrollVC::keepAnswers()
{
    hints::showProgress("正在保存...", this);
    finishAnswers([this](bool hasAll) {
        hints::endProgress(this);
        emit Notifications::instance().refreshDataList();
        hints::showText(text(hasAll ? "answers.keptHere" : "answers.notAllTold"));
        goBack(*this);
    });
}

void XGHomeworkScrollVC::sendAcitonWithState(State state)
{
    hints::showProgress("正在提交中...", this);
    finishAnswers([=, this](bool hasAll) {
        if (!hasAll)
            return finish(state, false, text("answers.notAllTold"));
        answers.send(state, [=, this](bool isAccepted, const QString &error) { finish(state, isAccepted, error); });
    });
}

void XGHomeworkScrollVC::finish(State state, bool isAccepted, const QString &error)
{
    sending.reset();
    hints::endProgress(this);
    hasFailed = !isAccepted;
    if (!isAccepted) {
        if (!error.isEmpty())
            hints::showError(error);
        return leaveIfOver();
    }
    emit Notifications::instance().refreshDataList();
    hints::showSuccess(state == State::Submitted ? "提交成功" : "暂存成功");
    goBack(*this);
}

// Another machine may have handed it in, or this one, whose answer was lost. A refusal has no number of its own to
// tell. Or the student has signed in there.
void XGHomeworkScrollVC::leaveIfOver()
{
    askForState(homework, this, [this](const std::optional<CommonModel> &now, const Reply &reply) {
        if (isOnScreen() && offersLogin(reply)) {
            endedLogin = settings().text(keys::token);
            return;
        }
        if (!now || !isHandedIn(*now))
            return;
        emit Notifications::instance().refreshDataList();
        hints::showText(text("answers.handedIn"));
        goBack(*this);
    });
}
