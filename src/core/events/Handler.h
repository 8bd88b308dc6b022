#pragma once

#include "base/Object.h"

#include <type_traits>

// What an event calls, and the ordinary callback:
//
//     Handler<int32_t> onPaid = Method<&Shop::OnPaid>(this);
//     Handler<int32_t> onPaid = [price](int32_t paid) { ... };
//
// Handlers of a method are equal when object and method are the same, so one can be made again to unsubscribe. They are
// skipped once the object has gone, if it is a base::Object. A closure equals only itself and its copies. It owns what
// it captured by value, and nobody looks after the rest.

namespace BX::Core {

enum class Removal : uint8_t;

/// Numbers and pointers are handed on as they are, everything else by reference.
template <class A> using Passed = std::conditional_t<std::is_scalar_v<A>, A, const A&>;

/// The address of a tag tells methods apart, even where the linker keeps one copy of equal code.
template <auto M> inline char MethodTag = 0;

template <auto M, class T> struct BoundMethod {
    T* Target;
    const base::Object* Owner; // null: who subscribes sees to it that the target lives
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
/// The handler of an event that other threads raise. It keeps the object alive, which so can't end inside a call.
template <auto M, class T> BoundMethod<M, T> KeptMethod(const base::Ref<T>& object) {
    return {object.Get(), object.Owner(), true};
}
/// A function that belongs to no object.
template <auto M> BoundMethod<M, void> Method() { return {}; }

/// What handlers of all signatures share.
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
    /// The object whose method it calls. Null for a closure, for a function that belongs to no object, and once the
    /// object has gone.
    base::Ref<const base::Object> Target() const {
        if (!m_method) return nullptr;
        return m_kept ? m_kept : m_owner.Lock();
    }

    /// True once the object has gone with which the handler ends.
    bool HasGone() const noexcept { return m_owner.HasGone(); }
    /// Ties the handler to an object, unless it ends with one already.
    void EndWith(const base::Object& owner) {
        if (m_owner == nullptr) m_owner = base::Weak(&owner);
    }

    /// Calls it with the signature that it was made with.
    template <class... A> void Call(Passed<A>... args) const {
        reinterpret_cast<Code<A...>>(m_code)(m_target, args...);
    }

protected:
    template <class... A> using Code = void (*)(void* target, Passed<A>...);
    using AnyCode = void (*)();

    AnyHandler(AnyCode code, void* target, const void* method, const base::Object* owner, bool keepsAlive);
    AnyHandler(AnyCode code, void* target, const base::Object* newClosure) noexcept;

    void* m_target = nullptr;
    const void* m_method = nullptr; // null for a closure
    AnyCode m_code = nullptr;
    base::Weak<const base::Object> m_owner;
    base::Ref<const base::Object> m_kept; // the closure, or the object
};

template <class... A> class Handler : public AnyHandler {
public:
    Handler() noexcept = default;
    Handler(std::nullptr_t) noexcept {}
    template <auto M, class T>
    requires std::is_invocable_v<decltype(M), T&, Passed<A>...> Handler(BoundMethod<M, T> method)
        : AnyHandler(Any([](void* target, Passed<A>... args) { (static_cast<T*>(target)->*M)(args...); }),
                     const_cast<std::remove_const_t<T>*>(method.Target), &MethodTag<M>, method.Owner,
                     method.KeepsAlive) {}
    template <auto M>
    requires std::is_invocable_v<decltype(M), Passed<A>...> Handler(BoundMethod<M, void>)
        : AnyHandler(Any([](void*, Passed<A>... args) { M(args...); }), nullptr, &MethodTag<M>, nullptr, false) {}
    template <class F>
    requires(std::is_class_v<F> && !std::is_base_of_v<AnyHandler, F> && std::is_invocable_v<F&, Passed<A>...>)
        Handler(F function)
        : Handler(new Closure<F>(std::move(function))) {}

    /// Does nothing when there is no function, or its object has gone. An error reaches the caller.
    void SafeInvoke(Passed<A>... args) const {
        if (m_code && !HasGone())
            Handler(*this).template Call<A...>(args...); // a copy, since the call may end this one
    }
    /// The same, but throws NullReferenceException when there is no function.
    void operator()(Passed<A>... args) const {
        if (!m_code) base::ThrowNullReference();
        SafeInvoke(args...);
    }

private:
    template <Removal R, class... B> friend class Event;
    explicit Handler(const AnyHandler& same) : AnyHandler(same) {}

    template <class F> struct Closure : base::Object {
        explicit Closure(F function) : Function(std::move(function)) {}
        F Function;
    };
    template <class F>
    explicit Handler(Closure<F>* closure) noexcept
        : AnyHandler(Any([](void* target, Passed<A>... args) { (*static_cast<F*>(target))(args...); }),
                     &closure->Function, closure) {}

    static AnyCode Any(Code<A...> code) noexcept { return reinterpret_cast<AnyCode>(code); }
};

}

using BX::Core::Handler;
using BX::Core::KeptMethod;
using BX::Core::Method;
