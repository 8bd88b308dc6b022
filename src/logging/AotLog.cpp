/*
 * Carries log events through enrichers to sinks. Emit binds the values to the template and hands
 * the event to Write, which walks from the newest Core to the first one, where the sinks are.
 * Derived loggers share the cores of their parents, which don't change once a logger holds them.
 * AotLog publishes the current logger through an atomic pointer.
 */
#include "logging/AotLog.h"

#include "base/Clock.h"
#include "logging/LogEvent.h"
#include "logging/MessageTemplate.h"

#include <cstdio>

namespace Aldermoor::Logging {

/// The first logger has the sinks. Each logger derived by ForContext adds an enricher and refers to its parent.
struct AotLogger::Core : base::Object {
    base::Ref<const Core> Parent;
    std::vector<base::Ref<LogSink>> Sinks;
    std::vector<base::Ref<const LogEventEnricher>> Enrichers;
};

constinit const AotLogger AotLogger::None;

AotLogger::AotLogger(std::vector<base::Ref<LogSink>> sinks, std::vector<base::Ref<const LogEventEnricher>> enrichers) {
    // IsEnabled can thus turn away events that no sink wants. Sinks for Warning and Debug give
    // Debug; without sinks, the level stays above Fatal.
    for (const auto& sink : sinks) m_minimumLevel = std::min(m_minimumLevel, sink->MinimumLevel);
    auto core = base::Make<Core>();
    core->Sinks = std::move(sinks);
    core->Enrichers = std::move(enrichers);
    m_core = std::move(core);
}

AotLogger AotLogger::ForContext(base::Ref<const LogEventEnricher> enricher) const {
    AotLogger derived = *this;
    if (!m_core) return derived;
    auto core = base::Make<Core>();
    core->Parent = m_core;
    core->Enrichers.push_back(std::move(enricher));
    derived.m_core = std::move(core);
    return derived;
}

AotLogger AotLogger::ForContext(std::string_view property, LogValue value) const {
    struct Constant : LogEventEnricher {
        LogProperty Property;
        // Newer enrichers run first, so their values win: ForContext("A", 1).ForContext("A", 2)
        // gives A = 2.
        void Enrich(LogEvent& event) const override { event.AddPropertyIfAbsent(Property.Name, Property.Value); }
    };
    auto constant = base::Make<Constant>();
    constant->Property = {std::string(property), std::move(value)};
    return ForContext(std::move(constant));
}

void AotLogger::Emit(LogEventLevel level, const std::exception_ptr& error, std::string_view messageTemplate,
                     std::initializer_list<LogValue> values) const noexcept {
    Write({level, base::Clock::Device().Now(), std::string(messageTemplate), error,
           BindProperties(messageTemplate, values)});
}

void AotLogger::Write(LogEvent event) const noexcept {
    try {
        for (const Core* core = m_core.Get(); core; core = core->Parent.Get()) {
            for (const auto& enricher : core->Enrichers) enricher->Enrich(event);
            for (const auto& sink : core->Sinks)
                if (event.Level >= sink->MinimumLevel) sink->Emit(event);
        }
    } catch (...) {
        // Goes to stderr, because the failing sinks could fail again.
        std::fprintf(stderr, "A log event was lost: %s\n", base::ErrorMessage(std::current_exception()).c_str());
    }
}

void AotLogger::Dispose() const {
    // A derived logger reaches the shared sinks too, so this closes them for its relatives as
    // well.
    for (const Core* core = m_core.Get(); core; core = core->Parent.Get())
        for (const auto& sink : core->Sinks) sink->Close();
}

namespace {
std::atomic<const AotLogger*> s_logger = &AotLogger::None;
}

const AotLogger& AotLog::Logger() noexcept { return *s_logger.load(std::memory_order_acquire); }

void AotLog::SetLogger(AotLogger logger) {
    // Loggers are never destroyed, since another thread may still be writing to the previous one.
    static std::mutex mutex;
    // A deque doesn't move its elements when it grows at the end, so references returned by
    // Logger() stay valid.
    static auto& installed = *new std::deque<AotLogger>;
    std::lock_guard guard(mutex);
    // Pairs with the acquire in Logger(), so a thread that sees the new pointer also sees the
    // finished logger.
    s_logger.store(&installed.emplace_back(std::move(logger)), std::memory_order_release);
}

AotLogger AotLog::ForContext(base::Ref<const LogEventEnricher> enricher) {
    return Logger().ForContext(std::move(enricher));
}

}
