#pragma once

#include "logging/ILogger.h"

#include <mutex>

namespace BX::Core {

/// Collects the entries as one string. Thread-safe. If it gets too long, the oldest entries are dropped.
class MemoryLogger : public base::Object, public ILogger {
public:
    static constexpr size_t MaxLogSize = 4 << 20; ///< in bytes

    void Log(LogType type, const std::string& layer, const LogValue& message) override;
    /// Clears the log. Later calls of Log throw ObjectDisposedException.
    void Dispose() override;

    std::string CurrentLog() const;
    void Clear();
    /// Returns the log and clears it atomically, so that no entry is lost.
    std::string ReadAndClear();
    /// Puts back a text that was taken from the log, before the entries that were logged since.
    void PutBack(std::string earlierLog);

private:
    void Truncate();

    mutable std::mutex m_lock;
    std::string m_log;
    bool m_isDisposed = false;
};

}
