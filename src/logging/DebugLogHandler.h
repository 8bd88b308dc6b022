#pragma once

#include "base/DateTime.h"
#include "logging/EngineLog.h"

#include <atomic>
#include <thread>

namespace BX::Core::Engine {

/// Prefixes the engine's messages with times and frame numbers and forwards them to another handler. Thread-safe.
class DebugLogHandler : public engine::ILogHandler {
public:
    /// The other handler must outlive this one.
    explicit DebugLogHandler(engine::ILogHandler& defaultLogHandler);

    /// Adds the time in UTC.
    std::atomic<bool> ShowTimestamp = false;
    /// Adds the seconds since the previous message.
    std::atomic<bool> ShowDeltaTime = false;
    /// Adds the frame number: -1 on all threads but the first that logged, and -2 if it isn't available.
    std::atomic<bool> ShowFrameCount = false;

    void LogFormat(engine::LogType type, const base::Object* context, std::string_view format,
                   std::span<const base::FormatArgument> arguments) override;
    void LogException(const std::exception_ptr& error, const base::Object* context) override;

private:
    std::string FormatMessage(std::string_view format);
    int32_t FrameCount();

    engine::ILogHandler& m_defaultLogHandler;
    std::atomic<base::DateTime> m_lastLogTime;
    std::atomic<std::thread::id> m_mainThread{};
};

}
