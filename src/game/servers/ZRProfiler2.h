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
        explicit TimeDebugger(std::string section) : m_section(std::move(section)) {}
        TimeDebugger(const TimeDebugger&) = delete;
        ~TimeDebugger();

    private:
        const std::string m_section;
        const std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
    };

    [[nodiscard]] static TimeDebugger CreateSample(std::string section) { return TimeDebugger(std::move(section)); }
    static void LogSample(const std::string& section, double seconds);
    /// In seconds. Throws KeyNotFoundException if the section has never been measured.
    static double GetLastSampleValue(const std::string& section);
    /// Returns a line for each section: "Load takes avg 500 ms, sum 1000 ms, count is 2".
    static std::string Dump();
};

}
