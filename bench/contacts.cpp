// Large lists of people. 5,000 friends from the service's answer to the drawn list (aim: under 100 ms), against turning
// that answer into variants; a letter typed into their search (aim: a frame); and the heads of a group of 2,000,
// against those of a group of 40.

#include "bench/compare.h"

#include "app/contacts/friends/ContactsViewController.h"
#include "app/contacts/groups/HeadGrid.h"
#include "app/session/People.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Window.h"
#include "service/LocalService.h"

#include <QApplication>
#include <QTemporaryDir>

namespace {

// Times large lists of people in a real window fed with made-up data. The friends' answer is built
// once, kept in the shared People and announced by its signal, after which the window is
// repainted. The search is then typed into that same list, so the friends must have been shown
// first. Groups are opened on the same navigation stack and popped again, which leaves it as it
// was for the next turn.
Reply friends(int count)
{
    const QString surnames = "赵钱孙李周吴郑王冯陈蒋沈韩杨朱秦许何吕曹", given = "晓雨子墨一鸣晴安文静建国磊";
    QJsonArray detail;
    for (int number = 0; number < count; ++number) {
        // Friend 13 is surname 13 and the two characters from 13 % 12 = 1, which makes 杨雨子. The
        // modulus is one less than the length, so two characters are always left to take.
        const QString name = surnames[number % surnames.size()] + given.mid(number % (given.size() - 1), 2);
        detail << QJsonObject{{"user_code", QString("stu%1").arg(number)},
                              {"friend_id", number},
                              {"full_name", name},
                              {"nickname", name + QString::number(number)}};
    }
    return Reply(QJsonObject{{"err_no", 0}, {"results", QJsonObject{{"detail", detail}}}});
}

/// Until the window has drawn what is found, which must be more or less than before.
void type(SearchBar &bar, const QString &text, const QList<MyBuddy> &results)
{
    const qsizetype before = results.size();
    bar.setText(text);
    emit bar.edited(text);
    // The list is the search's own and changes while events run. There is no deadline: a text that
    // finds as many people as the one before it would wait here for ever, so the order of the
    // texts in main matters.
    while (results.size() == before)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    bar.window()->repaint();
}

void openGroup(NavigationController &stack, const QStringList &people)
{
    auto *screen = new ViewController;
    stack.push(screen, false);
    auto *list = new ListView(screen);
    auto *grid = new HeadGrid(list);
    list->setGeometry(screen->rect());
    list->setHeader(grid);
    grid->setPeople(people);
    // A child added to a parent that is already visible stays hidden until it is shown, and the
    // repaint would then draw no heads.
    list->show();
    stack.repaint();
    stack.pop(false);
}

}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    static const QTemporaryDir home;
    folders::setRoot(home.path());
    const LocalService service;
    configuration::set("api", service.address());

    Window window;
    auto *contacts = new ContactsViewController;
    auto *stack = new NavigationController(contacts);
    window.setRoot(stack);
    window.show();
    QCoreApplication::processEvents();

    const Reply reply = friends(5000);
    const auto show = [&] {
        People::shared().keep(reply);
        emit People::shared().changed();
        window.repaint();
    };
    compare("5,000 friends sorted and shown", show, [&] { (void)reply.results(); });

    // Takes the last ListView among the children to be the search's. The cast gives null for
    // another type and the result is used unchecked, so this depends on the order in which the
    // lists are created.
    const auto *search =
        dynamic_cast<CPSearchDisplayController<MyBuddy> *>(contacts->findChildren<ListView *>().last());
    double longest = 0;
    for (const char *text : {"王", "王一", "晴", "李晴"})
        longest =
            std::max(longest, seconds([&] { type(*contacts->findChild<SearchBar *>(), text, search->resultsSource); }));
    std::printf("longest answer to a letter: %.2f ms\n", longest * 1000);

    QStringList people;
    for (int number = 0; number < 2000; ++number)
        people << QString("stu%1").arg(number);
    compare(
        "a group of 2,000 (bare: of 40)", [&] { openGroup(*stack, people); },
        [&] { openGroup(*stack, people.first(40)); });
}
