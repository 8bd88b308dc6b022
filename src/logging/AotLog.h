#pragma once

#include "base/Enum.h"
#include "base/Errors.h"
#include "base/Object.h"
#include "logging/LogValue.h"

#include <initializer_list>
#include <vector>

// The structured log. An event consists of a level, a template with named placeholders, and their values in order:
//
//     AotLog::Information("Loaded {Path} in {Attempts} attempts.", path, attempts);
//     AotLog::ForContext<BalanceLoader>().Warning(std::current_exception(), "Failed to load {Path}.", path);
//
// A disabled level costs one comparison. Logging is thread-safe and never throws.

namespace Aldermoor::Logging {

ENUM(LogEventLevel, int32_t, Verbose, Debug, Information, Warning, Error, Fatal)

struct LogEvent;
class LogEventEnricher;
class LogSink;

/// Lets its enrichers add properties to each event, then writes it to its sinks. An immutable value that is cheap to
/// copy.
class AotLogger {
public:
    /// A logger that writes nothing; all its levels are disabled.
    static const AotLogger None;

    constexpr AotLogger() noexcept = default;
    AotLogger(std::vector<base::Ref<LogSink>> sinks, std::vector<base::Ref<const LogEventEnricher>> enrichers);

    /// Returns a copy of the logger with one more enricher, which runs before the existing ones.
    AotLogger ForContext(base::Ref<const LogEventEnricher> enricher) const;
    AotLogger ForContext(std::string_view property, LogValue value) const;
    template <class T> AotLogger ForContext() const { return ForContext("SourceContext", base::TypeName<T>()); }

    bool IsEnabled(LogEventLevel level) const noexcept { return level >= m_minimumLevel; }
    /// Writes the queued events and closes the sinks. Later events are dropped.
    void Dispose() const;

    void Write(LogEvent event) const noexcept;
    template <class... V> void Write(LogEventLevel level, std::string_view messageTemplate, const V&... values) const {
        if (IsEnabled(level)) Emit(level, nullptr, messageTemplate, {LogValue(values)...});
    }
    template <class... V>
    void Write(LogEventLevel level, const std::exception_ptr& error, std::string_view messageTemplate,
               const V&... values) const {
        if (IsEnabled(level)) Emit(level, error, messageTemplate, {LogValue(values)...});
    }

    // The arguments are (template, values...) or (error, template, values...).
    template <class... A> void Verbose(const A&... a) const { Write(LogEventLevel::Verbose, a...); }
    template <class... A> void Debug(const A&... a) const { Write(LogEventLevel::Debug, a...); }
    template <class... A> void Information(const A&... a) const { Write(LogEventLevel::Information, a...); }
    template <class... A> void Warning(const A&... a) const { Write(LogEventLevel::Warning, a...); }
    template <class... A> void Error(const A&... a) const { Write(LogEventLevel::Error, a...); }
    template <class... A> void Fatal(const A&... a) const { Write(LogEventLevel::Fatal, a...); }

private:
    struct Core;
    void Emit(LogEventLevel level, const std::exception_ptr& error, std::string_view messageTemplate,
              std::initializer_list<LogValue> values) const noexcept;

    base::Ref<const Core> m_core;
    LogEventLevel m_minimumLevel{static_cast<int32_t>(LogEventLevel::Fatal) + 1};
};

/// The shared logger. Nothing is written until the program has called SetLogger at start-up.
class AotLog {
public:
    static const AotLogger& Logger() noexcept;
    static void SetLogger(AotLogger logger);

    static AotLogger ForContext(base::Ref<const LogEventEnricher> enricher);
    template <class T> static AotLogger ForContext() { return Logger().ForContext<T>(); }

    template <class... A> static void Debug(const A&... a) { Logger().Debug(a...); }
    template <class... A> static void Information(const A&... a) { Logger().Information(a...); }
    template <class... A> static void Warning(const A&... a) { Logger().Warning(a...); }
    template <class... A> static void Error(const A&... a) { Logger().Error(a...); }
    template <class... A> static void Fatal(const A&... a) { Logger().Fatal(a...); }
};

}
