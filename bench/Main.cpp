#include "Row.h"

#include <cstdio>

#include <benchmark/benchmark.h>
#include <malloc.h>
#include <unistd.h>

// Compares our code to its peers: libraries that could be used instead. bench/run runs all benchmarks, each in its own
// process. The benchmark of a peer has the name of ours, "_vs_" and the peer's name. Both run alternately with the same
// arguments, so that the ratio is reliable on a busy machine, too:
//
//   void JsonRead(benchmark::State& state) { for (auto _ : state) ... }
//   void JsonRead_vs_simdjson(benchmark::State& state) { for (auto _ : state) ... }
//   BENCHMARK(JsonRead)->Arg(1000);
//   BENCHMARK(JsonRead_vs_simdjson)->Arg(1000);

namespace {

struct Measurement {
    std::string Subject;
    std::string Peer; // empty for our own code
    double Nanoseconds;
    std::string Label;
    benchmark::UserCounters More; // see Row
};

class PeerReporter : public benchmark::BenchmarkReporter {
public:
    bool ReportContext(const Context&) override;
    void ReportRuns(const std::vector<Run>& runs) override;
    void Finalize() override;
    bool AnyFailed() const { return m_failed; }

private:
    void PrintRow(const Measurement& ours);
    void PrintLimit(double value, double maximum, const std::string& text);

    std::map<std::pair<int64_t, int64_t>, Measurement> m_measurements; // in the order of the source files
    std::FILE* m_results = stdout;
    bool m_failed = false;
};

/// Redirects all other output to stderr, such as that of a running game.
bool PeerReporter::ReportContext(const Context&) {
    m_results = fdopen(dup(STDOUT_FILENO), "w");
    dup2(STDERR_FILENO, STDOUT_FILENO);
    return true;
}

Measurement ReadMeasurement(const benchmark::BenchmarkReporter::Run& run) {
    const std::string& name = run.run_name.function_name;
    const size_t separator = name.find("_vs_");
    const std::string arguments = run.run_name.args.empty() ? "" : "/" + run.run_name.args;
    // Times that the benchmark measures itself are stored in the field of the elapsed time.
    const bool realTime = run.run_name.time_type == "real_time" || run.run_name.time_type == "manual_time";
    const double time = realTime ? run.GetAdjustedRealTime() : run.GetAdjustedCPUTime();
    return {name.substr(0, separator) + arguments, separator == std::string::npos ? "" : name.substr(separator + 4),
            time * 1e9 / benchmark::GetTimeUnitMultiplier(run.time_unit), run.report_label, run.counters};
}

void PeerReporter::ReportRuns(const std::vector<Run>& runs) {
    for (const Run& run : runs) {
        if (run.error_occurred) {
            std::fprintf(m_results, "%s failed: %s\n", run.benchmark_name().c_str(), run.error_message.c_str());
            m_failed = true;
        } else if (run.aggregate_name == "median" || run.repetitions == 1) {
            m_measurements[{run.family_index, run.per_family_instance_index}] = ReadMeasurement(run);
        }
    }
}

std::string NumberText(double value) {
    char text[32];
    std::snprintf(text, sizeof text, "%.3g", value);
    return text;
}
std::string TimeText(double nanoseconds) {
    const char* unit = " ns";
    for (const char* larger : {" us", " ms", " s"})
        if (nanoseconds >= 1000) nanoseconds /= 1000, unit = larger;
    return NumberText(nanoseconds) + unit;
}

/// Limits are counters, too: "at most draw calls" is the limit of "draw calls", and "at most " that of the time.
const std::string Most = "at most ";

void PeerReporter::PrintLimit(double value, double maximum, const std::string& text) {
    const bool isKept = value <= maximum;
    std::fprintf(m_results, " (%s%s%s)", isKept ? "" : "FAILED: ", Most.c_str(), text.c_str());
    m_failed = m_failed || !isKept;
}

void PeerReporter::PrintRow(const Measurement& ours) {
    std::fprintf(m_results, "%-40s %10s", ours.Subject.c_str(), TimeText(ours.Nanoseconds).c_str());
    if (const auto most = ours.More.find(Most); most != ours.More.end())
        PrintLimit(ours.Nanoseconds, most->second * 1e9, TimeText(most->second * 1e9));
    for (const auto& [_, other] : m_measurements)
        if (other.Subject == ours.Subject && !other.Peer.empty())
            std::fprintf(m_results, "   %.2f of %s (%s)", ours.Nanoseconds / other.Nanoseconds, other.Peer.c_str(),
                         TimeText(other.Nanoseconds).c_str());
    for (const auto& [what, value] : ours.More) {
        if (what.starts_with(Most)) continue;
        std::fprintf(m_results, "   %s %s", NumberText(value).c_str(), what.c_str());
        if (const auto most = ours.More.find(Most + what); most != ours.More.end())
            PrintLimit(value, most->second, NumberText(most->second));
    }
    std::fprintf(m_results, "%s%s\n", ours.Label.empty() ? "" : "   ", ours.Label.c_str());
}

void PeerReporter::Finalize() {
    for (const auto& [_, measurement] : m_measurements)
        if (measurement.Peer.empty()) PrintRow(measurement);
    std::fflush(m_results);
}

}

void Row::LimitTime(benchmark::State& state, double mostSeconds) { state.counters[Most] = mostSeconds; }
void Row::Add(benchmark::State& state, const std::string& what, double value, double maximum) {
    state.counters[what] = value;
    if (std::isfinite(maximum)) state.counters[Most + what] = maximum;
}

int main(int count, char** arguments) {
    // Keeps freed memory in the process, as in a long session of the game. Otherwise, benchmarks that use much memory
    // would measure the system's memory management.
    mallopt(M_MMAP_MAX, 0);
    mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
    std::vector<char*> all{arguments[0]};
    for (const char* standard :
         {"--benchmark_repetitions=5", "--benchmark_min_time=0.05", "--benchmark_enable_random_interleaving=true"})
        all.push_back(const_cast<char*>(standard));
    all.insert(all.end(), arguments + 1, arguments + count);
    int allCount = static_cast<int>(all.size());
    benchmark::Initialize(&allCount, all.data());
    PeerReporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    return reporter.AnyFailed() ? 1 : 0;
}
