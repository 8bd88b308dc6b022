#pragma once

#include "logging/LogEvent.h"

namespace Aldermoor::Logging {

/// Collects the events for tests.
class RecordingSink : public LogSink {
public:
    using LogSink::LogSink;
    void Emit(const LogEvent& event) override {
        std::lock_guard guard(m_mutex);
        Events.push_back(event);
    }
    std::vector<LogEvent> Events;

private:
    std::mutex m_mutex;
};

/// Redirects the shared logger to this object's sink while the object exists.
struct RecordedLog {
    explicit RecordedLog(LogEventLevel minimumLevel = LogEventLevel::Verbose)
        : Sink(base::Make<RecordingSink>(minimumLevel)) {
        AotLog::SetLogger(AotLogger({Sink}, {}));
    }
    ~RecordedLog() { AotLog::SetLogger(AotLogger::None); }
    std::vector<LogEvent>& Events() { return Sink->Events; }
    base::Ref<RecordingSink> Sink;
};

}
