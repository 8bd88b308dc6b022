/*
 * Collects durations by section name in one process-wide table. A TimeDebugger measures from its
 * construction to its destruction and passes the seconds to LogSample; the other functions read
 * the table under the same mutex. Each sample is kept, so memory use grows with the calls.
 */
#include "game/servers/ZRProfiler2.h"

#include "base/Format.h"
#include "core/collections/BXDictionary.h"

#include <mutex>
#include <numeric>

namespace ZR_Core {

namespace {
struct Samples {
    std::mutex Mutex;
    BXDictionary<std::string, BXList<double>> ByName;

    static Samples& Get() {
        // Never destroyed, so a TimeDebugger that ends during static destruction can still log.
        static Samples& samples = *new Samples;
        return samples;
    }
};
}

ZRProfiler2::TimeDebugger::~TimeDebugger() {
    LogSample(m_section, std::chrono::duration<double>(std::chrono::steady_clock::now() - m_start).count());
}

void ZRProfiler2::LogSample(const std::string& section, double seconds) {
    Samples& samples = Samples::Get();
    std::lock_guard guard(samples.Mutex);
    BXList<double>* values = samples.ByName.Find(section);
    (values ? *values : samples.ByName.Add(section, {})).Add(seconds);
}

double ZRProfiler2::GetLastSampleValue(const std::string& section) {
    Samples& samples = Samples::Get();
    std::lock_guard guard(samples.Mutex);
    return samples.ByName[section].Last();
}

std::string ZRProfiler2::Dump() {
    Samples& samples = Samples::Get();
    std::lock_guard guard(samples.Mutex);
    std::string text;
    for (const auto& [name, values] : samples.ByName) {
        // Samples of 0.4 and 0.6 seconds give a sum of 1000 ms and an average of 500 ms.
        const double sum = std::accumulate(values.begin(), values.end(), 0.0);
        text += base::Format("{0} takes avg {1} ms, sum {2} ms, count is {3}\n", name,
                             sum / static_cast<double>(values.size()) * 1000, sum * 1000, values.size());
    }
    return text;
}

}
