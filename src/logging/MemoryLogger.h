#pragma once

#include "logging/ILogger.h"

#include <mutex>

namespace BX::Core {

/// Collects the entries as one text. Any thread may log, read and clear. When it grows too long, the oldest entries
/// give way.
class MemoryLogger : public base::Object, public ILogger {
public:
    static constexpr size_t LongestLog = 4 << 20; ///< in bytes

    void Log(LogType type, const std::string& layer, const LogValue& message) override;
    /// Forgets everything. Later entries throw ObjectDisposedException.
    void Dispose() override;

    std::string CurrentLog() const;
    void Clear();
    /// Reads and clears at once, so that no entry gets lost.
    std::string Take();
    /// What was taken and is needed after all, before all that came since.
    void PutBack(std::string earlier);

private:
    void Shorten();

    mutable std::mutex m_lock;
    std::string m_log;
    bool m_isDisposed = false;
};

}
