#pragma once

#include "core/events/Event.h"
#include "net/core/CmdHandler.h"

namespace ZR_MultiplayerCore {

/// Hands a received message on to whoever has subscribed. One that does more itself overrides Execute and calls this
/// one as well.
///
///   struct CmdConnectHostAnswer : CmdEventHandler<CmdConnectHostAnswerDesc> {};
///   CmdConnectHostAnswer::EventExecute += Method<&Login::OnAnswer>(this);
template <class T> struct CmdEventHandler : BX::Network::CmdHandler<T> {
    static inline ActionNative<base::Ref<T>> EventExecute;
    void Execute() override { EventExecute.SafeInvoke(this->Desc); }
};

}
