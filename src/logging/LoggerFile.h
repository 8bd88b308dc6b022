#pragma once

#include "logging/FirstFailure.h"
#include "logging/ILogger.h"

#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>

namespace base {
class TextFileWriter;
}

namespace BX::Core {

class AsyncActionSynchronizationContext;

/// Writes each entry to a text file, followed by an empty line. Thread-safe. If the file can't be written, entries are
/// lost, and the structured log gets one error.
class LoggerFile : public base::Object, public ILogger {
public:
    INNER_FLAGS(Mode, int32_t, UseSyncContext = 1, FlushOnThread = 2, FlushImmediate = 4)
    // UseSyncContext: the thread pool writes the entries, in order.
    // FlushOnThread: a thread of this logger flushes every FlushInterval milliseconds.
    // FlushImmediate: each entry is in the file before the next is written.

    /// Appends to the file. "?DATE?" in the path is replaced by the time in UTC. Throws IOException.
    LoggerFile(const std::string& path, Mode writeMode);
    ~LoggerFile() override;

    void Log(LogType type, const std::string& layer, const LogValue& message) override;
    /// Writes the pending entries and closes the file. Later calls of Log throw ObjectDisposedException.
    void Dispose() override;

    bool ModeHasFlag(Mode mode) const noexcept { return (WriteMode & mode) == mode; }

    /// FlushImmediate may be changed at any time. The other two flags only count when the file is opened.
    std::atomic<Mode> WriteMode;
    std::atomic<int32_t> FlushInterval = 1000;
    /// The types of entries that include the caller's stack trace. Entries of type None always include it.
    std::atomic<LogType> EnableStackTrace = LogType::None;

private:
    struct Entry;
    void Write(const Entry& entry) noexcept;
    void FlushRegularly();

    std::mutex m_disposingLock;
    std::condition_variable m_condition;
    bool m_disposing = false;
    base::Ref<AsyncActionSynchronizationContext> m_syncContext;
    std::thread m_flushThread;

    std::mutex m_writerLock;
    std::unique_ptr<base::TextFileWriter> m_writer; // null after closing
    FirstFailure m_failure;
};

}
