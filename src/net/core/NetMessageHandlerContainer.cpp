#include "net/core/NetMessageHandlerContainer.h"

namespace BX::Network {

bool NetMessageHandlerContainer::TryAdd(const NetMessageHandlers& handlers) {
    std::lock_guard guard(m_mutex);
    if (std::ranges::count(m_set->Items, handlers)) return false;
    const auto changed = base::Make<Set>(*m_set);
    changed->Items.push_back(handlers);
    m_set = changed;
    return true;
}

bool NetMessageHandlerContainer::TryRemove(const NetMessageHandlers& handlers) {
    std::lock_guard guard(m_mutex);
    const auto changed = base::Make<Set>(*m_set);
    if (std::erase(changed->Items, handlers) == 0) return false;
    m_set = changed;
    return true;
}

base::Ref<const NetMessageHandlerContainer::Set> NetMessageHandlerContainer::Share() const {
    std::lock_guard guard(m_mutex);
    return m_set;
}

NetMessageHandleResult NetMessageHandlerContainer::Handle(CmdDesc& message) {
    NetMessageHandleResult result = NetMessageHandleResult::NotHandled;
    const auto set = Share();
    for (const NetMessageHandlers& handlers : set->Items) {
        if (handlers.Handle.HasExpired()) continue;
        if (handlers.OneOff && !TryRemove(handlers)) continue; // it has already handled another message
        result += NetMessageHandleResult::Of([&] { handlers.Run(handlers, message); });
    }
    return result;
}

}
