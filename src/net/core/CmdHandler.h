#pragma once

#include "net/core/HandleFailure.h"
#include "net/core/NetMessageHandleResult.h"

// What the program does with a received message, whichever connection it came from, is a class:
//
//   struct CmdHostsFound : CmdHandler<CmdHostsFoundDesc> {
//       void Execute() override { Lobby::Instance().OnFound(Desc->FindResult); }
//   };
//
//   CmdHandlerContainer::RegisterHandlers<CmdHostsFound, CmdRegisterHostAnswer>();      at start-up

namespace BX::Network {

/// Each message gets a handler of its own, which ends with the call of Execute.
template <std::derived_from<CmdDesc> T> class CmdHandler {
public:
    using Message = T;
    virtual ~CmdHandler() = default;

    base::Ref<T> Desc;

    /// Throws a HandleFailure for a message that must not be executed.
    virtual void Validate() {}
    virtual void Execute() = 0;
};

class CmdHandlerContainer {
public:
    /// A message class keeps the first handler that it gets. Any thread.
    template <class... H> static void RegisterHandlers() {
        (Register(NetMessageModule::GetNetMessageTypeInfo<typename H::Message>(), &Run<H>), ...);
    }
    static NetMessageHandleResult Handle(const base::Ref<CmdDesc>& message);

private:
    template <class H> static void Run(CmdDesc& message) {
        H handler;
        handler.Desc = base::Ref(static_cast<typename H::Message*>(&message));
        handler.Validate();
        handler.Execute();
    }
    static void Register(const NetMessageTypeInfo& type, void (*run)(CmdDesc& message));
};

}
