#pragma once

#include <limits>
#include <string>

namespace benchmark {
class State;
}

/// What the row of a benchmark shows beside its name. Each figure is the median of all runs, so that one of them may
/// have bad luck, and the benchmark fails where it is higher than it may be:
///
///     Row::LimitTime(state, 0.008);
///     Row::Add(state, "draw calls", count, 300);
struct Row {
    static void LimitTime(benchmark::State& state, double mostSeconds);
    static void Add(benchmark::State& state, const std::string& what, double value,
                    double most = std::numeric_limits<double>::infinity());
};
