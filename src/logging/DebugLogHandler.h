#pragma once

#include "base/DateTime.h"
#include "logging/EngineLog.h"

#include <atomic>
#include <thread>

namespace BX::Core::Engine {

/// Puts times and frame numbers before the engine's messages and hands them to another handler. Any thread may log.
class DebugLogHandler : public engine::ILogHandler {
public:
    /// The other handler must outlive this one.
    explicit DebugLogHandler(engine::ILogHandler& defaultLogHandler);

    /// The universal time.
    std::atomic<bool> ShowTimestamp = false;
    /// The seconds since the message before.
    std::atomic<bool> ShowDeltaTime = false;
    /// -1 on other threads than the first that logged, -2 when the number can't be read.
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
