#pragma once

#include "logging/EngineLog.h"
#include "logging/Logger.h"

/// Writes to the engine's log, where developers see each message with the object that it is about. Never throws.
struct Debug {
    using LogValue = Aldermoor::Logging::LogValue;

    /// Text, context and type. Raised before each message is written.
    [[clang::no_destroy]] static constinit inline ActionNative<std::string, const base::Object*, engine::LogType>
        EventLog;

    static void LogError(const LogValue& message, const base::Object* context = nullptr);
    static void LogWarning(const LogValue& message, const base::Object* context = nullptr);
    /// Logged as a warning that begins with "ASSERT: ".
    static void LogAssert(const LogValue& message, const base::Object* context = nullptr);
    static void LogException(const std::exception_ptr& exception, const base::Object* context = nullptr) noexcept;
    /// Does nothing unless LOGGER_DEBUG_ENABLE is defined.
    static void Log([[maybe_unused]] const LogValue& message, [[maybe_unused]] const base::Object* context = nullptr) {
#ifdef LOGGER_DEBUG_ENABLE
        Write(engine::LogType::Log, engine::LogType::Log, message.ToString(), context);
#endif
    }

    static bool developerConsoleVisible() { return engine::IEngineLog::Current().IsDeveloperConsoleVisible(); }
    static void SetDeveloperConsoleVisible(bool isVisible) {
        engine::IEngineLog::Current().SetDeveloperConsoleVisible(isVisible);
    }
    static bool isDebugBuild() { return engine::IEngineLog::Current().IsDebugBuild(); }

private:
    static void Write(engine::LogType eventType, engine::LogType logType, const std::string& text,
                      const base::Object* context) noexcept;
};

/// Converts a message type of the engine's log to that of the game's log.
BX::Core::LogType ToBX(engine::LogType type);

namespace BX::Core {

/// A callback for FilteredLogger that writes entries of the game's log to the engine's log, except those of type Info.
struct LoggerOutputEngine {
    static void Log(LogType type, const std::string& layer, const Logger::LogValue& message);
};

}
