/*
 * Puts a bracketed prefix before the format string of each formatted message and lets the wrapped
 * handler do the rest. The switches are read per message, so they can be changed while other
 * threads log. The time of the last message and the identity of the main thread are atomics, which
 * is why no lock is needed.
 */
#include "logging/DebugLogHandler.h"

#include "base/Clock.h"

namespace BX::Core::Engine {

DebugLogHandler::DebugLogHandler(engine::ILogHandler& defaultLogHandler)
    : m_defaultLogHandler(defaultLogHandler), m_lastLogTime(base::Clock::Device().UtcNow()) {}

void DebugLogHandler::LogFormat(engine::LogType type, const base::Object* context, std::string_view format,
                                std::span<const base::FormatArgument> arguments) {
    // Without this check, a message with all switches off would begin with an empty "[] ".
    const bool hasPrefix = ShowTimestamp || ShowDeltaTime || ShowFrameCount;
    m_defaultLogHandler.LogFormat(type, context, hasPrefix ? FormatMessage(format) : std::string(format), arguments);
}

// Exceptions have no format string to extend, so they are forwarded without a prefix.
void DebugLogHandler::LogException(const std::exception_ptr& error, const base::Object* context) {
    m_defaultLogHandler.LogException(error, context);
}

std::string DebugLogHandler::FormatMessage(std::string_view format) {
    const base::DateTime now = base::Clock::Device().UtcNow();
    BXList<std::string> parts;
    if (ShowTimestamp) parts.Add(now.ToString("HH:mm:ss"));
    // The exchange reads the previous time and stores the new one in a single step, so two threads
    // can't both measure from the same message. The time only advances while ShowDeltaTime is set.
    if (ShowDeltaTime)
        parts.Add(base::ToText(static_cast<float>((now - m_lastLogTime.exchange(now)).TotalSeconds()), "N6"));
    if (ShowFrameCount) parts.Add(base::ToText(FrameCount()));
    return "[" + base::Join(" ", parts) + "] " + std::string(format);
}

/// The first thread that logs counts as the main thread. Returns -1 on all others, and -2 if the number isn't
/// available.
int32_t DebugLogHandler::FrameCount() {
    const std::thread::id current = std::this_thread::get_id();
    std::thread::id mainThread{};
    // If no thread is stored yet, the exchange stores this one and succeeds. Otherwise it fails
    // and loads the stored thread into mainThread for the comparison.
    if (!m_mainThread.compare_exchange_strong(mainThread, current) && mainThread != current) return -1;
    try {
        return engine::IEngineLog::Current().FrameCount();
    } catch (...) {
        return -2;
    }
}

}
