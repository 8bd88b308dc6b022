#pragma once

#include "core/collections/BXDictionary.h"
#include "logging/FirstFailure.h"
#include "logging/ILogger.h"

#include <mutex>

namespace BX::Core {

/// Decides which log entries are dropped. An entry's layer names the part of the code that wrote it.
class ILogFilter : public base::Object {
public:
    using LogValue = Aldermoor::Logging::LogValue;

    /// Enables entries of these types for one layer.
    virtual void EnableLayer(const std::string& layerName, LogType logTypes) = 0;
    /// True if the entry must be dropped.
    virtual bool IsTrapLog(const LogValue& message, const std::string& layer, LogType type) const = 0;
};

/// Has a set of enabled types for each configured layer, and one for all other layers. Thread-safe.
class DefaultLogFilter : public ILogFilter {
public:
    std::atomic<LogType> EnabledLogTypes = LogType::All;

    /// Throws ArgumentException if the layer is configured already.
    void EnableLayer(const std::string& layerName, LogType logTypes) override;
    /// Returns the types that are enabled for the layer, or nullopt if it isn't configured.
    std::optional<LogType> EnabledLayer(const std::string& layerName) const;
    /// Replaces the layer's configuration; nullopt removes it.
    void SetEnabledLayer(const std::string& layerName, std::optional<LogType> logTypes);
    bool IsTrapLog(const LogValue& message, const std::string& layer, LogType type) const override;

private:
    mutable std::mutex m_lock;
    BXDictionary<std::string, LogType> m_enabledLayers;
};

/// Forwards the entries that pass its filter to its own event and to plain loggers. The owner subscribes it with
/// Logger::EventLog += OwningMethod<&FilteredLogger::Log>(logger), and unsubscribes it before Dispose. If a receiver
/// throws, neither the other receivers nor the code that logs are affected; the first such exception is written to the
/// structured log.
class FilteredLogger : public base::Object {
public:
    using LogValue = Aldermoor::Logging::LogValue;
    using Callback = Handler<LogType, std::string, LogValue>;

    FilteredLogger(base::Ref<ILogFilter> filter, base::Ref<ILogger> logger, Callback callback = nullptr);
    FilteredLogger(base::Ref<ILogFilter> filter, Callback callback);

    ActionNative<LogType, std::string, LogValue> EventLog;
    /// Must not be changed while entries are being logged.
    BXList<base::Ref<ILogger>> Loggers;

    /// Null lets everything pass. The filter may be replaced at any time.
    base::Ref<ILogFilter> Filter() const;
    void SetFilter(base::Ref<ILogFilter> filter);

    void Log(LogType type, const std::string& layer, const LogValue& message);
    /// Disposes the loggers. Calling it again does nothing.
    void Dispose();

private:
    mutable std::mutex m_lock;
    base::Ref<ILogFilter> m_filter;
    std::atomic<bool> m_isDisposed = false;
    FirstFailure m_failure;
};

}
