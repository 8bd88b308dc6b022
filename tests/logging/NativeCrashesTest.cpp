#include "logging/NativeCrashes.h"

#include "TempFolder.h"
#include "base/File.h"
#include "logging/AotLog.h"

#include <gmock/gmock.h>

namespace Aldermoor::Logging {
namespace {

[[clang::no_sanitize("address", "undefined")]] void Crash(bool byAbort) {
    if (byAbort) std::abort();
    *reinterpret_cast<volatile int*>(8) = 1;
}

TEST(NativeCrashesDeathTest, LeaveAReport) {
    for (const bool byAbort : {false, true}) {
        const TempFolder folder;
        const auto crash = [&] {
            NativeCrashes::ReportTo(folder / "made", "crash_report", "Game 1.2");
            AotLog::SetLogger(AotLogger({NativeCrashes::MakeSink(LogEventLevel::Debug, "{Message}{NewLine}")}, {}));
            for (int i = 0; i < 10'000; ++i) AotLog::Information("Event {Number}", i);
            Crash(byAbort);
        };
        EXPECT_DEATH(crash(), "Game 1.2 was ended by SIG[A-Z]+. A report lies in '.*/made/crash_report_.*.log'.");
        const std::string report = base::ReadTextFile(std::filesystem::directory_iterator(folder / "made")->path());
        EXPECT_THAT(report,
                    testing::StartsWith(std::string("Game 1.2 was ended by SIG") + (byAbort ? "ABRT" : "SEGV")));
        EXPECT_THAT(report, testing::HasSubstr("at tests/logging/NativeCrashesTest.cpp:"));
        EXPECT_THAT(report, testing::EndsWith("Event 9998\nEvent 9999\n"));
    }
}

}
}
