#pragma once

#include "base/DateTime.h"
#include "logging/AotLog.h"

// The events that sinks and enrichers process.

namespace Aldermoor::Logging {

struct LogProperty {
    std::string Name;
    LogValue Value;
};

struct LogEvent {
    LogEventLevel Level{};
    base::DateTime Timestamp; // in local time
    std::string MessageTemplate;
    std::exception_ptr Exception;
    std::vector<LogProperty> Properties;

    const LogValue* FindProperty(std::string_view name) const noexcept;
    void AddPropertyIfAbsent(std::string_view name, LogValue value);
    /// Returns the template with the values of its placeholders. Placeholders without a value are kept. Strings are
    /// quoted, unless the format contains "l".
    std::string RenderMessage(std::string_view format = {}) const;
};

/// The format of times in the log: "12/31/2026 23:59:59 +01:00".
inline constexpr std::string_view TimestampPattern = "MM/dd/yyyy HH:mm:ss K";

/// Adds properties to each event of a logger, on the thread that logs.
class LogEventEnricher : public base::Object {
public:
    virtual void Enrich(LogEvent& event) const = 0;
};

/// Adds "ThreadId": a small number that identifies the thread within the process.
class ThreadIdEnricher : public LogEventEnricher {
    void Enrich(LogEvent& event) const override;
};

/// Adds "ThreadName" if the thread has a name.
class ThreadNameEnricher : public LogEventEnricher {
    void Enrich(LogEvent& event) const override;
};

/// A destination for events. May be called by several threads at the same time.
class LogSink : public base::Object {
public:
    explicit LogSink(LogEventLevel minimumLevel) noexcept : MinimumLevel(minimumLevel) {}
    const LogEventLevel MinimumLevel;

    virtual void Emit(const LogEvent& event) = 0;
    /// Writes the queued events and closes files. Later events are dropped.
    virtual void Close() {}
};

}
