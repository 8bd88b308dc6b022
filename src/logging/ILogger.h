#pragma once

#include "base/Object.h"
#include "logging/EngineLog.h"
#include "logging/Logger.h"

namespace BX::Core {

/// Something that keeps or shows log entries.
class ILogger {
public:
    using LogValue = Aldermoor::Logging::LogValue;

    virtual ~ILogger() = default;
    virtual void Log(LogType type, const std::string& layer, const LogValue& message) = 0;
    /// No entries come after this.
    virtual void Dispose() {}

    /// Takes the engine's messages: IEngineLog::EventMessageReceived += KeptMethod<&ILogger::LogEngineMessage>(logger).
    void LogEngineMessage(const std::string& message, const std::string& stackTrace, engine::LogType type);
};

/// The entry as the plain logs have it: a line with universal time, layer and type, then the message.
std::string LogEntryText(LogType type, std::string_view layer, std::string_view message);

}
