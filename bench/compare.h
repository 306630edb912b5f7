#pragma once

#include <algorithm>
#include <array>
#include <chrono>
#include <concepts>
#include <cstdio>

// Seconds that one run takes.
inline double seconds(std::invocable auto run)
{
    const auto start = std::chrono::steady_clock::now();
    run();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

constexpr std::size_t turns = 7;

// Runs the same work in two ways, in turns so that both meet the same machine, and prints how the medians compare.
// Above 1, ours is the faster one.
inline void compare(const char *name, std::invocable auto ours, std::invocable auto bare)
{
    std::array<double, turns> our, other;
    for (std::size_t i = 0; i < our.size(); ++i) {
        our[i] = seconds(ours);
        other[i] = seconds(bare);
    }
    std::ranges::sort(our);
    std::ranges::sort(other);
    const double our_median = our[our.size() / 2], other_median = other[other.size() / 2];
    std::printf("%-40s %8.2f ms, bare %8.2f ms, speed %.2f of bare\n", name, our_median * 1000, other_median * 1000,
                other_median / our_median);
}
