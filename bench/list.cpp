// A list of 10,000 rows, opened and flung from end to end: what each frame takes, and what the list holds on to.

#include "platform/ui/ListCell.h"
#include "platform/ui/ListView.h"
#include "platform/ui/Window.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QFile>

#include <algorithm>
#include <cstdio>
#include <numeric>

#include <unistd.h>

namespace {

constexpr int rows = 10000;
constexpr int speed = 120; // points a frame, a fast fling at 60 frames a second

double memoryInMegabytes()
{
    QFile statm("/proc/self/statm");
    return statm.open(QIODevice::ReadOnly) ? statm.readAll().split(' ')[1].toDouble() * getpagesize() / 1048576 : 0;
}

double milliseconds(const std::function<void()> &work)
{
    QElapsedTimer clock;
    clock.start();
    work();
    return double(clock.nsecsElapsed()) / 1e6;
}

std::vector<double> fling(ListView &list, int from, int to)
{
    std::vector<double> frames;
    for (int offset = from; offset != to; offset += std::clamp(to - offset, -speed, speed))
        frames.push_back(milliseconds([&] {
            list.scrollToOffset(offset, false);
            QCoreApplication::processEvents();
        }));
    std::sort(frames.begin(), frames.end());
    return frames;
}

void print(const char *name, const std::vector<double> &frames)
{
    printf("%s: %zu frames, mean %.2f ms, 99%% under %.2f ms, longest %.2f ms (aim: 16 ms)\n", name, frames.size(),
           std::accumulate(frames.begin(), frames.end(), 0.0) / double(frames.size()), frames[frames.size() * 99 / 100],
           frames.back());
}

}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    Window window;
    window.show();
    QCoreApplication::processEvents();

    auto *list = new ListView(&window);
    list->resize(window.size());
    list->rowCount = [] { return rows; };
    list->rowHeight = [](int row) { return 50 + row % 3 * 10; };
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
    const double before = memoryInMegabytes();
    print("down", fling(*list, 0, list->lastOffset()));
    print("up", fling(*list, list->lastOffset(), 0));
    printf("memory: %.1f MB opened, %.1f MB after the flings\n", before, memoryInMegabytes());
}
