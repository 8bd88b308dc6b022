#pragma once

#include "base/Enum.h"
#include "core/collections/BXList.h"
#include "core/events/Event.h"
#include "engine/scene/Component.h"

#include <any>

namespace engine {

ENUM(BoundValue, int32_t, Value, Nothing, Text, Number)

/// An action that designers connect to an event: the name of an operation of a component.
struct Binding {
    Handle<Component> Target;
    std::string Operation;
    BoundValue Passes{}; // the event's own value, if it has one, or one of the values below
    std::string Text;
    float Number = 0;

    /// `value` is the event's value, or empty.
    void Call(const std::any& value) const;
    RECORD(Binding)
};

/// Notifies the subscribers in code, then calls the designers' bindings.
template <class... Value>
void Raise(const ActionNative<Value...>& event, const BXList<Binding>& bindings,
           const std::type_identity_t<Value>&... value) {
    static_assert(sizeof...(Value) <= 1);
    event.SafeInvoke(value...);
    // Copies the list, because a binding may destroy the component that owns it.
    for (const Binding& binding : BXList<Binding>(bindings)) binding.Call(std::any(value...));
}

}
