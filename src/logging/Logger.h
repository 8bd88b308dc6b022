#pragma once

#include "logging/LogValue.h"

namespace BX::Core {

/// What a log entry is. Filters and switches hold several of them combined.
enum class LogType : uint8_t {
    None = 0,
    Info = 1,
    Warning = 4,
    Error = 8,
    Assert = 16,
    All = Info | Warning | Error | Assert,
};
constexpr LogType operator|(LogType a, LogType b) { return LogType(uint8_t(a) | uint8_t(b)); }
constexpr bool Contains(LogType set, LogType types) { return (uint8_t(set) & uint8_t(types)) == uint8_t(types); }
constexpr LogType RemoveFlag(LogType set, LogType flag) { return LogType(uint8_t(set) & ~uint8_t(flag)); }

/// The log of the game code. An entry is a message, a type and, if the caller names one, a layer such as "MPLogger".
/// Entries go to the structured log; Info is written there as Debug. Logging never fails the caller, on any thread.
class Logger {
public:
    using LogValue = Aldermoor::Logging::LogValue;

    static void Log(const LogValue& message) { Log("", message); }
    static void Log(std::string_view layer, const LogValue& message, LogType type = LogType::Info) noexcept;
    static void LogWarning(const LogValue& message) { Log("", message, LogType::Warning); }
    static void LogWarning(std::string_view layer, const LogValue& message) { Log(layer, message, LogType::Warning); }
    static void LogError(const LogValue& message) { Log("", message, LogType::Error); }
    static void LogError(std::string_view layer, const LogValue& message) { Log(layer, message, LogType::Error); }
    static void LogAssert(const LogValue& message) { Log("", message, LogType::Assert); }
};

}
