#pragma once

#include "logging/ILogger.h"

#include <mutex>

namespace BX::Core {

/// Collects the entries as one growing text. Any thread may log, read and clear.
class MemoryLogger : public base::Object, public ILogger {
public:
    void Log(LogType type, const std::string& layer, const LogValue& message) override;
    /// Forgets everything. Later entries throw ObjectDisposedException.
    void Dispose() override;

    std::string CurrentLog() const;
    void Clear();

private:
    mutable std::mutex m_lock;
    std::string m_log;
    bool m_isDisposed = false;
};

}
