// A homework of 60 sub-questions from the tap on its card to its drawn page, and the next question after a swipe (aim:
// under 150 ms).

#include "bench/compare.h"

#include "app/common/VUDFileHelper.h"
#include "app/homework/answer/XGHomeworkScrollVC.h"
#include "app/homework/list/HomeworkDetail.h"
#include "app/homework/question/QuestionPage.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Window.h"
#include "platform/ui/scrolling/PageView.h"
#include "service/LocalService.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QTemporaryDir>
#include <QTimer>

namespace {

// Times a homework page against a local service, from the request to the moment the page answers.
// open fetches the homework, pushes its screen and waits for the current page; the same wait ends
// each later turn to another page. Between measurements the event loop runs on for a second, as if
// the student were reading. Turns without animation give the time to a ready page, and animated
// ones the longest standstill of the window.
constexpr int readingTime = 1000; // milliseconds on a question: less than any student needs

void runUntil(const std::function<bool()> &condition)
{
    QTimer tick;
    // WaitForMoreEvents sleeps until something happens; the tick wakes it every millisecond, so a
    // condition that comes true without an event of its own is still noticed.
    tick.start(1);
    while (!condition())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

/// Gives the longest time for which the window stood still, in seconds.
double runFor(int milliseconds)
{
    QEventLoop loop;
    QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
    QElapsedTimer sinceTick;
    qint64 longest = 0;
    QTimer tick;
    // A blocked event loop holds the tick back, so the longest gap between two ticks is the
    // longest standstill: a gap of 18 ms is returned as 0.018.
    QObject::connect(&tick, &QTimer::timeout, [&] { longest = std::max(longest, sinceTick.restart()); });
    sinceTick.start();
    tick.start(1);
    loop.exec();
    return double(longest) / 1000;
}

/// Until the current page has its question, has laid it out and answers.
void awaitPage(const PageView &pages)
{
    auto *page = static_cast<QuestionPage *>(pages.pageAt(pages.current()));
    runUntil([=] { return page->isShown(); });
    bool answers = false;
    page->finishAnswers(page, [&](bool) { answers = true; });
    // The callback writes to a local variable, so the function must not return before it has been
    // called.
    runUntil([&] { return answers; });
}

PageView &open(NavigationController &stack, const QString &id)
{
    PageView *pages = nullptr;
    CommonModel homework;
    homework.homework_ID = id;
    // The reply arrives later, while runUntil below handles events. The callback refers to locals
    // of this function, which stay alive because that wait ends only once pages is set.
    api().getHomeworkDetailWithHomeworkID(
        id, "1", {&stack, [&](const Reply &reply) {
                      stack.push(new XGHomeworkScrollVC(
                          homework, homeworkdetail::questions(reply.response["results"].toObject())));
                      pages = stack.top()->findChild<PageView *>();
                  }});
    runUntil([&] { return pages; });
    awaitPage(*pages);
    // The view belongs to the pushed screen, so the reference is good only while that screen
    // lives.
    return *pages;
}

void print(const char *name, std::vector<double> times)
{
    std::ranges::sort(times);
    std::printf("%-52s median %6.1f ms, longest %6.1f ms\n", name, times[times.size() / 2] * 1000, times.back() * 1000);
}

}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    static const QTemporaryDir home;
    folders::setRoot(home.path());
    LocalService service;
    configuration::set("api", service.address());
    VUDFileHelper::userDefaults().set(keys::token, service.signIn("13800000001"));
    Window window;
    auto *stack = new NavigationController(new ViewController);
    window.setRoot(stack);
    window.show();

    std::vector<double> openings;
    for (int round = 0; round < 8; ++round) {
        runFor(readingTime);
        openings.push_back(seconds([&] { open(*stack, "609"); }));
        runFor(readingTime);
        stack->pop();
    }
    // The first opening stands apart, as it also starts the browser; the other seven give the
    // median.
    print("60 sub-questions, with the browser's start", {openings.front()});
    print("60 sub-questions, from tap to page", {openings.begin() + 1, openings.end()});

    PageView &pages = open(*stack, "601");
    std::vector<double> turns, stalls;
    // Goes to page 5 and back to 0, so each of the ten turns changes the page and the second loop
    // starts where this one did. The homework needs at least six pages.
    for (int next : {1, 2, 3, 4, 5, 4, 3, 2, 1, 0}) {
        runFor(readingTime);
        turns.push_back(seconds([&] {
            pages.turnTo(next, false);
            awaitPage(pages);
        }));
    }
    for (int next : {1, 2, 3, 4, 5, 4, 3, 2, 1, 0}) {
        pages.turnTo(next);
        stalls.push_back(runFor(2 * readingTime));
    }
    print("the next question, from swipe to page", turns);
    print("the longest frame while it slides in", stalls);
}
