/*
 * Forwards entries of the game code to the structured log and then to the subscribers of EventLog.
 * The type determines the level, and a layer becomes the source context.
 */
#include "logging/Logger.h"

#include "base/Errors.h"
#include "logging/AotLog.h"

namespace BX::Core {

namespace {
using Aldermoor::Logging::AotLog;
using Aldermoor::Logging::AotLogger;
using Aldermoor::Logging::LogEventLevel;

// A combination such as Info and Warning (5) matches no case and throws. Log catches this and
// reports it.
LogEventLevel LevelOf(LogType type) {
    switch (type) {
    case LogType::None: return LogEventLevel::Verbose;
    case LogType::Info: return LogEventLevel::Debug;
    case LogType::Warning: return LogEventLevel::Warning;
    case LogType::Error:
    case LogType::Assert: return LogEventLevel::Error;
    default: throw base::InvalidOperationException();
    }
}

void WriteToStructuredLog(LogType type, std::string_view layer, const Logger::LogValue& message) {
    const LogEventLevel level = LevelOf(type);
    // This check comes first so that a disabled level doesn't cost the creation of a context.
    if (!AotLog::Logger().IsEnabled(level)) return;
    const AotLogger logger = layer.empty() ? AotLog::Logger() : AotLog::Logger().ForContext("SourceContext", layer);
    // A string serves as the template itself, while values such as numbers fill a placeholder.
    if (const auto* text = message.As<std::string>())
        logger.Write(level, *text);
    else if (const auto* error = message.As<std::exception_ptr>())
        logger.Write(level, *error, "Exception occurred.");
    else
        logger.Write(level, "{Msg}", message);
}
}

void Logger::Log(std::string_view layer, const LogValue& message, LogType type) noexcept {
    // Handlers of EventLog can log entries themselves. This limit prevents an endless recursion.
    static constexpr int MaxNesting = 3;
    static thread_local int t_nesting = 0;
    // The count is kept per thread. An entry, one logged by its handler and one logged by the
    // handler of that are processed, and a fourth level is dropped silently.
    if (t_nesting == MaxNesting) return;
    ++t_nesting;
    try {
        WriteToStructuredLog(type, layer, message);
        if (EventLog) EventLog.SafeInvoke(type, std::string(layer), message);
    } catch (...) {
        AotLog::Error(std::current_exception(), "Failed to write a log entry.");
    }
    --t_nesting;
}

}
