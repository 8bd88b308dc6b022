#pragma once

#include "base/Format.h"
#include "base/Object.h"
#include "core/events/Event.h"

#include <exception>

// The part of the engine's log that the layers below the engine need.

namespace engine {

ENUM(LogType, int32_t, Error, Assert, Warning, Log, Exception)

/// Receives every message of the engine's log. The context is the object that the message is about, or null.
class ILogHandler {
public:
    virtual ~ILogHandler() = default;
    virtual void LogFormat(LogType type, const base::Object* context, std::string_view format,
                           std::span<const base::FormatArgument> arguments) = 0;
    virtual void LogException(const std::exception_ptr& error, const base::Object* context) = 0;
};

/// The engine installs its log when it starts. Until then, messages only go to the structured log.
class IEngineLog : public ILogHandler {
public:
    /// Throws if called outside of the main thread.
    virtual int32_t FrameCount() const = 0;
    virtual bool IsDebugBuild() const = 0;
    virtual bool IsDeveloperConsoleVisible() const = 0;
    virtual void SetDeveloperConsoleVisible(bool isVisible) = 0;

    /// Set if the next message of this thread is in the structured log already, so that it isn't written there twice.
    static inline thread_local bool IsNextAlreadyLogged = false;

    static IEngineLog& Current() noexcept;
    /// The log must live until another one is installed. Null restores the initial log.
    static void Install(IEngineLog* log) noexcept;

    /// Message, stack trace (for errors only) and type. Raised for every message of the engine's log, on the thread
    /// that logged it.
    [[clang::no_destroy]] static constinit inline ActionNative<std::string, std::string, LogType> EventMessageReceived;
};

}
