#include "async/ThreadSyncContext.h"
#include "base/Clock.h"
#include "base/Format.h"
#include "base/Text.h"
#include "base/Unhandled.h"
#include "logging/CrashLogger.h"
#include "logging/LogSinks.h"

#include <signal.h>

// So far the program starts what everything else stands on, and runs its frames until it is told to end.

namespace {
using namespace Aldermoor::Logging;

constexpr timespec FrameTime{.tv_sec = 0, .tv_nsec = 1'000'000'000 / 60};

std::string StartLogs() {
    CrashLogger::Activate();
    const std::string crashes = CrashLoggerOptions::Version2().crashLogRootPath;
    const LogFile file{.Folder = std::filesystem::path(crashes).parent_path(),
                       .Name = "rimehold_",
                       .Stamp = base::Clock::Device().Now().ToString("yyyy-MM-dd_HH-mm-ss"),
                       .MinimumLevel = LogEventLevel::Information,
                       .OutputTemplate = "{Timestamp} [{Level:u3}] {Message:lj}{NewLine}{Exception}"};
    AotLog::SetLogger({{MakeFileSink(file), MakeConsoleSink(LogEventLevel::Information, "{Message:lj}{NewLine}")}, {}});
    return file.Path();
}

/// "--frames 100" ends the program after so many frames.
int64_t ReadFrameLimit(std::span<char*> arguments) {
    if (arguments.size() == 1) return std::numeric_limits<int64_t>::max();
    const bool isKnown = arguments.size() == 3 && std::string_view(arguments[1]) == "--frames";
    return isKnown ? base::TryParse<int64_t>(arguments[2]).value_or(-1) : -1;
}

/// Waits for the next frame. False when the system or the player asked the program to end.
bool WaitForFrame(const sigset_t& endSignals) { return sigtimedwait(&endSignals, nullptr, &FrameTime) < 0; }
}

int main(int count, char** arguments) {
    const int64_t frameLimit = ReadFrameLimit({arguments, size_t(count)});
    if (frameLimit < 0) {
        std::fprintf(stderr, "Usage: %s [--frames N]\n", arguments[0]);
        return 2;
    }
    sigset_t endSignals;
    sigemptyset(&endSignals);
    sigaddset(&endSignals, SIGINT);
    sigaddset(&endSignals, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &endSignals, nullptr); // before any thread starts, since each inherits it

    const std::string logPath = StartLogs();
    const auto context = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope scope(context);
    context->SetCallbackTimeout(base::TimeSpan::FromSeconds(90));
    context->SetTickingRunMode(true);
    AotLog::Information("Rimehold's foundation runs; there is no game in it yet. Log: {Path}. End it with Ctrl+C.",
                        logPath);

    int64_t frame = 0;
    while (frame < frameLimit && WaitForFrame(endSignals)) {
        base::Unhandled::Run(base::UnhandledKind::Frame, [&] { context->Tick(); });
        ++frame;
    }
    AotLog::Information("Ended after {Frames} frames.", frame);
}
