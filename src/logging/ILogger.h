#pragma once

#include "base/Object.h"
#include "logging/EngineLog.h"
#include "logging/Logger.h"

namespace BX::Core {

/// Stores or displays log entries.
class ILogger {
public:
    using LogValue = Aldermoor::Logging::LogValue;

    virtual ~ILogger() = default;
    virtual void Log(LogType type, const std::string& layer, const LogValue& message) = 0;
    /// Called after the last entry.
    virtual void Dispose() {}

    /// Logs a message of the engine. Subscribe it with
    /// IEngineLog::EventMessageReceived += OwningMethod<&ILogger::LogEngineMessage>(logger).
    void LogEngineMessage(const std::string& message, const std::string& stackTrace, engine::LogType type);
};

/// Formats an entry for plain text logs: a line with the time in UTC, the layer and the type, then the message.
std::string LogEntryText(LogType type, std::string_view layer, std::string_view message);

}
