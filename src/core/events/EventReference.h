#pragma once

#include "base/Record.h"
#include "core/events/Event.h"

namespace BX::Core {

/// An event of an object whose class is only known at run time.
///
///     DESCRIBE(Village, Base<Component>, EventLevelChanged)
///
///     EventReference event = EventReference::Find(component.AsRecord(), "EventLevelChanged");
///     if (event) event += Method<&Label::Update>(this);
///
/// The reference is valid as long as the object exists. += and -= throw InvalidCastException if the handler has another
/// signature.
class EventReference {
public:
    /// The result is false if the class describes no event with this name.
    static EventReference Find(base::AnyRecord owner, std::string_view name);
    explicit operator bool() const noexcept { return m_event; }

    template <class... A> EventReference& operator+=(const Handler<A...>& handler) {
        Require(typeid(void(A...))).Add(handler);
        return *this;
    }
    template <class... A> EventReference& operator-=(const Handler<A...>& handler) {
        // If there are several equal handlers, Order says which one to remove.
        Require(typeid(void(A...))).Remove(handler, m_typeInfo->Order);
        return *this;
    }
    /// Subscribes a method; its signature is deduced.
    template <auto M, class T> EventReference& operator+=(BoundMethod<M, T> method) {
        return *this += HandlerOf(method, M);
    }
    template <auto M, class T> EventReference& operator-=(BoundMethod<M, T> method) {
        return *this -= HandlerOf(method, M);
    }

private:
    template <auto M, class T, class R, class C, class... A>
    static Handler<std::decay_t<A>...> HandlerOf(BoundMethod<M, T> method, R (C::*)(A...)) {
        return method;
    }
    AnyEvent& Require(const std::type_info& signature) const;

    AnyEvent* m_event = nullptr;
    const base::EventTypeInfo* m_typeInfo = nullptr;
};

}
