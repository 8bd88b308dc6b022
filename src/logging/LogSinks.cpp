/*
 * Renders log events to text and delivers it to a set of rotating files or to stdout. For files,
 * the logging thread only renders the text and puts it into a bounded queue, and a writer thread
 * takes it out and does the disk access. Closing stops new entries, lets the writer empty the
 * queue and then joins it. The console variant works entirely on the calling thread, without a
 * queue.
 */
#include "logging/LogSinks.h"

#include "base/InviteKey.h"
#include "base/Text.h"
#include "logging/OutputTemplate.h"

#include <spdlog/pattern_formatter.h>
#include <spdlog/sinks/null_sink.h>
#include <spdlog/sinks/rotating_file_sink.h>

namespace Aldermoor::Logging {

namespace {
namespace files = std::filesystem;

constexpr size_t BufferedEvents = 10'000;

class FileSink : public LogSink {
public:
    explicit FileSink(const LogFile& file)
        : LogSink(file.MinimumLevel), m_template(file.OutputTemplate), m_file(Open(file)) {
        // The thread starts in the body, when the members that WriteAll uses have been
        // constructed.
        m_writer = std::thread([this] { WriteAll(); });
    }
    ~FileSink() override { Close(); }

    void Emit(const LogEvent& event) override {
        // Rendering and masking come before the lock, so that logging threads hold it only briefly
        // and the queue contains masked text.
        std::string text = base::InviteKey::Mask(m_template.Render(event));
        std::lock_guard guard(m_lock);
        if (m_isClosed) return;
        if (m_queue.size() == BufferedEvents) m_queue.pop_front();
        m_queue.push_back(std::move(text));
        m_condition.notify_one();
    }

    void Close() override {
        {
            std::lock_guard guard(m_lock);
            // The destructor calls Close again after an explicit call. The flag makes that call
            // return here, since a thread can be joined only once.
            if (std::exchange(m_isClosed, true)) return;
            m_condition.notify_one();
        }
        // The lock must be released by now, because the writer needs it to empty the queue.
        m_writer.join();
    }

private:
    static spdlog::sink_ptr Open(const LogFile& file) {
        spdlog::file_event_handlers handlers;
        // The handler keeps its own copy of the settings, since spdlog calls it again whenever a
        // full file is replaced by a new one.
        handlers.before_open = [file](const std::string&) { file.DeleteOldFiles(); };
        try {
            auto target = std::make_shared<spdlog::sinks::rotating_file_sink_st>(
                file.Path(), file.SizeLimit, file.RetainedFileCount, false, handlers);
            // The template has already laid out the text, so the pattern adds no time and the last
            // argument no line end.
            target->set_formatter(
                std::make_unique<spdlog::pattern_formatter>("%v", spdlog::pattern_time_type::local, std::string()));
            return target;
        } catch (const spdlog::spdlog_ex&) {
            return std::make_shared<spdlog::sinks::null_sink_st>();
        }
    }

    void WriteAll() {
        std::unique_lock lock(m_lock);
        for (;;) {
            m_condition.wait(lock, [&] { return m_isClosed || !m_queue.empty(); });
            // An empty queue at this point means that the sink is closed. Entries that were queued
            // before closing are therefore still written.
            if (m_queue.empty()) return;
            const std::string text = std::move(m_queue.front());
            m_queue.pop_front();
            // Emit can add entries while the disk is busy.
            lock.unlock();
            Write(text);
            lock.lock();
        }
    }
    void Write(const std::string& text) {
        try {
            m_file->log({"", spdlog::level::info, text});
            m_file->flush();
        } catch (const spdlog::spdlog_ex&) { // the disk is full
        }
    }

    const OutputTemplate m_template;
    const spdlog::sink_ptr m_file; // only used by the writer thread
    std::mutex m_lock;             // guards m_queue and m_isClosed
    std::condition_variable m_condition;
    std::deque<std::string> m_queue;
    bool m_isClosed = false;
    std::thread m_writer;
};

class ConsoleSink : public LogSink {
public:
    ConsoleSink(LogEventLevel minimumLevel, std::string outputTemplate)
        : LogSink(minimumLevel), m_template(std::move(outputTemplate)) {}

    void Emit(const LogEvent& event) override {
        const std::string text = base::WithoutControls(base::InviteKey::Mask(m_template.Render(event)));
        std::fwrite(text.data(), 1, text.size(), stdout);
        std::fflush(stdout);
    }

private:
    const OutputTemplate m_template;
};
}

void LogFile::DeleteOldFiles() const {
    std::error_code ignored; // files that can't be read or deleted are kept
    std::vector<std::pair<files::file_time_type, files::path>> logFiles;
    for (files::directory_iterator entry(Folder, ignored), end; entry != end; entry.increment(ignored))
        if (entry->path().filename().string().starts_with(Name) && entry->path().extension() == ".log")
            logFiles.emplace_back(entry->last_write_time(ignored), entry->path());
    std::ranges::sort(logFiles, std::greater());
    // The newest files come first. With a count of 31, deletion starts at index 30, which leaves
    // 30 files and room for one. The maximum keeps a count of 0 from wrapping around when 1 is
    // subtracted.
    for (size_t i = std::max<size_t>(RetainedFileCount, 1) - 1; i < logFiles.size(); ++i)
        files::remove(logFiles[i].second, ignored);
}

base::Ref<LogSink> MakeFileSink(const LogFile& file) { return base::Make<FileSink>(file); }

base::Ref<LogSink> MakeConsoleSink(LogEventLevel minimumLevel, std::string outputTemplate) {
    return base::Make<ConsoleSink>(minimumLevel, std::move(outputTemplate));
}

}
