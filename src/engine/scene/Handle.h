#pragma once

#include "base/Object.h"

#include <string>

namespace engine {

std::string ClassNameOf(const base::LifeCell* life);

/// Refers to a scene object, a component, or an interface of a component, and reads as none once it is destroyed:
///
///     engine::Handle<Panel> m_panel = object.Get<Panel>();
///     if (m_panel) m_panel->Show();
///
/// Using one that reads as none throws NullReferenceException. Equality, hash, class name and hash code stay as they
/// were, so handles serve as keys. Main thread only.
template <class T> class Handle : public base::Weak<T> {
public:
    constexpr Handle() noexcept = default;
    constexpr Handle(std::nullptr_t) noexcept {}
    template <std::derived_from<base::Object> U>
    requires std::convertible_to<U*, T*> Handle(U& object) : base::Weak<T>(&object, &object) {}
    Handle(T* object) : base::Weak<T>(object) {}
    /// An interface or part of the owner.
    Handle(T* part, const base::Object* owner) : base::Weak<T>(part, owner) {}
    template <class U>
    requires std::convertible_to<U*, T*> Handle(const Handle<U>& other)
    noexcept : base::Weak<T>(other) {}

    explicit operator bool() const noexcept { return this->IsAlive(); }

    /// With namespace: "ZR_Client.UI.Panel". Throws NullReferenceException when it never referred to anything.
    std::string ClassName() const { return ClassNameOf(this->Life()); }
    int32_t HashCode() const noexcept { return static_cast<int32_t>(reinterpret_cast<uintptr_t>(this->Life()) >> 4); }

    friend bool operator==(const Handle& a, const Handle& b) noexcept { return a.Life() == b.Life(); }
    /// Any order, for sets. It stays when the object goes.
    friend auto operator<=>(const Handle& a, const Handle& b) noexcept { return a.Life() <=> b.Life(); }
    friend bool operator==(const Handle& handle, std::nullptr_t) noexcept { return !handle; }
};

template <class U> Handle(U& object) -> Handle<U>;

/// The same object as another class or interface; none when it isn't one.
template <class T, class U> Handle<T> As(const Handle<U>& from) {
    U* object = from.Get();
    return {dynamic_cast<T*>(object), object ? from.Life()->Get() : nullptr};
}

}

template <class T> struct std::hash<engine::Handle<T>> {
    size_t operator()(const engine::Handle<T>& handle) const noexcept {
        return std::hash<const void*>()(handle.Life());
    }
};
