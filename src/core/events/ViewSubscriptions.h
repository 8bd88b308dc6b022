#pragma once

#include "base/Unhandled.h"
#include "core/events/Event.h"

// Subscriptions for code that only displays a battle or a village. Exceptions of these handlers are reported, but
// affect neither the code that raised the event, which may be the battle itself, nor the other handlers. test_layout
// finds display code that subscribes in another way.
//
//     ViewSubscriptions m_subscriptions;                                 // instead of Subscriptions
//     weapon.EventDropped += ViewMethod<&WeaponView::OnDropped>(this);   // instead of Method

namespace BX::Core {

/// Inherits privately: used as plain Subscriptions, it would subscribe without this protection.
class ViewSubscriptions : Subscriptions {
public:
    using Subscriptions::Clear;

    template <Removal R, class... A> void Add(Event<R, A...>& event, std::type_identity_t<Handler<A...>> handler) {
        Add(static_cast<Subscriptions&>(*this), event, std::move(handler));
    }
    /// For widgets, whose Subscriptions also contain handlers of the player's input.
    template <Removal R, class... A>
    static void Add(Subscriptions& subscriptions, Event<R, A...>& event, std::type_identity_t<Handler<A...>> handler) {
        subscriptions.Add(event, [handler = std::move(handler)](ParameterType<A>... args) {
            base::Unhandled::RunVisual([&] { handler.SafeInvoke(args...); });
        });
    }
};

/// Calls the method M and reports its exceptions. Handlers call methods with ->*, so this class supports it, too.
template <auto M> struct ViewCall {
    template <class... A>
    requires std::is_invocable_v<decltype(M), A...>
    void operator()(A&&... args) const {
        base::Unhandled::RunVisual([&] { std::invoke(M, args...); });
    }
    template <class T> friend auto operator->*(T* object, ViewCall call) {
        return [=](auto&&... args) { call(*object, args...); };
    }
};
template <auto M, class T> auto ViewMethod(T* object) { return Method<ViewCall<M>{}>(object); }
template <auto M> auto ViewMethod() { return Method<ViewCall<M>{}>(); }

}

using BX::Core::ViewMethod;
using BX::Core::ViewSubscriptions;
