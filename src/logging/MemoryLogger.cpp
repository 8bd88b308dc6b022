/*
 * Appends formatted entries to one string under a lock and cuts off its beginning when it exceeds
 * the limit. A reader can take the text away and put it back in front of newer entries.
 */
#include "logging/MemoryLogger.h"

#include "base/Errors.h"

namespace BX::Core {

void MemoryLogger::Log(LogType type, const std::string& layer, const LogValue& message) {
    const std::string entry = LogEntryText(type, layer, message.ToString()) + "\n";
    std::lock_guard guard(m_lock);
    if (m_isDisposed) throw base::ObjectDisposedException();
    m_log += entry;
    Truncate();
}

/// Removes a quarter of the log at once, so that the text isn't moved for each entry.
void MemoryLogger::Truncate() {
    if (m_log.size() <= MaxLogSize) return;
    // The caller holds the lock. At 4 MiB + 100 bytes, the search starts at 1 MiB + 100, so at
    // most 3 MiB remain, starting after a line end. Without a line end, everything is erased.
    const size_t lineEnd = m_log.find('\n', m_log.size() - MaxLogSize * 3 / 4);
    m_log.erase(0, lineEnd == m_log.npos ? lineEnd : lineEnd + 1);
}

void MemoryLogger::Dispose() {
    std::lock_guard guard(m_lock);
    m_isDisposed = true;
    m_log = std::string();
}

std::string MemoryLogger::CurrentLog() const {
    std::lock_guard guard(m_lock);
    return m_log;
}

void MemoryLogger::Clear() {
    std::lock_guard guard(m_lock);
    m_log.clear();
}

std::string MemoryLogger::ReadAndClear() {
    std::lock_guard guard(m_lock);
    return std::exchange(m_log, {});
}

void MemoryLogger::PutBack(std::string earlierLog) {
    std::lock_guard guard(m_lock);
    if (m_isDisposed) return;
    m_log = std::move(earlierLog) + m_log;
    Truncate();
}

}
