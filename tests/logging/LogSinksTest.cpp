/*
 * Checks how events become text and how that text reaches files. OutputTemplate is tested alone
 * with a fixed event, then AotLogger passes events through file sinks into temporary folders.
 * Tests that read a file dispose the logger first, because only then is everything sure to be
 * written.
 */
#include "logging/LogSinks.h"

#include "TempFolder.h"
#include "base/File.h"
#include "base/InviteKey.h"
#include "base/Json.h"
#include "logging/OutputTemplate.h"

#include <gtest/gtest.h>

namespace Aldermoor::Logging {
namespace {

TEST(OutputTemplate, ShowsEachPropertyOnce) {
    LogEvent event{LogEventLevel::Warning,
                   base::DateTime(2026, 3, 2, 15, 4, 5, base::DateTimeKind::Utc),
                   "Pool of {Type} has {@Stats} {{so}} {Missing}, {Count,4}|{Count,-4}|",
                   nullptr,
                   {{"Type", "Ping"},
                    {"Stats", base::Json::Parse(R"({"Size":2,"Owner":"me"})")},
                    {"Count", 7},
                    {"ThreadId", 1},
                    {"SourceContext", "Pools"}}};
    // The format "lj" shows strings without quotes. {Count,4} aligns to the right and {Count,-4}
    // to the left. An unknown name stays visible in the message as {Missing}, but {Absent} in the
    // template gives nothing. {Properties} has only ThreadId left, since the message and the
    // template already show the others.
    EXPECT_EQ(OutputTemplate("[{Level:u3}] [{SourceContext}]{NewLine}{Message:lj} {Properties} {Absent}{Exception}")
                  .Render(event),
              "[WRN] [Pools]\n"
              R"(Pool of Ping has {"Size":2,"Owner":"me"} {so} {Missing},    7|7   | {"ThreadId":1} )");
    EXPECT_TRUE(
        OutputTemplate("{Message}").Render(event).starts_with(R"(Pool of "Ping" has {"Size":2,"Owner":"me"} {so} )"));
    event.Exception = std::make_exception_ptr(base::TimeoutException("Late."));
    EXPECT_TRUE(OutputTemplate("{Timestamp} {Level} {Exception}")
                    .Render(event)
                    .starts_with("03/02/2026 15:04:05 Z Warning base.TimeoutException: Late."));
}

TEST(FileSink, StartsNewFilesAndKeepsTheNewest) {
    const TempFolder folder;
    // The first three files have the sink's prefix and count as its old logs. The last one doesn't
    // and must survive.
    for (const char* old : {"ZR_old1.log", "ZR_old2.log", "ZR_old3.log", "other.log"})
        base::WriteFile(folder / old, base::AsBytes(old));
    {
        // Up to three files of 100 bytes. Each has space for two lines.
        const LogFile file{folder.Path, "ZR_", "now", LogEventLevel::Information, "{Message:lj}{NewLine}", 100, 3};
        const AotLogger logger({MakeFileSink(file)}, {});
        logger.Debug("Too low.");
        // A line has 43 bytes: a digit, a space, 40 letters and the line break. Two lines make 86
        // bytes and a third would exceed 100, so five events fill three files with two, two and
        // one lines.
        for (int i = 0; i < 5; ++i) logger.Information("{Number} {Text}", i, std::string(40, 'x'));
        logger.Dispose();
        // Logging after Dispose must neither fail nor write anything.
        logger.Information("Too late.");
    }
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(folder.Path))
        names.insert(entry.path().filename().string());
    EXPECT_EQ(names, (std::set<std::string>{"ZR_now.log", "ZR_now.1.log", "ZR_now.2.log", "other.log"}));
    // The newest event is in the file without a number.
    EXPECT_EQ(base::ReadTextFile(folder / "ZR_now.log"), "4 " + std::string(40, 'x') + "\n");
}

TEST(FileSink, WritesWholeEventsOfSeveralThreads) {
    const TempFolder folder;
    const AotLogger logger(
        {MakeFileSink({folder / "made", "log", "", LogEventLevel::Information, "{Message:lj}{NewLine}"})}, {});
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t)
        threads.emplace_back([&logger] {
            // Number isn't in the message or the template, so all lines are equal and have the
            // same length.
            for (int i = 0; i < 500; ++i) logger.ForContext("Number", i).Warning("An event of {Length}.", "one line");
        });
    for (auto& thread : threads) thread.join();
    logger.Dispose();
    const std::string text = base::ReadTextFile(folder / "made/log.log");
    const std::string line = "An event of one line.\n";
    ASSERT_EQ(text.size(), 2000 * line.size());
    // Had two threads mixed their text, some step of one line length would meet different
    // characters.
    for (size_t at = 0; at < text.size(); at += line.size()) ASSERT_EQ(text.compare(at, line.size(), line), 0);
}

TEST(FileSink, HidesTheKeysOfFriends) {
    const TempFolder folder;
    const std::string key = base::InviteKey{base::Bytes(32, 7), base::Bytes(16, 8)}.ToPath();
    const AotLogger logger({MakeFileSink({folder.Path, "log", "", LogEventLevel::Information, "{Message:lj}"})}, {});
    // The second value also contains "/~" but isn't a key, so it must stay as it is.
    logger.Information("Connecting to wss://ann.example{Key}/master, not {Place}.", key, "a/~/friends");
    logger.Dispose();
    EXPECT_EQ(base::ReadTextFile(folder / "log.log"), "Connecting to wss://ann.example/~***/master, not a/~/friends.");
}

TEST(FileSink, TheGameContinuesWithoutAFile) {
    // No folder can be created in /proc. The test passes when none of these calls throws.
    const AotLogger logger({MakeFileSink({"/proc/none", "log", "", LogEventLevel::Information, "{Message}"})}, {});
    logger.Information("Lost.");
    logger.Dispose();
}

}
}
