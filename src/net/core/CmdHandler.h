#pragma once

#include "net/core/HandleFailure.h"
#include "net/core/NetMessageHandleResult.h"

#include <shared_mutex>
#include <unordered_map>

// Classes that handle received messages. They are registered once, for all connections that the program opens:
//
//   struct CmdHostsFound : CmdHandler<CmdHostsFoundDesc> {
//       void Execute() override { Lobby::Instance().OnFound(Desc->FindResult); }
//   };
//
//   CmdHandlerContainer::RegisterHandlers<CmdHostsFound, CmdRegisterHostAnswer>();      at start-up
//
// A server that runs in the program has its own classes:
//
//   server->HandlerClasses->Register<CmdFindGame>();

namespace BX::Network {

/// Each message gets a new handler, which is destroyed after Execute.
template <std::derived_from<CmdDesc> T> class CmdHandler {
public:
    using Message = T;
    virtual ~CmdHandler() = default;

    base::Ref<T> Desc;

    /// Throws a HandleFailure if the message must not be executed.
    virtual void Validate() {}
    virtual void Execute() = 0;
};

/// A set of handler classes. Thread-safe.
class CmdHandlerContainer : public base::Object {
public:
    /// If a message class already has a handler, keeps that one.
    template <class... H> void Register() {
        (Add(NetMessageModule::GetNetMessageTypeInfo<typename H::Message>(), &Run<H>), ...);
    }
    NetMessageHandleResult Handle(const base::Ref<CmdDesc>& message) const;

    /// The handlers for connections that this program opens.
    static const base::Ref<CmdHandlerContainer>& ProgramHandlers();
    template <class... H> static void RegisterHandlers() { ProgramHandlers()->Register<H...>(); }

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
