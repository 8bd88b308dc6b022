/*
 * Compares the base library's formatting, date parsing and lower-casing with fmt, strptime and
 * std::tolower. The two benchmarks of a pair work on the same value.
 */
#include "base/Format.h"

#include "base/DateTime.h"
#include "base/Text.h"

#include <benchmark/benchmark.h>
#include <fmt/chrono.h>

namespace {

void FormatNumbers(benchmark::State& state) {
    float health = 99.5f;
    for (auto _ : state) benchmark::DoNotOptimize(base::Format("{0:F1} of {1}: {2}", health, 1200, "Bjorn"));
}
void FormatNumbers_vs_fmt(benchmark::State& state) {
    float health = 99.5f;
    for (auto _ : state) benchmark::DoNotOptimize(fmt::format("{0:.1f} of {1}: {2}", health, 1200, "Bjorn"));
}

void ShortestFloat(benchmark::State& state) {
    float health = 0.1f;
    for (auto _ : state) benchmark::DoNotOptimize(base::ToText(health));
}
void ShortestFloat_vs_fmt(benchmark::State& state) {
    float health = 0.1f;
    // Without a precision, fmt writes the shortest text that reads back as the same float, here
    // 0.1.
    for (auto _ : state) benchmark::DoNotOptimize(fmt::format("{}", health));
}

void FormatDate(benchmark::State& state) {
    const base::DateTime date(2026, 12, 18, 9, 29, 10);
    for (auto _ : state) benchmark::DoNotOptimize(date.ToString("yyyy-MM-dd HH:mm:ss.fffff"));
}
void FormatDate_vs_fmt(benchmark::State& state) {
    // tm_mon counts from 0 and tm_year from 1900, so 11 and 126 mean December 2026.
    const std::tm date{.tm_sec = 10, .tm_min = 29, .tm_hour = 9, .tm_mday = 18, .tm_mon = 11, .tm_year = 126};
    // std::tm has no fraction of a second, so the five digits come from a separate 0, which {:05}
    // pads to 00000.
    for (auto _ : state) benchmark::DoNotOptimize(fmt::format("{:%Y-%m-%d %H:%M:%S}.{:05}", date, 0));
}

void ParseDate(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(base::DateTime::TryParse("2026-12-18T09:29:10.123Z"));
}
void ParseDate_vs_strptime(benchmark::State& state) {
    for (auto _ : state) {
        std::tm date{};
        // The format ends at the seconds, so strptime stops before ".123Z".
        benchmark::DoNotOptimize(strptime("2026-12-18T09:29:10.123Z", "%Y-%m-%dT%H:%M:%S", &date));
        // Takes the fields as UTC, which matches the Z that strptime leaves unread.
        benchmark::DoNotOptimize(timegm(&date));
    }
}

void LowerCase(benchmark::State& state) {
    const std::string name = "CharacterViewType_Berserker";
    for (auto _ : state) benchmark::DoNotOptimize(base::ToLower(name));
}
void LowerCase_vs_tolower(benchmark::State& state) {
    const std::string name = "CharacterViewType_Berserker";
    for (auto _ : state) {
        // The copy belongs to the measured work, because the transformation is in place and the
        // next iteration needs the capitals again.
        std::string lower = name;
        // std::tolower is undefined for negative values other than EOF, and a plain char can be
        // negative. Hence the unsigned parameter.
        std::ranges::transform(lower, lower.begin(), [](unsigned char c) { return std::tolower(c); });
        benchmark::DoNotOptimize(lower);
    }
}

BENCHMARK(FormatNumbers);
BENCHMARK(FormatNumbers_vs_fmt);
BENCHMARK(ShortestFloat);
BENCHMARK(ShortestFloat_vs_fmt);
BENCHMARK(FormatDate);
BENCHMARK(FormatDate_vs_fmt);
BENCHMARK(ParseDate);
BENCHMARK(ParseDate_vs_strptime);
BENCHMARK(LowerCase);
BENCHMARK(LowerCase_vs_tolower);

}
