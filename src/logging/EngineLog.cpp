/*
 * Holds the engine log that is currently installed and supplies a substitute while there is none.
 * The substitute formats messages itself and writes them to AotLog, so that code can log before
 * the engine runs. Current never returns null, and callers needn't check.
 */
#include "logging/EngineLog.h"

#include "base/Errors.h"
#include "logging/AotLog.h"

namespace engine {

namespace {
using Aldermoor::Logging::AotLog;
using Aldermoor::Logging::LogEventLevel;

class FallbackLog : public IEngineLog {
    void LogFormat(LogType type, const base::Object*, std::string_view format,
                   std::span<const base::FormatArgument> arguments) override {
        // Resets the flag while reading it, so that it suppresses one message and not the ones
        // after it.
        if (std::exchange(IsNextAlreadyLogged, false)) return;
        // Assert and Exception have no case of their own and become errors.
        const LogEventLevel level = type == LogType::Log       ? LogEventLevel::Information
                                    : type == LogType::Warning ? LogEventLevel::Warning
                                                               : LogEventLevel::Error;
        // The finished text is a property value, so braces in it aren't parsed as a message
        // template.
        AotLog::Logger().Write(level, "{Message}", base::FormatList(format, arguments));
    }
    void LogException(const std::exception_ptr& error, const base::Object*) override {
        AotLog::Error(error, "Exception occurred.");
    }
    int32_t FrameCount() const override { throw base::InvalidOperationException("The engine isn't running yet."); }
    bool IsDebugBuild() const override { return false; }
    bool IsDeveloperConsoleVisible() const override { return false; }
    void SetDeveloperConsoleVisible(bool) override {}
};

std::atomic<IEngineLog*> s_current = nullptr;
}

IEngineLog& IEngineLog::Current() noexcept {
    // Never deleted, so that destructors of static objects can still log while the process exits.
    static IEngineLog& fallbackLog = *new FallbackLog;
    // Pairs with the release in Install: a thread that sees the pointer also sees the fully
    // constructed log behind it.
    IEngineLog* const installed = s_current.load(std::memory_order_acquire);
    return installed ? *installed : fallbackLog;
}

void IEngineLog::Install(IEngineLog* log) noexcept { s_current.store(log, std::memory_order_release); }

}
