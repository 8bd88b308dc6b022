#pragma once

#include "base/Object.h"

#include <type_traits>

// The type of event handlers and of many other callbacks:
//
//     Handler<int32_t> onPaid = Method<&Shop::OnPaid>(this);
//     Handler<int32_t> onPaid = [price](int32_t paid) { ... };
//
// Method handlers are equal if object and method are the same, so an equal one can be created to unsubscribe. If the
// object is a base::Object, its handlers are skipped after its destruction. A closure equals only itself and its
// copies. It owns its captured values, but doesn't keep alive what it captures by pointer or reference.

namespace BX::Core {

enum class Removal : uint8_t;

/// Numbers and pointers are passed by value, everything else by reference.
template <class A> using ParameterType = std::conditional_t<std::is_scalar_v<A>, A, const A&>;

/// The address of the tag identifies the method, even if the linker merges functions with identical code.
template <auto M> inline char MethodTag = 0;

template <auto M, class T> struct BoundMethod {
    T* Target;
    const base::Object* Owner; // null: the subscriber ensures that the target lives long enough
    bool KeepsAlive = false;
};

template <auto M, class T> BoundMethod<M, T> Method(T* object) {
    if constexpr (std::is_convertible_v<T*, const base::Object*>)
        return {object, object};
    else
        return {object, nullptr};
}
template <auto M, class T> BoundMethod<M, T> Method(const base::Ref<T>& object) {
    return {object.Get(), object.Owner()};
}
/// A handler for events that other threads raise. It keeps the object alive, so that it can't be destroyed during a
/// call.
template <auto M, class T> BoundMethod<M, T> OwningMethod(const base::Ref<T>& object) {
    return {object.Get(), object.Owner(), true};
}
/// A handler for a free or static function.
template <auto M> BoundMethod<M, void> Method() { return {}; }

/// The part of handlers that doesn't depend on their signature.
class AnyHandler {
public:
    AnyHandler() noexcept = default;
    AnyHandler(const AnyHandler&) noexcept;
    AnyHandler(AnyHandler&&) noexcept;
    AnyHandler& operator=(const AnyHandler&) noexcept;
    AnyHandler& operator=(AnyHandler&&) noexcept;
    ~AnyHandler();

    explicit operator bool() const noexcept { return m_code; }
    bool operator==(const AnyHandler& other) const noexcept {
        return m_target == other.m_target && m_method == other.m_method && m_owner == other.m_owner;
    }
    /// Equal for equal handlers.
    size_t GetHashCode() const noexcept {
        return reinterpret_cast<size_t>(m_target) * 31 + reinterpret_cast<size_t>(m_method);
    }
    /// Returns the base::Object whose method this calls. Null if there is none, or if it was destroyed.
    base::Ref<const base::Object> Target() const {
        if (!m_method) return nullptr;
        return m_ownedObject ? m_ownedObject : m_owner.Lock();
    }

    /// True if the object that the handler is tied to was destroyed.
    bool HasExpired() const noexcept { return m_owner.HasExpired(); }
    /// Ties the handler to the lifetime of an object, unless it is tied to one already.
    void TieLifetimeTo(const base::Object& owner) {
        if (m_owner == nullptr) m_owner = base::Weak(&owner);
    }

    /// Must be called with the signature that the handler was created with.
    template <class... A> void Call(ParameterType<A>... args) const {
        reinterpret_cast<Code<A...>>(m_code)(m_target, args...);
    }

protected:
    template <class... A> using Code = void (*)(void* target, ParameterType<A>...);
    using AnyCode = void (*)();

    AnyHandler(AnyCode code, void* target, const void* method, const base::Object* owner, bool keepsAlive);
    AnyHandler(AnyCode code, void* target, const base::Object* newClosure) noexcept;

    void* m_target = nullptr;
    const void* m_method = nullptr; // null for a closure
    AnyCode m_code = nullptr;
    base::Weak<const base::Object> m_owner;
    base::Ref<const base::Object> m_ownedObject; // the closure, or the object of an OwningMethod
};

template <class... A> class Handler : public AnyHandler {
public:
    Handler() noexcept = default;
    Handler(std::nullptr_t) noexcept {}
    template <auto M, class T>
    requires std::is_invocable_v<decltype(M), T&, ParameterType<A>...> Handler(BoundMethod<M, T> method)
        : AnyHandler(
              EraseSignature([](void* target, ParameterType<A>... args) { (static_cast<T*>(target)->*M)(args...); }),
              const_cast<std::remove_const_t<T>*>(method.Target), &MethodTag<M>, method.Owner, method.KeepsAlive) {}
    template <auto M>
    requires std::is_invocable_v<decltype(M), ParameterType<A>...> Handler(BoundMethod<M, void>)
        : AnyHandler(EraseSignature([](void*, ParameterType<A>... args) { M(args...); }), nullptr, &MethodTag<M>,
                     nullptr, /*keepsAlive*/ false) {}
    template <class F>
    requires(std::is_class_v<F> && !std::is_base_of_v<AnyHandler, F> && std::is_invocable_v<F&, ParameterType<A>...>)
        Handler(F function)
        : Handler(new Closure<F>(std::move(function))) {}

    /// Does nothing if the handler is empty or its object was destroyed. Exceptions reach the caller.
    void SafeInvoke(ParameterType<A>... args) const {
        if (m_code && !HasExpired())
            Handler(*this).template Call<A...>(args...); // a copy, since the call may destroy this handler
    }
    /// Like SafeInvoke, but throws NullReferenceException if the handler is empty.
    void operator()(ParameterType<A>... args) const {
        if (!m_code) base::ThrowNullReference();
        SafeInvoke(args...);
    }

private:
    template <Removal R, class... B> friend class Event;
    explicit Handler(const AnyHandler& handler) : AnyHandler(handler) {}

    template <class F> struct Closure : base::Object {
        explicit Closure(F function) : Function(std::move(function)) {}
        F Function;
    };
    template <class F>
    explicit Handler(Closure<F>* closure) noexcept
        : AnyHandler(
              EraseSignature([](void* target, ParameterType<A>... args) { (*static_cast<F*>(target))(args...); }),
              &closure->Function, closure) {}

    static AnyCode EraseSignature(Code<A...> code) noexcept { return reinterpret_cast<AnyCode>(code); }
};

}

using BX::Core::Handler;
using BX::Core::Method;
using BX::Core::OwningMethod;
