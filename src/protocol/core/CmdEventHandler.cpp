/*
 * Decides which listeners' errors are only logged, and keeps a registry of the static events to
 * find listeners that were left behind. Events register themselves during static initialization,
 * and ValidateStaticEventExecute later asks each of them through its function pointer.
 */
#include "protocol/core/CmdEventHandler.h"

#include "logging/AotLog.h"

namespace ZR_MultiplayerCore {

/// Called in a catch block.
void MessageObservers::HandleError(const BX::Core::AnyHandler& listener) {
    // Passes on the current exception with its type intact. Outside a catch block, this would end
    // the program.
    if (!IsObserver(listener)) throw;
    Aldermoor::Logging::AotLog::Error(std::current_exception(), "A screen failed to handle a message from a server.");
}

// ---- Static events

namespace {
struct RegisteredEvent {
    std::string Message;
    bool (*HasListeners)();
};
std::vector<RegisteredEvent>& AllEvents() {
    // Created on first use, because the order of static initialization across source files isn't
    // fixed. It's never destroyed, so it remains usable while the program ends.
    static auto& all = *new std::vector<RegisteredEvent>;
    return all;
}
}

StaticEvents::Entry::Entry(const std::type_info& message, bool (*hasListeners)()) {
    AllEvents().push_back({base::TypeName(message), hasListeners});
}

/// Only the developer menu may stay subscribed.
bool StaticEvents::IsLeaked(const BX::Core::AnyHandler& listener) {
    // Keeps the object alive while its type is read. A listener without a target counts as leaked.
    const auto owner = listener.Target();
    const auto* const target = owner.Get();
    return !target || base::TypeName(typeid(*target)).find("ZRDebugMenu") == std::string::npos;
}

void StaticEvents::ValidateStaticEventExecute() {
    std::string report;
    for (const RegisteredEvent& event : AllEvents())
        if (event.HasListeners()) report += event.Message + "\n";
    if (!report.empty()) throw base::Exception("These types have not null EventExecute:\n" + report);
}

}
