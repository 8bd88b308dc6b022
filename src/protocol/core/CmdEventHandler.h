#pragma once

#include "core/collections/BXDictionary.h"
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

/// The same with an event for each value of one member. A value without a name is an error.
///
///   struct CmdFriendOperationAnswer : CmdEventsHandler<&CmdFriendOperationAnswerDesc::OperationType> {};
///   CmdFriendOperationAnswer::EventExecute[FriendOperationType::Add] += Method<&Friends::OnAdded>(this);
template <auto Member> struct CmdEventsHandler;
template <class T, class E, E T::*Member> struct CmdEventsHandler<Member> : BX::Network::CmdHandler<T> {
    using Events = BXDictionary<E, ActionNative<base::Ref<T>>>;
    static inline Events EventExecute = [] {
        Events events;
        for (const E value : base::EnumValues<E>()) events.GetOrAdd(value);
        return events;
    }();
    void Execute() override { EventExecute[this->Desc.Get()->*Member].SafeInvoke(this->Desc); }
};

}
