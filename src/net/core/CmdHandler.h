#pragma once

#include "net/core/HandleFailure.h"
#include "net/core/NetMessageHandleResult.h"

#include <shared_mutex>
#include <unordered_map>

// What one end does with a received message, whichever connection it came from, is a class:
//
//   struct CmdHostsFound : CmdHandler<CmdHostsFoundDesc> {
//       void Execute() override { Lobby::Instance().OnFound(Desc->FindResult); }
//   };
//
//   CmdHandlerContainer::RegisterHandlers<CmdHostsFound, CmdRegisterHostAnswer>();      at start-up
//
// That is for the connections that the program opens. A server that runs in it has handler classes of its own:
//
//   server->HandlerClasses->Register<CmdFindGame>();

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

/// The handler classes of one end. Any thread.
class CmdHandlerContainer : public base::Object {
public:
    /// A message class keeps the first handler that it gets.
    template <class... H> void Register() {
        (Add(NetMessageModule::GetNetMessageTypeInfo<typename H::Message>(), &Run<H>), ...);
    }
    NetMessageHandleResult Handle(const base::Ref<CmdDesc>& message) const;

    /// The handlers of the connections that this program opens.
    static const base::Ref<CmdHandlerContainer>& OfProgram();
    template <class... H> static void RegisterHandlers() { OfProgram()->Register<H...>(); }

private:
    using RunHandler = void (*)(CmdDesc& message);
    template <class H> static void Run(CmdDesc& message) {
        H handler;
        handler.Desc = base::Ref(static_cast<typename H::Message*>(&message));
        handler.Validate();
        handler.Execute();
    }
    void Add(const NetMessageTypeInfo& type, RunHandler run);

    mutable std::shared_mutex m_mutex;
    std::unordered_map<const NetMessageTypeInfo*, RunHandler> m_handlers;
};

}
