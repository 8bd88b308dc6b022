#include "net/core/CmdHandler.h"

namespace BX::Network {

void CmdHandlerContainer::Register(const NetMessageTypeInfo& type, void (*run)(CmdDesc& message)) {
    void (*none)(CmdDesc&) = nullptr;
    type.Handler.compare_exchange_strong(none, run);
}

NetMessageHandleResult CmdHandlerContainer::Handle(const base::Ref<CmdDesc>& message) {
    const auto run = message->TypeInfo().Handler.load();
    if (!run) return NetMessageHandleResult::NotHandled;
    return NetMessageHandleResult::Of([&] { run(*message); });
}

}
