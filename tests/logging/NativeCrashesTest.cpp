/*
 * Crashes a child process in four ways and checks the report that it leaves. EXPECT_DEATH runs the
 * closure in the child, which logs 10,000 events and crashes; the parent then matches the child's
 * error output and reads the file from the temporary folder.
 */
#include "logging/NativeCrashes.h"

#include "TempFolder.h"
#include "base/File.h"
#include "base/Thread.h"
#include "logging/AotLog.h"

#include <latch>

#include <gmock/gmock.h>

namespace Aldermoor::Logging {
namespace {

enum class Crash { Fault, TwoFaults, Abort, EndlessCall };

// The addition after the call keeps this from being a tail call, and optnone keeps the recursion
// from being optimised away, so the stack does run out.
[[clang::disable_sanitizer_instrumentation, clang::optnone]] int CallEndlessly(int depth) {
    return depth < 0 ? 0 : CallEndlessly(depth + 1) + 1;
}

// Address 8 lies in the unmapped first page. Without the sanitizers' checks, the write itself
// raises SIGSEGV.
[[clang::no_sanitize("address", "undefined")]] void CauseFault() { *reinterpret_cast<volatile int*>(8) = 1; }

void CauseCrash(Crash crash) {
    if (crash == Crash::Abort) std::abort();
    if (crash == Crash::Fault) CauseFault();
    if (crash == Crash::TwoFaults) {
        // Makes both threads fault at nearly the same time.
        std::latch start(2);
        const auto run = [&] {
            start.arrive_and_wait();
            CauseFault();
        };
        const auto thread = base::Thread::Start("", run);
        run();
    }
    // Reached for EndlessCall alone, as the other cases end the process above.
    base::Thread::Start("", [] { CallEndlessly(0); })->Join();
}

TEST(NativeCrashesDeathTest, LeaveAReport) {
    for (const auto crash : {Crash::Fault, Crash::TwoFaults, Crash::Abort, Crash::EndlessCall}) {
        const TempFolder folder;
        const auto run = [&] {
            NativeCrashes::ReportTo(folder / "made", "crash_report", "Game 1.2");
            AotLog::SetLogger(AotLogger({NativeCrashes::MakeSink(LogEventLevel::Debug, "{Message}{NewLine}")}, {}));
            for (int i = 0; i < 10'000; ++i) AotLog::Information("Event {Number}", i);
            CauseCrash(crash);
        };
        EXPECT_DEATH(run(), "Game 1.2 was ended by SIG[A-Z]+. The report is in '.*/made/crash_report_.*.log'.");
        const std::string report = base::ReadTextFile(std::filesystem::directory_iterator(folder / "made")->path());
        EXPECT_THAT(report, testing::StartsWith(std::string("Game 1.2 was ended by SIG") +
                                                (crash == Crash::Abort ? "ABRT" : "SEGV")));
        EXPECT_THAT(report, testing::HasSubstr("at tests/logging/NativeCrashesTest.cpp:"));
        EXPECT_THAT(report, testing::EndsWith("Event 9998\nEvent 9999\n"));
    }
}

}
}
