#pragma once

// What the benchmarks of lists measure: how long frames take, and what the program holds on to.

#include "platform/ui/scrolling/Scroller.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFile>

#include <algorithm>
#include <cstdio>
#include <numeric>

#include <unistd.h>

inline double memoryInMegabytes()
{
    QFile statm("/proc/self/statm");
    return statm.open(QIODevice::ReadOnly) ? statm.readAll().split(' ')[1].toDouble() * getpagesize() / 1048576 : 0;
}

inline double milliseconds(const std::function<void()> &work)
{
    QElapsedTimer clock;
    clock.start();
    work();
    return double(clock.nsecsElapsed()) / 1e6;
}

inline std::vector<double> fling(Scroller &list, int from, int to)
{
    constexpr int speed = 120; // points a frame, a fast fling at 60 frames a second
    std::vector<double> frames;
    for (int offset = from; offset != to; offset += std::clamp(to - offset, -speed, speed))
        frames.push_back(milliseconds([&] {
            list.scrollToOffset(offset, false);
            QCoreApplication::processEvents();
        }));
    return frames;
}

inline void print(const char *name, std::vector<double> frames)
{
    std::sort(frames.begin(), frames.end());
    printf("%s: %zu frames, mean %.2f ms, 99%% under %.2f ms, longest %.2f ms (aim: 16 ms)\n", name, frames.size(),
           std::accumulate(frames.begin(), frames.end(), 0.0) / double(frames.size()), frames[frames.size() * 99 / 100],
           frames.back());
}
