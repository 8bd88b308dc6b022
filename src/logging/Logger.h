#pragma once

#include "core/events/Event.h"
#include "logging/LogValue.h"

namespace BX::Core {

/// An entry has exactly one of these types. Filters and settings combine several.
FLAGS(LogType, uint8_t, None = 0, Info = 1, Warning = 4, Error = 8, Assert = 16, All = 29)
constexpr LogType RemoveFlag(LogType value, LogType flag) { return value & ~flag; }

/// The log of the game code. An entry consists of a message, a type and optionally a layer such as "MPLogger". Entries
/// go to the structured log, where Info becomes Debug, and to subscribers. Logging never throws, and handlers may log,
/// too.
class Logger {
public:
    using LogValue = Aldermoor::Logging::LogValue;

    /// Type, layer (may be empty) and message. Raised on the thread that logs, so possibly on several threads at the
    /// same time.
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
