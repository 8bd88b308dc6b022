/*
 * Measures what a log call costs the calling thread, for AotLogger and for spdlog's asynchronous
 * logger, both with an event that is written and with one below the minimum level. Each benchmark
 * declares its Folder first, so that it is destroyed last: the files are removed only after the
 * logger and, for spdlog, the pool with its writing thread are gone.
 */
#include "base/File.h"
#include "logging/LogSinks.h"

#include <benchmark/benchmark.h>
#include <spdlog/async.h>
#include <spdlog/sinks/rotating_file_sink.h>

// Logs an event with two values, which another thread writes to a file, and an event with a disabled level.

namespace {

using namespace Aldermoor::Logging;

struct Folder {
    std::string Path = std::filesystem::temp_directory_path() / "rimehold-bench-log";
    ~Folder() { std::filesystem::remove_all(Path); }
};

AotLogger FileLogger(const Folder& folder) {
    return AotLogger({MakeFileSink({.Folder = folder.Path,
                                    .Name = "ours",
                                    .MinimumLevel = LogEventLevel::Information,
                                    .OutputTemplate = "{Timestamp} [{Level:u3}] {Message:lj}{NewLine}"})},
                     {});
}

// The asynchronous logger holds the pool only weakly, so the caller must keep its own reference
// for as long as it logs.
std::shared_ptr<spdlog::logger> SpdlogLogger(const Folder& folder, std::shared_ptr<spdlog::details::thread_pool> pool) {
    auto sink = std::make_shared<spdlog::sinks::rotating_file_sink_mt>(folder.Path + "/spdlog.log", 10 << 20, 31);
    // When the queue is full, the oldest message is dropped, so the calling thread doesn't wait
    // for the file.
    auto logger = std::make_shared<spdlog::async_logger>("spdlog", std::move(sink), std::move(pool),
                                                         spdlog::async_overflow_policy::overrun_oldest);
    // Trace is the lowest level, so the file is flushed after each message.
    logger->flush_on(spdlog::level::trace);
    return logger;
}

void LogToFile(benchmark::State& state) {
    const Folder folder;
    const AotLogger logger = FileLogger(folder);
    for (auto _ : state) logger.Information("Loaded {Path} in {Attempts} attempts.", "config/balance.json", 3);
    logger.Dispose();
}
void LogToFile_vs_spdlog(benchmark::State& state) {
    const Folder folder;
    const auto pool = std::make_shared<spdlog::details::thread_pool>(10'000, 1);
    const auto logger = SpdlogLogger(folder, pool);
    for (auto _ : state) logger->info("Loaded {} in {} attempts.", "config/balance.json", 3);
}

void LogDisabled(benchmark::State& state) {
    const Folder folder;
    const AotLogger logger = FileLogger(folder);
    for (auto _ : state) logger.Debug("Loaded {Path} in {Attempts} attempts.", "config/balance.json", 3);
    logger.Dispose();
}
void LogDisabled_vs_spdlog(benchmark::State& state) {
    const Folder folder;
    const auto pool = std::make_shared<spdlog::details::thread_pool>(10'000, 1);
    const auto logger = SpdlogLogger(folder, pool);
    // A new spdlog logger has the level info, so this call ends before it formats the text.
    for (auto _ : state) logger->debug("Loaded {} in {} attempts.", "config/balance.json", 3);
}

BENCHMARK(LogToFile);
BENCHMARK(LogToFile_vs_spdlog);
BENCHMARK(LogDisabled);
BENCHMARK(LogDisabled_vs_spdlog);

}
