#include "logging/MemoryLogger.h"

namespace BX::Core {

void MemoryLogger::Log(LogType type, const std::string& layer, const LogValue& message) {
    const std::string entry = LogEntryText(type, layer, message.ToString()) + "\n";
    std::lock_guard guard(m_lock);
    m_log += entry;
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
