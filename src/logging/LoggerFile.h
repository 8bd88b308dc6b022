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

/// Writes each entry to a text file, as a block that ends with an empty line. Any thread may log. When the file can't
/// be written, entries are lost, and the structured log is told once.
class LoggerFile : public base::Object, public ILogger {
public:
    INNER_FLAGS(Mode, int32_t, UseSyncContext = 1, FlushOnThread = 2, FlushImmediate = 4)
    // UseSyncContext: the thread pool writes the entries, in order.
    // FlushOnThread: a thread of this logger flushes every FlushInterval milliseconds.
    // FlushImmediate: each entry is in the file before the next is written.

    /// Appends to the file. "?DATE?" in the path becomes the universal time. Throws IOException.
    LoggerFile(const std::string& path, Mode writeMode);
    ~LoggerFile() override;

    void Log(LogType type, const std::string& layer, const LogValue& message) override;
    /// Writes what waits and closes the file. Later entries throw ObjectDisposedException.
    void Dispose() override;

    bool ModeHasFlag(Mode mode) const noexcept { return (WriteMode & mode) == mode; }

    /// FlushImmediate may be set and taken away at any time; the other two are decided when the file is opened.
    std::atomic<Mode> WriteMode;
    std::atomic<int32_t> FlushInterval = 1000;
    /// Entries of these types come with the caller's stack; those of type None always do.
    std::atomic<LogType> EnableStackTrace = LogType::None;

private:
    struct Entry;
    void Write(const Entry& entry) noexcept;
    void FlushRegularly();

    std::mutex m_disposingLock;
    std::condition_variable m_disposingChanged;
    bool m_disposing = false;
    base::Ref<AsyncActionSynchronizationContext> m_syncContext;
    std::thread m_flushThread;

    std::mutex m_writerLock;
    std::unique_ptr<base::TextFileWriter> m_writer; // none once closed
    FirstFailure m_failure;
};

}
