#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "net/core/CmdHandler.h"

namespace ZR_MultiplayerCore {

/// Listeners that only display messages, like the screens. Their errors are logged, and the others are still notified.
/// An error of any other listener ends the connection.
struct MessageObservers {
    /// Set by the program.
    static inline bool (*IsObserver)(const BX::Core::AnyHandler& listener) = [](const BX::Core::AnyHandler&) {
        return false;
    };

    template <class... A> static void Notify(const ActionNative<A...>& event, BX::Core::ParameterType<A>... args) {
        if (!event) return;
        for (const Handler<A...>& listener : event.GetInvocationList()) {
            try {
                listener.SafeInvoke(args...);
            } catch (...) {
                HandleError(listener);
            }
        }
    }

private:
    static void HandleError(const BX::Core::AnyHandler& listener);
};

/// The events of all handler classes. The game can restart without ending the program, so every listener must
/// unsubscribe.
class StaticEvents {
public:
    /// Called when only the developer menu may still be subscribed. Throws Exception with the names of the messages
    /// whose events have other listeners.
    static void ValidateStaticEventExecute();

    /// An event and its message.
    struct Entry {
        Entry(const std::type_info& message, bool (*hasListeners)());
    };
    template <class... A> static bool HasListeners(const ActionNative<A...>& event) {
        return event && std::ranges::any_of(event.GetInvocationList(), IsLeaked);
    }

private:
    static bool IsLeaked(const BX::Core::AnyHandler& listener);
};

/// Passes a received message on to all subscribers. Subclasses that do more override Execute and call the base method.
///
///   struct CmdConnectHostAnswer : CmdEventHandler<CmdConnectHostAnswerDesc> {};
///   CmdConnectHostAnswer::EventExecute += Method<&Login::OnAnswer>(this);
template <class T> struct CmdEventHandler : BX::Network::CmdHandler<T> {
    static inline ActionNative<base::Ref<T>> EventExecute;
    void Execute() override {
        (void)&s_entry; // without a use, the compiler would leave it out
        MessageObservers::Notify(EventExecute, this->Desc);
    }

private:
    static inline const StaticEvents::Entry s_entry{typeid(T), [] { return StaticEvents::HasListeners(EventExecute); }};
};

/// Like CmdEventHandler, but with one event for each value of a member. Execute throws an exception for values that
/// the enumeration doesn't have.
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
    void Execute() override {
        (void)&s_entry;
        MessageObservers::Notify(EventExecute[this->Desc.Get()->*Member], this->Desc);
    }

private:
    static bool HasListeners() {
        for (const auto& [value, event] : EventExecute)
            if (StaticEvents::HasListeners(event)) return true;
        return false;
    }
    static inline const StaticEvents::Entry s_entry{typeid(T), &HasListeners};
};

}
