/*
 * Looks up the handler for a message by the address of its type info, under a lock that lookups
 * share and registrations take alone.
 */
#include "net/core/CmdHandler.h"

namespace BX::Network {

const base::Ref<CmdHandlerContainer>& CmdHandlerContainer::ProgramHandlers() {
    [[clang::no_destroy]] static const auto handlers = base::Make<CmdHandlerContainer>();
    return handlers;
}

void CmdHandlerContainer::Add(const NetMessageTypeInfo& type, RunHandler run) {
    std::lock_guard guard(m_mutex);
    m_handlers.try_emplace(&type, run);
}

NetMessageHandleResult CmdHandlerContainer::Handle(const base::Ref<CmdDesc>& message) const {
    std::shared_lock guard(m_mutex);
    const auto found = m_handlers.find(&message->TypeInfo());
    if (found == m_handlers.end()) return NetMessageHandleResult::NotHandled;
    const RunHandler run = found->second;
    // The handler runs without the lock, so it can take its time or register other classes without
    // a deadlock.
    guard.unlock();
    return NetMessageHandleResult::Of([&] { run(*message); });
}

}
