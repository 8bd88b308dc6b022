#pragma once

#include <limits>
#include <string>

namespace benchmark {
class State;
}

/// Adds values and limits to a benchmark's row in the results. Each value is the median of all runs, so that a single
/// outlier doesn't matter. If a value exceeds its limit, the benchmark fails:
///
///     Row::LimitTime(state, 0.008);
///     Row::Add(state, "draw calls", count, 300);
struct Row {
    static void LimitTime(benchmark::State& state, double mostSeconds);
    static void Add(benchmark::State& state, const std::string& what, double value,
                    double maximum = std::numeric_limits<double>::infinity());
};
