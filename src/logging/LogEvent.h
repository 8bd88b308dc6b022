#pragma once

#include "base/DateTime.h"
#include "logging/AotLog.h"

// What sinks and enrichers work on.

namespace Aldermoor::Logging {

struct LogProperty {
    std::string Name;
    LogValue Value;
};

struct LogEvent {
    LogEventLevel Level{};
    base::DateTime Timestamp; // local
    std::string MessageTemplate;
    std::exception_ptr Exception;
    std::vector<LogProperty> Properties;

    const LogValue* FindProperty(std::string_view name) const noexcept;
    void AddPropertyIfAbsent(std::string_view name, LogValue value);
    /// The template with its holes filled; a hole without a property stays as it is. Texts stand in quotes, unless the
    /// format contains an "l".
    std::string RenderMessage(std::string_view format = {}) const;
};

/// How a moment stands in the log: "12/31/2026 23:59:59 +01:00".
inline constexpr std::string_view TimestampPattern = "MM/dd/yyyy HH:mm:ss K";

/// Adds properties to each event of a logger, on the thread that logs.
class LogEventEnricher : public base::Object {
public:
    virtual void Enrich(LogEvent& event) const = 0;
};

/// "ThreadId": the small number that the thread has in this process.
class ThreadIdEnricher : public LogEventEnricher {
    void Enrich(LogEvent& event) const override;
};

/// "ThreadName", on threads that have a name.
class ThreadNameEnricher : public LogEventEnricher {
    void Enrich(LogEvent& event) const override;
};

/// A place where events are written. Called by several threads at once.
class LogSink : public base::Object {
public:
    explicit LogSink(LogEventLevel minimumLevel) noexcept : MinimumLevel(minimumLevel) {}
    const LogEventLevel MinimumLevel;

    virtual void Emit(const LogEvent& event) = 0;
    /// Writes what is queued and lets files go; events that still come are dropped.
    virtual void Close() {}
};

}
