// A list of 10,000 rows, opened and flung from end to end: what each frame takes, and what the list holds on to.

#include "bench/frames.h"
#include "platform/ui/lists/ListCell.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/Window.h"

#include <QApplication>

constexpr int rows = 10000;

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    Window window;
    window.show();
    // The window is dealt with before the list exists, so that its opening is not counted as the
    // list's.
    QCoreApplication::processEvents();

    auto *list = new ListView(&window);
    list->resize(window.size());
    list->rowCount = [] { return rows; };
    // Heights of 50, 60 and 70 in turn, 599,990 in all, so the place of a row is not simply its
    // number times a height.
    list->rowHeight = [](int row) { return 50 + row % 3 * 10; };
    // Every property is set for every row, so nothing of another row could remain in a cell that
    // is used again.
    list->showRows<ListCell>([](int row, ListCell &cell) {
        cell.setPicture("person_tovani");
        cell.setTitle(QString("第%1位同学").arg(row + 1));
        cell.setDetail(QString::number(row * 7));
        cell.setArrow(true);
    });
    printf("opened with %d rows in %.2f ms\n", rows, milliseconds([&] {
               list->reload();
               list->show();
               QCoreApplication::processEvents();
           }));
    // Taken after the opening, so the difference to the last figure is what the flings have left
    // behind.
    const double before = memoryInMegabytes();
    print("down", fling(*list, 0, list->lastOffset()));
    print("up", fling(*list, list->lastOffset(), 0));
    printf("memory: %.1f MB opened, %.1f MB after the flings\n", before, memoryInMegabytes());
}
