// Measures two ways of doing the same work in turns and in processor time, so that whatever else the
// machine is doing meets both alike. The counter `ratio` is the median, over the turns, of the time of
// the first beside that of the second. Each answers whether it has done its work.
#pragma once

#include <algorithm>
#include <benchmark/benchmark.h>
#include <ctime>
#include <vector>

inline double processorSeconds() { // of this thread: what the software renderer does beside it would hide a difference
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

void measureInTurns(benchmark::State& state, auto measured, auto plain) {
    std::vector<double> ratios;
    for (auto _ : state) {
        const double start = processorSeconds();
        const bool done = measured();
        const double between = processorSeconds();
        if (!done || !plain())
            return state.SkipWithError("the work wasn't done");
        ratios.push_back((between - start) / (processorSeconds() - between));
    }
    std::ranges::sort(ratios);
    state.counters["ratio"] = ratios[ratios.size() / 2];
}
