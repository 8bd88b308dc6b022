#pragma once

#include "core/collections/BXDictionary.h"
#include "logging/FirstFailure.h"
#include "logging/ILogger.h"

#include <mutex>

namespace BX::Core {

class ILogFilter : public base::Object {
public:
    using LogValue = Aldermoor::Logging::LogValue;

    /// Lets entries of these types through, for one layer.
    virtual void EnableLayer(const std::string& layerName, LogType logTypes) = 0;
    /// True when the entry is to be dropped.
    virtual bool IsTrapLog(const LogValue& message, const std::string& layer, LogType type) const = 0;
};

/// Has a set of types for each layer that was enabled, and one for all the others. Any thread may change and ask it.
class DefaultLogFilter : public ILogFilter {
public:
    std::atomic<LogType> EnabledLogTypes = LogType::All;

    /// Throws ArgumentException for a layer that was enabled before.
    void EnableLayer(const std::string& layerName, LogType logTypes) override;
    /// What was enabled for the layer, or none.
    std::optional<LogType> EnabledLayer(const std::string& layerName) const;
    /// Instead of what was enabled for it before; none treats it like all others again.
    void SetEnabledLayer(const std::string& layerName, std::optional<LogType> logTypes);
    bool IsTrapLog(const LogValue& message, const std::string& layer, LogType type) const override;

private:
    mutable std::mutex m_lock;
    BXDictionary<std::string, LogType> m_enabledLayers;
};

/// Passes the entries that its filter lets through to its own event and to plain loggers. The owner subscribes it, and
/// unsubscribes it before Dispose: Logger::EventLog += KeptMethod<&FilteredLogger::Log>(logger). When one of the
/// receivers fails, the others and the code that logs don't notice; the first failure is written to the structured log.
class FilteredLogger : public base::Object {
public:
    using LogValue = Aldermoor::Logging::LogValue;
    using Callback = Handler<LogType, std::string, LogValue>;

    FilteredLogger(base::Ref<ILogFilter> filter, base::Ref<ILogger> logger, Callback callback = nullptr);
    FilteredLogger(base::Ref<ILogFilter> filter, Callback callback);

    ActionNative<LogType, std::string, LogValue> EventLog;
    /// Not to be changed while entries come.
    BXList<base::Ref<ILogger>> Loggers;

    /// None lets everything through. May be exchanged at any time.
    base::Ref<ILogFilter> Filter() const;
    void SetFilter(base::Ref<ILogFilter> filter);

    void Log(LogType type, const std::string& layer, const LogValue& message);
    /// Disposes the loggers, once.
    void Dispose();

private:
    mutable std::mutex m_lock;
    base::Ref<ILogFilter> m_filter;
    std::atomic<bool> m_isDisposed = false;
    FirstFailure m_failure;
};

}
