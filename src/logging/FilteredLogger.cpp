/*
 * Decides by layer and type whether an entry passes, then hands it to the receivers. Log asks the
 * filter first and, unless the entry is dropped, raises EventLog before it calls the loggers in
 * order. The filter has a lock of its own for the layer table, and the logger has one for its
 * filter pointer. Neither is held while receivers run, so these may log or replace the filter
 * themselves.
 */
#include "logging/FilteredLogger.h"

namespace BX::Core {

void DefaultLogFilter::EnableLayer(const std::string& layerName, LogType logTypes) {
    std::lock_guard guard(m_lock);
    m_enabledLayers.Add(layerName, logTypes);
}

std::optional<LogType> DefaultLogFilter::EnabledLayer(const std::string& layerName) const {
    std::lock_guard guard(m_lock);
    const LogType* types = m_enabledLayers.Find(layerName);
    // Copies the value while the lock is held, because another thread may change or remove the
    // table's entry afterwards.
    return types ? std::optional(*types) : std::nullopt;
}

void DefaultLogFilter::SetEnabledLayer(const std::string& layerName, std::optional<LogType> logTypes) {
    std::lock_guard guard(m_lock);
    if (logTypes)
        m_enabledLayers.Set(layerName, *logTypes);
    else
        m_enabledLayers.Remove(layerName);
}

bool DefaultLogFilter::IsTrapLog(const LogValue&, const std::string& layer, LogType type) const {
    std::lock_guard guard(m_lock);
    const LogType* layerTypes = m_enabledLayers.Find(layer);
    // A layer's own types replace the general ones; the two sets aren't combined.
    const LogType enabled = layerTypes ? *layerTypes : EnabledLogTypes.load();
    // If Error and Assert are enabled, a Warning has no bit in common with them, and 0 != Warning
    // drops it.
    return (enabled & type) != type; // true: the entry is dropped
}

FilteredLogger::FilteredLogger(base::Ref<ILogFilter> filter, base::Ref<ILogger> logger, Callback callback)
    : m_filter(std::move(filter)) {
    if (callback) EventLog += callback;
    if (logger) Loggers.Add(std::move(logger));
}

FilteredLogger::FilteredLogger(base::Ref<ILogFilter> filter, Callback callback)
    : FilteredLogger(std::move(filter), nullptr, std::move(callback)) {}

base::Ref<ILogFilter> FilteredLogger::Filter() const {
    std::lock_guard guard(m_lock);
    return m_filter;
}

void FilteredLogger::SetFilter(base::Ref<ILogFilter> filter) {
    std::lock_guard guard(m_lock);
    std::swap(m_filter, filter); // the previous filter is released outside the lock
}

void FilteredLogger::Log(LogType type, const std::string& layer, const LogValue& message) {
    // The local reference keeps the filter alive during the call, even if another thread replaces
    // it meanwhile.
    if (const auto filter = Filter(); filter && filter->IsTrapLog(message, layer, type)) return;
    m_failure.TryWrite([&] { EventLog.SafeInvoke(type, layer, message); });
    // Each logger has its own TryWrite, so that the loop goes on after one of them throws.
    for (const auto& logger : Loggers) m_failure.TryWrite([&] { logger->Log(type, layer, message); });
}

void FilteredLogger::Dispose() {
    // Only the first caller gets false from the exchange, even if several threads call this at
    // once.
    if (m_isDisposed.exchange(true)) return;
    for (const auto& logger : Loggers) logger->Dispose();
}

}
