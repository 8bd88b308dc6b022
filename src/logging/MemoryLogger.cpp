#include "logging/MemoryLogger.h"

#include "base/Errors.h"

namespace BX::Core {

void MemoryLogger::Log(LogType type, const std::string& layer, const LogValue& message) {
    const std::string entry = LogEntryText(type, layer, message.ToString()) + "\n";
    std::lock_guard guard(m_lock);
    if (m_isDisposed) throw base::ObjectDisposedException();
    m_log += entry;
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

}
