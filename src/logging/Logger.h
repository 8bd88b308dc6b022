#pragma once

#include "core/events/Event.h"
#include "logging/LogValue.h"

namespace BX::Core {

/// An entry has one of these types; filters and switches hold several.
FLAGS(LogType, uint8_t, None = 0, Info = 1, Warning = 4, Error = 8, Assert = 16, All = 29)
constexpr LogType RemoveFlag(LogType value, LogType flag) { return value & ~flag; }

/// The log of the game code. An entry is a message, a type and, if the caller names one, a layer such as "MPLogger".
/// Entries go to the structured log, where Info is written as Debug, and to who subscribes. Logging never fails the
/// caller, and handlers may log too.
class Logger {
public:
    using LogValue = Aldermoor::Logging::LogValue;

    /// Type, layer (empty for none) and message. Raised on the thread that logs, on several at once.
    [[clang::no_destroy]] static constinit inline ActionNative<LogType, std::string, LogValue> EventLog;

    static void Log(const LogValue& message) { Log("", message); }
    static void Log(std::string_view layer, const LogValue& message, LogType type = LogType::Info) noexcept;
    static void LogWarning(const LogValue& message) { Log("", message, LogType::Warning); }
    static void LogWarning(std::string_view layer, const LogValue& message) { Log(layer, message, LogType::Warning); }
    static void LogError(const LogValue& message) { Log("", message, LogType::Error); }
    static void LogError(std::string_view layer, const LogValue& message) { Log(layer, message, LogType::Error); }
    static void LogAssert(const LogValue& message) { Log("", message, LogType::Assert); }
};

}
