#pragma once

#include "base/Format.h"
#include "base/Object.h"
#include "core/events/Event.h"

#include <exception>

// The engine's log, as far as the code below the engine needs it.

namespace engine {

ENUM(LogType, int32_t, Error, Assert, Warning, Log, Exception)

/// Takes every message of the engine's log. The context is the object that the message is about, or null.
class ILogHandler {
public:
    virtual ~ILogHandler() = default;
    virtual void LogFormat(LogType type, const base::Object* context, std::string_view format,
                           std::span<const base::FormatArgument> arguments) = 0;
    virtual void LogException(const std::exception_ptr& error, const base::Object* context) = 0;
};

/// The engine installs itself when it starts. Until then messages go to the structured log.
class IEngineLog : public ILogHandler {
public:
    /// Throws on other threads than the main thread.
    virtual int32_t FrameCount() const = 0;
    virtual bool IsDebugBuild() const = 0;
    virtual bool IsDeveloperConsoleVisible() const = 0;
    virtual void SetDeveloperConsoleVisible(bool isVisible) = 0;

    /// The next message of this thread stands in the structured log already, and isn't repeated there.
    static inline thread_local bool IsNextLoggedAlready = false;

    static IEngineLog& Current() noexcept;
    /// The log must live until another is installed. Null installs the one from before the start.
    static void Install(IEngineLog* log) noexcept;

    /// Message, stack trace (of errors alone) and type: every message of the engine's log, on the thread that logged.
    [[clang::no_destroy]] static constinit inline ActionNative<std::string, std::string, LogType> EventMessageReceived;
};

}
