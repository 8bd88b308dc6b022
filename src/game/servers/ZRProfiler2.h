#pragma once

#include <chrono>
#include <string>

namespace ZR_Core {

/// Keeps how long named sections of a server took each time. Any thread.
///
///     const auto time = ZRProfiler2::CreateSample("Load"); // until the end of the scope
struct ZRProfiler2 {
    class TimeDebugger {
    public:
        explicit TimeDebugger(std::string sample) : m_sample(std::move(sample)) {}
        TimeDebugger(const TimeDebugger&) = delete;
        ~TimeDebugger();

    private:
        const std::string m_sample;
        const std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
    };

    [[nodiscard]] static TimeDebugger CreateSample(std::string sample) { return TimeDebugger(std::move(sample)); }
    /// In seconds.
    static void LogSample(const std::string& sample, double value);
    /// Throws KeyNotFoundException for a section that was never measured.
    static double GetLastSampleValue(const std::string& sample);
    /// A line for each section: "Load takes avg 500 ms, sum 1000 ms, count is 2".
    static std::string Dump();
};

}
