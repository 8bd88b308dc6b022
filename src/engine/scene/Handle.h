#pragma once

#include "base/Object.h"

#include <string>

namespace engine {

std::string ClassNameOf(const base::ControlBlock* block);

/// A reference to a scene object, a component, or an interface of a component. It becomes null when the object is
/// destroyed:
///
///     engine::Handle<Panel> m_panel = object.Get<Panel>();
///     if (m_panel) m_panel->Show();
///
/// Dereferencing a null handle throws NullReferenceException. Equality, hash and class name stay the same after the
/// object is destroyed, so handles can be used as keys. Main thread only.
template <class T> class Handle : public base::Weak<T> {
public:
    constexpr Handle() noexcept = default;
    constexpr Handle(std::nullptr_t) noexcept {}
    template <std::derived_from<base::Object> U>
    requires std::convertible_to<U*, T*> Handle(U& object) : base::Weak<T>(&object, &object) {}
    Handle(T* object) : base::Weak<T>(object) {}
    /// Refers to an interface or a part of the owner.
    Handle(T* part, const base::Object* owner) : base::Weak<T>(part, owner) {}
    template <class U>
    requires std::convertible_to<U*, T*> Handle(const Handle<U>& other)
    noexcept : base::Weak<T>(other) {}

    explicit operator bool() const noexcept { return this->IsAlive(); }

    /// The full name, with its namespace: "ZR_Client.UI.Panel". Throws NullReferenceException if the handle was never
    /// set.
    std::string ClassName() const { return ClassNameOf(this->ControlBlock()); }
    int32_t HashCode() const noexcept {
        return static_cast<int32_t>(reinterpret_cast<uintptr_t>(this->ControlBlock()) >> 4);
    }

    friend bool operator==(const Handle& a, const Handle& b) noexcept { return a.ControlBlock() == b.ControlBlock(); }
    /// An arbitrary order for use in sets. It doesn't change when the object is destroyed.
    friend auto operator<=>(const Handle& a, const Handle& b) noexcept { return a.ControlBlock() <=> b.ControlBlock(); }
    friend bool operator==(const Handle& handle, std::nullptr_t) noexcept { return !handle; }
};

template <class U> Handle(U& object) -> Handle<U>;

/// Casts to another class or interface; null if the object doesn't have it.
template <class T, class U> Handle<T> As(const Handle<U>& from) {
    U* object = from.Get();
    return {dynamic_cast<T*>(object), object ? from.ControlBlock()->Get() : nullptr};
}

}

template <class T> struct std::hash<engine::Handle<T>> {
    size_t operator()(const engine::Handle<T>& handle) const noexcept {
        return std::hash<const void*>()(handle.ControlBlock());
    }
};
