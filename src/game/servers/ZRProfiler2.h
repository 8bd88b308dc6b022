#pragma once

#include <chrono>
#include <string>

namespace ZR_Core {

/// Records how long named sections of a server take. Thread-safe.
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
    /// Throws KeyNotFoundException if the section has never been measured.
    static double GetLastSampleValue(const std::string& sample);
    /// Returns a line for each section: "Load takes avg 500 ms, sum 1000 ms, count is 2".
    static std::string Dump();
};

}
