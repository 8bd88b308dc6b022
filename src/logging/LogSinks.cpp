#include "logging/LogSinks.h"

#include "base/Text.h"
#include "logging/OutputTemplate.h"

#include <spdlog/async.h>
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
        : LogSink(file.MinimumLevel), m_template(file.OutputTemplate),
          m_writer(std::make_shared<spdlog::details::thread_pool>(BufferedEvents, 1)),
          m_buffer(std::make_shared<spdlog::async_logger>(file.Name, Open(file), m_writer,
                                                          spdlog::async_overflow_policy::overrun_oldest)) {
        m_buffer->flush_on(spdlog::level::trace);
        m_buffer->set_error_handler([this](const std::string& reason) {
            if (!m_hasFailed.exchange(true)) std::fprintf(stderr, "The log misses entries: %s\n", reason.c_str());
        });
    }
    ~FileSink() override { Close(); }

    void Emit(const LogEvent& event) override {
        const std::string text = m_template.Render(event);
        std::lock_guard guard(m_lock); // else who logs just now would be the last to hold a writer that is closed
        if (m_writer) m_buffer->log(spdlog::level::info, spdlog::string_view_t(text));
    }

    void Close() override {
        std::shared_ptr<spdlog::details::thread_pool> writer; // ends when its thread has written everything
        std::lock_guard guard(m_lock);
        writer.swap(m_writer);
    }

private:
    static spdlog::sink_ptr Open(const LogFile& file) {
        spdlog::file_event_handlers handlers;
        handlers.before_open = [file](const std::string&) { file.MakeRoom(); };
        try {
            auto target = std::make_shared<spdlog::sinks::rotating_file_sink_mt>(
                file.Path(), file.SizeLimit, file.RetainedFileCount, false, handlers);
            target->set_formatter(
                std::make_unique<spdlog::pattern_formatter>("%v", spdlog::pattern_time_type::local, std::string()));
            return target;
        } catch (const spdlog::spdlog_ex& error) {
            std::fprintf(stderr, "There will be no log file: %s\n", error.what());
            return std::make_shared<spdlog::sinks::null_sink_mt>();
        }
    }

    const OutputTemplate m_template;
    std::mutex m_lock;
    std::shared_ptr<spdlog::details::thread_pool> m_writer; // none once closed
    std::shared_ptr<spdlog::async_logger> m_buffer;
    std::atomic<bool> m_hasFailed = false;
};

class ConsoleSink : public LogSink {
public:
    ConsoleSink(LogEventLevel minimumLevel, std::string outputTemplate)
        : LogSink(minimumLevel), m_template(std::move(outputTemplate)) {}

    void Emit(const LogEvent& event) override {
        const std::string text = base::WithoutControls(m_template.Render(event));
        std::fwrite(text.data(), 1, text.size(), stdout);
        std::fflush(stdout);
    }

private:
    const OutputTemplate m_template;
};
}

void LogFile::MakeRoom() const {
    std::error_code ignored; // a file that can't be read or deleted just stays
    std::vector<std::pair<files::file_time_type, files::path>> old;
    for (files::directory_iterator entry(Folder, ignored), end; entry != end; entry.increment(ignored))
        if (entry->path().filename().string().starts_with(Name) && entry->path().extension() == ".log")
            old.emplace_back(entry->last_write_time(ignored), entry->path());
    std::ranges::sort(old, std::greater());
    for (size_t i = std::max<size_t>(RetainedFileCount, 1) - 1; i < old.size(); ++i)
        files::remove(old[i].second, ignored);
}

base::Ref<LogSink> MakeFileSink(const LogFile& file) { return base::Make<FileSink>(file); }

base::Ref<LogSink> MakeConsoleSink(LogEventLevel minimumLevel, std::string outputTemplate) {
    return base::Make<ConsoleSink>(minimumLevel, std::move(outputTemplate));
}

}
