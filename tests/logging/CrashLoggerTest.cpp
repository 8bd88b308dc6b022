/*
 * Makes handled errors pass for crashes by giving them to base::Unhandled, then checks where
 * CrashLogger's report arrives: in the shared logger, on the console, in a file of its own, or in
 * several of these. Activate chooses the targets and has to come before the report. The settings,
 * the clock and the shared logger are global, so each test sets what it needs. The last test
 * really ends processes, because only that shows whether queued events still reach their file.
 */
#include "logging/CrashLogger.h"

#include "TempFolder.h"
#include "base/Clock.h"
#include "base/File.h"
#include "base/Unhandled.h"
#include "logging/LogSinks.h"
#include "logging/RecordingSink.h"

#include <gtest/gtest.h>

namespace Aldermoor::Logging {
namespace {

using Condition = CrashLogWriteCondition;

struct FixedClock : base::Clock {
    base::DateTime Time{2026, 3, 2, 13, 5, 9, base::DateTimeKind::Utc};
    base::DateTime UtcNow() const override { return Time; }
    base::TimeSpan Elapsed() const override { return {}; }
};

/// Returns the path of the only file in the folder.
std::string GetOnlyFile(const std::string& folder) {
    const std::filesystem::directory_iterator files(folder);
    EXPECT_EQ(std::distance(begin(files), end(files)), 1);
    // Counting has used up the first iterator, because copies of a directory iterator share one
    // position. The path therefore needs a new iterator.
    return std::filesystem::directory_iterator(folder)->path();
}

TEST(CrashLogger, WritesEachCrashToTheSharedLoggerAndToAFile) {
    const TempFolder folder;
    const FixedClock clock;
    base::Clock::SetDevice(&clock);
    RecordedLog log;
    // The folder "made/crashes" doesn't exist yet, so the crash logger has to create both levels.
    CrashLogger::Activate({Condition::Never, Condition::Always, folder / "made/crashes"});
    base::Unhandled::Report(base::UnhandledKind::Unobserved, std::make_exception_ptr(base::TimeoutException("Late.")));

    const std::string path = GetOnlyFile(folder / "made/crashes");
    // File names contain the hour of a 12-hour clock.
    EXPECT_TRUE(path.ends_with("_UnobservedTaskException_2026-03-02T010509.000.log")) << path;
    const std::string text = base::ReadTextFile(path);
    // The text contains the local time, so the day depends on the time zone.
    EXPECT_TRUE(text.starts_with("[[CRASH]] Unhandled exception raised at 03/0")) << text;
    EXPECT_NE(text.find("\nbase.TimeoutException: Late."), text.npos);

    // Activating again replaces the targets but must keep the time of the previous crash, which
    // the next report mentions.
    CrashLogger::Activate({Condition::Never, Condition::Never, ""});
    // Code can throw values that aren't exception objects. A string and a number must still give a
    // readable message.
    base::Unhandled::Report(base::UnhandledKind::Thread, std::make_exception_ptr("A plain text"));
    base::Unhandled::Report(base::UnhandledKind::Thread, std::make_exception_ptr(42u));
    base::Clock::SetDevice(nullptr);
    ASSERT_EQ(log.Events().size(), 3u);
    EXPECT_NE(log.Events()[1].RenderMessage().find(" Previous raise was at "), std::string::npos);
    EXPECT_EQ(base::ErrorMessage(log.Events()[1].Exception), "A plain text");
    EXPECT_EQ(base::ErrorMessage(log.Events()[2].Exception), "42");
    GetOnlyFile(folder / "made/crashes"); // there is no second one
}

TEST(CrashLogger, WritesToTheConsoleWhenTheSharedLoggerIsSilent) {
    // No folder can be created in /proc, so writing the file fails and the reason must appear on
    // stderr.
    CrashLogger::Activate({Condition::IfGlobalLoggerMissed, Condition::IfGlobalLoggerMissed, "/proc/none"});
    const auto error = std::make_exception_ptr(base::TimeoutException());
    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    base::Unhandled::Report(base::UnhandledKind::Thread, error);
    {
        // While this object exists the shared logger takes the report, so the second crash must
        // not add a console text. Equal results of find and rfind mean there is at most one text,
        // and starts_with then shows there is one.
        RecordedLog log;
        base::Unhandled::Report(base::UnhandledKind::Thread, error);
    }
    const std::string console = testing::internal::GetCapturedStdout();
    EXPECT_EQ(console.find("[[CRASH]]"), console.rfind("[[CRASH]]"));
    EXPECT_TRUE(console.starts_with("[[CRASH]]"));
    EXPECT_NE(testing::internal::GetCapturedStderr().find("The crash log can't be written"), std::string::npos);
}

TEST(CrashLogger, RejectsInvalidOptions) {
    const auto message = [](const CrashLoggerOptions& options) -> std::string {
        try {
            CrashLogger::Activate(options);
        } catch (const base::ArgumentException& error) {
            return error.Message();
        }
        return "accepted";
    };
    // The number 3 has no enumerator. The message names the option at fault, and an empty path is
    // rejected only when a file could be written.
    EXPECT_EQ(message({Condition(3), Condition::Never, ""}),
              "Crash log write condition 3 is not valid. (Parameter 'options.writeToConsole')");
    EXPECT_EQ(message({Condition::Never, Condition::Always, ""}),
              "Path is null or empty. (Parameter 'options.crashLogRootPath')");
    EXPECT_EQ(message({Condition::Never, Condition::Never, ""}), "accepted");
    EXPECT_EQ((CrashLoggerOptions{Condition::Always, Condition::Never, "a/b"}.ToString()),
              "CrashLoggerOptions { writeToConsole = Always, writeToFile = Never, crashLogRootPath = a/b }");
}

void Fail() { throw base::TimeoutException(); }

TEST(CrashLoggerDeathTest, QueuedEventsReachTheirFileWhenTheProcessEnds) {
    // EXPECT_EXIT and EXPECT_DEATH each start a process that runs this test from the beginning. These processes find
    // the folder in the environment.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    std::optional<TempFolder> folder;
    // Only the first process creates the folder. A started process finds the variable already set
    // and writes to the same folder, where the first process later reads.
    if (!std::getenv("ENDED_LOGS")) setenv("ENDED_LOGS", folder.emplace().Path.c_str(), 1);
    const std::string path = std::getenv("ENDED_LOGS");
    const auto startAndEnd = [&path](bool crash) {
        CrashLogger::Activate({Condition::Never, Condition::Never, ""});
        AotLog::SetLogger(AotLogger(
            {MakeFileSink({path, crash ? "crash" : "end", "", LogEventLevel::Debug, "{Message}{NewLine}"})}, {}));
        for (int i = 0; i < 200; ++i) AotLog::Information("Event {Number}", i);
        // The exception can't leave a noexcept function, so std::terminate ends the process and no
        // handler of the test framework can catch it.
        if (crash) []() noexcept { Fail(); }();
        // Nothing disposes the logger before this call, so the queue must be written while the
        // process exits.
        std::exit(0);
    };
    EXPECT_EXIT(startAndEnd(false), testing::ExitedWithCode(0), "");
    EXPECT_DEATH(startAndEnd(true), "");
    EXPECT_TRUE(base::ReadTextFile(path + "/end.log").ends_with("Event 199\n"));
    // The crash report must follow the last of the 200 queued events, numbered 0 to 199, in the
    // same file.
    EXPECT_NE(base::ReadTextFile(path + "/crash.log").find("Event 199\nUnhandled exception raised at "),
              std::string::npos);
    unsetenv("ENDED_LOGS");
}

}
}
