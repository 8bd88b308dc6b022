/*
 * Writes log entries to a text file between a start and an end line, on the calling thread or
 * through a synchronization context. One lock decides whether entries are still accepted, and the
 * other guards the writer. Dispose depends on its order: it refuses new entries, waits for posted
 * ones, ends the flush thread and only then takes the writer away.
 */
#include "logging/LoggerFile.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/File.h"
#include "base/Text.h"
#include "core/threading/AsyncActionSynchronizationContext.h"

namespace BX::Core {

// Owns its texts, because a posted entry outlives the call of Log.
struct LoggerFile::Entry {
    LogType Type;
    std::string Layer;
    std::string Message;
    std::optional<base::StackTrace> Stack;
};

namespace {
std::string TimeText() { return base::Clock::Device().UtcNow().ToString("yyyy-MM-dd HH.mm.ss fff"); }
}

std::string LogEntryText(LogType type, std::string_view layer, std::string_view message) {
    return base::Format("{0:yyyy-MM-dd HH:mm:ss.fffff} {1}{2}\n{3}\n", base::Clock::Device().UtcNow(),
                        layer.empty() ? "" : base::Format("[{0}] ", layer), type, message);
}

LoggerFile::LoggerFile(const std::string& path, Mode writeMode)
    : WriteMode(writeMode), m_writer(std::make_unique<base::TextFileWriter>(base::Replace(path, "?DATE?", TimeText()),
                                                                            base::File::Access::Append)) {
    m_writer->WriteLine("Start log at " + TimeText());
    m_writer->WriteLine();
    m_writer->Flush();
    // The thread starts after the file has been opened, so a failure to open it leaves no thread
    // behind.
    if (ModeHasFlag(Mode::FlushOnThread)) m_flushThread = std::thread([this] { FlushRegularly(); });
    if (ModeHasFlag(Mode::UseSyncContext)) m_syncContext = base::Make<AsyncActionSynchronizationContext>();
}

LoggerFile::~LoggerFile() { Dispose(); }

void LoggerFile::Log(LogType type, const std::string& layer, const LogValue& message) {
    Entry entry{type, layer, message.ToString(), {}};
    // The stack must be captured here, as a posted entry is written elsewhere. If Warning and
    // Error are enabled (12), Error gives 12 & 8 = 8 and is captured, while Info gives 0 instead
    // of 1.
    if ((EnableStackTrace & type) == type) entry.Stack = base::StackTrace::Capture(/*skip*/ 1);
    std::unique_lock guard(m_disposingLock);
    if (m_disposing) throw base::ObjectDisposedException();
    // Posting under the lock ensures that Dispose can't flush the context between the check above
    // and the post.
    if (m_syncContext) return m_syncContext->Post([this, entry = std::move(entry)] { Write(entry); });
    // A direct write doesn't hold up other callers at this lock. Dispose may then take the writer
    // first, which Write checks for.
    guard.unlock();
    Write(entry);
}

void LoggerFile::Write(const Entry& entry) noexcept {
    m_failure.TryWrite([&] {
        std::lock_guard guard(m_writerLock);
        if (!m_writer) throw base::ObjectDisposedException();
        m_writer->Write(LogEntryText(entry.Type, entry.Layer, entry.Message));
        if (entry.Stack) m_writer->WriteLine("StackTrace:\n" + entry.Stack->ToString());
        m_writer->WriteLine();
        if (ModeHasFlag(Mode::FlushImmediate)) m_writer->Flush();
    });
}

void LoggerFile::FlushRegularly() {
    for (bool isLast = false; !isLast;) {
        {
            std::unique_lock guard(m_disposingLock);
            const std::chrono::milliseconds interval(FlushInterval);
            // The result is true once Dispose has begun, so the loop flushes one last time and
            // ends. The interval is read anew in each round.
            isLast = m_condition.wait_for(guard, interval, [this] { return m_disposing; });
        }
        try {
            std::lock_guard guard(m_writerLock);
            m_writer->Flush();
        } catch (...) {
            // Both locks are released here, so a handler of this error can write to this same
            // file.
            Logger::LogError("Can't flush log file. Exception: " + base::ErrorText(std::current_exception()));
        }
    }
}

void LoggerFile::Dispose() {
    {
        std::lock_guard guard(m_disposingLock);
        if (std::exchange(m_disposing, true)) return;
    }
    m_condition.notify_all();
    if (m_syncContext) m_syncContext->Flush();
    // The flush thread uses m_writer without a null check, so it must end before the writer is
    // moved.
    if (m_flushThread.joinable()) m_flushThread.join();
    m_failure.TryWrite([this] {
        std::lock_guard guard(m_writerLock);
        // The local variable closes the file at the end of the block, and m_writer is null even if
        // the last lines can't be written.
        const auto writer = std::move(m_writer);
        writer->WriteLine("\nEnd log at " + TimeText());
        writer->Flush();
    });
}

}
