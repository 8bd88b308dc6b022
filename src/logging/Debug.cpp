/*
 * Carries messages both ways between the engine's log and the game's log. The Debug functions turn
 * a message into text and hand it to Write, which raises EventLog and then passes the text to the
 * current engine log. LogEngineMessage takes entries from the engine to an ILogger through ToBX,
 * while LoggerOutputEngine takes the game's entries to Debug. The thread-local IsNextAlreadyLogged
 * tells the engine's log that such an entry has been stored before.
 */
#include "logging/Debug.h"

#include "base/Errors.h"
#include "logging/AotLog.h"
#include "logging/ILogger.h"

using engine::IEngineLog;
using EngineLogType = engine::LogType;

namespace {
// A failure goes to AotLog rather than back to the engine's log, which has just failed and might
// fail again.
template <class F> void WriteSafely(F write) noexcept {
    try {
        write();
    } catch (...) {
        Aldermoor::Logging::AotLog::Error(std::current_exception(), "Failed to write a message to the engine's log.");
    }
}
}

void Debug::Write(EngineLogType eventType, EngineLogType logType, const std::string& text,
                  const base::Object* context) noexcept {
    // If a receiver's exception gets out of the event, the message isn't written, since both steps
    // share one guard.
    WriteSafely([&] {
        EventLog.SafeInvoke(text, context, eventType);
        // The text is passed as an argument of "{0}", not as the format, so that braces in it
        // aren't taken for placeholders.
        const base::FormatArgument argument = text;
        IEngineLog::Current().LogFormat(logType, context, "{0}", {&argument, 1});
    });
}

void Debug::LogError(const LogValue& message, const base::Object* context) {
    Write(EngineLogType::Error, EngineLogType::Error, message.ToString(), context);
}

void Debug::LogWarning(const LogValue& message, const base::Object* context) {
    Write(EngineLogType::Warning, EngineLogType::Warning, message.ToString(), context);
}

void Debug::LogAssert(const LogValue& message, const base::Object* context) {
    // Receivers of EventLog still see the type Assert, although the engine's log gets a warning. A
    // null message leaves just the prefix.
    Write(EngineLogType::Assert, EngineLogType::Warning, "ASSERT: " + (message.IsNull() ? "" : message.ToString()),
          context);
}

void Debug::LogException(const std::exception_ptr& exception, const base::Object* context) noexcept {
    WriteSafely([&] {
        EventLog.SafeInvoke(base::ErrorMessage(exception), context, EngineLogType::Exception);
        IEngineLog::Current().LogException(exception, context);
    });
}

BX::Core::LogType ToBX(EngineLogType type) {
    using BX::Core::LogType;
    switch (type) {
    case EngineLogType::Error: return LogType::Error;
    case EngineLogType::Assert: return LogType::Assert;
    case EngineLogType::Warning: return LogType::Warning;
    case EngineLogType::Log: return LogType::Info;
    case EngineLogType::Exception: return LogType::Error;
    }
    throw base::NotSupportedException("Type " + base::EnumText(type) + " is not implemented!");
}

namespace BX::Core {

void ILogger::LogEngineMessage(const std::string& message, const std::string& stackTrace, EngineLogType type) {
    Log(ToBX(type), "", message + "\n" + stackTrace);
}

void LoggerOutputEngine::Log(LogType type, const std::string& layer, const Logger::LogValue& message) {
    // Layer "Net" and message "Lost" give "[Net] Lost"; without a layer, the text is "Lost".
    const std::string text = layer.empty() ? message.ToString() : base::Format("[{0}] {1}", layer, message);
    // The structured log has the entry already, so the engine's log mustn't write it there again.
    switch (type) {
    // Must return before the flag is set: nothing is written here, so the flag would stay set and
    // suppress the next, unrelated message of this thread.
    case LogType::Info: return;
    case LogType::Warning:
    case LogType::Assert: IEngineLog::IsNextAlreadyLogged = true; return Debug::LogWarning(text);
    case LogType::Error: IEngineLog::IsNextAlreadyLogged = true; return Debug::LogError(text);
    default:
        throw base::Exception(base::Format("LoggerOutputEngine. Unknown LogType {0} for message: {1}", type, text));
    }
}

}
