/*
 * Checks that LoggerFile writes complete entries in each of its modes, from one thread or several,
 * and that a failing disk doesn't disturb the caller. The tests log directly, through a
 * FilteredLogger or through the static event of Logger, dispose the logger and then read the file.
 * MemoryLogger receives the same entries for comparison. A fixed clock makes whole files
 * predictable.
 */
#include "logging/LoggerFile.h"

#include "TempFolder.h"
#include "base/Clock.h"
#include "base/Errors.h"
#include "base/File.h"
#include "logging/FilteredLogger.h"
#include "logging/MemoryLogger.h"
#include "logging/RecordingSink.h"

#include <csignal>

#include <gtest/gtest.h>
#include <sys/resource.h>

namespace BX::Core {
namespace {

using namespace Aldermoor::Logging;
using Mode = LoggerFile::Mode;

struct FixedClock : base::Clock {
    FixedClock() { SetDevice(this); }
    // The clock is a local object of the test, so it must not stay installed after its end.
    ~FixedClock() override { SetDevice(nullptr); }
    base::DateTime UtcNow() const override {
        // The 7 milliseconds show the two formats: "007" in file names and in the start and end
        // lines, ".00700" in entries.
        return base::DateTime(2026, 3, 2, 13, 5, 9, base::DateTimeKind::Utc).AddMilliseconds(7);
    }
    base::TimeSpan Elapsed() const override { return {}; }
};

TEST(LoggerFile, WritesEachEntryAsABlock) {
    const TempFolder folder;
    const FixedClock clock;
    {
        // The start time replaces ?DATE?, with dots instead of colons between hours, minutes and
        // seconds.
        LoggerFile logger(folder / "log_?DATE?.txt", Mode::FlushImmediate);
        logger.Log(LogType::Warning, "", "First line\nsecond line");
        logger.Log(LogType::Info, "MPLogger", nullptr);
        // Dispose writes the end line. The destructor runs later and must not add another one, as
        // the exact comparison below shows.
        logger.Dispose();
        EXPECT_THROW(logger.Log(LogType::Info, "", "Late"), base::ObjectDisposedException);
    }
    MemoryLogger memory;
    memory.Log(LogType::Info, "MPLogger", nullptr);
    const std::string lastEntry = "2026-03-02 13:05:09.00700 [MPLogger] Info\nnull\n\n";
    EXPECT_EQ(memory.CurrentLog(), lastEntry);
    const std::string text = base::ReadTextFile(folder / "log_2026-03-02 13.05.09 007.txt");
    EXPECT_EQ(text, "Start log at 2026-03-02 13.05.09 007\n\n"
                    "2026-03-02 13:05:09.00700 Warning\nFirst line\nsecond line\n\n" +
                        lastEntry + "\nEnd log at 2026-03-02 13.05.09 007\n");
}

TEST(LoggerFile, AddsTheStackForSomeTypes) {
    const TempFolder folder;
    LoggerFile logger(folder / "log.txt", Mode::UseSyncContext);
    logger.EnableStackTrace = LogType::Warning | LogType::Error;
    for (const LogType type : {LogType::Info, LogType::Error, LogType::None}) logger.Log(type, "", "Text");
    // The file is complete only after this, as the mode may delay writing.
    logger.Dispose();
    const std::string text = base::ReadTextFile(folder / "log.txt");
    // The first stack belongs to the entry of type Error, so the one of type Info has none.
    EXPECT_EQ(text.find("Text\nStackTrace:\n   at "), text.find("Text\n", text.find("Error")));
    EXPECT_NE(text.find("None\nText\nStackTrace:\n"), text.npos); // messages of type None always include it
}

class LoggerFileModes : public testing::TestWithParam<Mode> {};

TEST_P(LoggerFileModes, KeepTheLogsOfSeveralThreads) {
    constexpr int Threads = 4, Entries = 200;
    const TempFolder folder;
    // Messages go from the event of Logger to the FilteredLogger, which passes each one to the
    // file and to memory.
    auto file = base::Make<LoggerFile>(folder / "log.txt", GetParam());
    file->FlushInterval = 1;
    auto memory = base::Make<MemoryLogger>();
    auto filter = base::Make<DefaultLogFilter>();
    auto filtered = base::Make<FilteredLogger>(filter, file);
    filtered->Loggers.Add(memory);
    Logger::EventLog += OwningMethod<&FilteredLogger::Log>(filtered);
    std::vector<std::thread> threads;
    for (int t = 0; t < Threads; ++t)
        threads.emplace_back([t] {
            // Each thread has a layer of its own and counts upwards, so the reader can check the
            // order for each thread separately.
            for (int i = 0; i < Entries; ++i) Logger::LogWarning("Layer " + base::ToText(t), i);
        });
    // The filter changes while the threads are logging.
    filter->EnableLayer("Other", LogType::None);
    // Neither change may hide an entry: no thread uses the layer "Other", and without a filter
    // every message passes.
    filtered->SetFilter(nullptr);
    for (auto& thread : threads) thread.join();
    Logger::EventLog -= OwningMethod<&FilteredLogger::Log>(filtered);
    const std::string inMemory = memory->CurrentLog();
    // The file logger isn't disposed directly, so this call has to reach it before the file is
    // read.
    filtered->Dispose();

    for (const std::string& text : {base::ReadTextFile(folder / "log.txt"), inMemory}) {
        // Holds the number that each thread's next entry must have. A lost, repeated or swapped
        // entry breaks the comparison.
        std::vector<int> next(Threads);
        size_t at = text.find("[Layer ");
        for (; at != text.npos; at = text.find("[Layer ", at + 1)) {
            // "[Layer " has seven characters, so the digit is at offset 7 and the bracket at 8.
            // This works for up to ten threads.
            const int thread = text[at + 7] - '0';
            const std::string entry = "] Warning\n" + base::ToText(next[thread]++) + "\n\n";
            ASSERT_EQ(text.compare(at + 8, entry.size(), entry), 0);
        }
        EXPECT_EQ(next, std::vector<int>(Threads, Entries));
    }
}

INSTANTIATE_TEST_SUITE_P(All, LoggerFileModes,
                         testing::Values(Mode(0), Mode::FlushImmediate, Mode::FlushOnThread, Mode::UseSyncContext,
                                         Mode::UseSyncContext | Mode::FlushOnThread | Mode::FlushImmediate));

/// While this object exists, no file can grow.
struct FullDisk {
    FullDisk() {
        // By default this signal ends the process. When it is ignored, a write beyond the limit
        // fails with an error instead.
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &PreviousLimit);
        // Only the soft limit becomes zero. Lowering the hard limit too would keep an ordinary
        // process from raising it again in the destructor.
        const rlimit nothing{0, PreviousLimit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &nothing);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &PreviousLimit); }
    rlimit PreviousLimit{};
};

TEST(LoggerFile, AFullDiskIsReportedOnceAndNotToTheCaller) {
    const TempFolder folder;
    for (const Mode mode : {Mode::FlushImmediate, Mode::FlushImmediate | Mode::UseSyncContext}) {
        RecordedLog log(LogEventLevel::Error);
        auto file = base::Make<LoggerFile>(folder / "log.txt", mode);
        auto memory = base::Make<MemoryLogger>();
        FilteredLogger filtered(nullptr, file);
        filtered.Loggers.Add(memory);
        {
            // Starts after the logger has opened its file and lasts until after Dispose, so the
            // last write fails too.
            const FullDisk fullDisk;
            for (int i = 0; i < 3; ++i) filtered.Log(LogType::Info, "", "Lost");
            EXPECT_EQ(std::ranges::count(memory->CurrentLog(), '\n'), 9)
                << "the other logger must get all three entries, of three lines each";
            filtered.Dispose();
        }
        // Three entries and the end line can't be written, yet there is one report for each
        // logger.
        EXPECT_EQ(log.Events().size(), 1u);
    }
}

}
}
