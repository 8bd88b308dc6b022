#pragma once

#include "base/SpinLock.h"

#include <atomic>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <typeinfo>
#include <utility>

// How to refer to a shared object:
//
//   Ref<T>   a strong reference: keeps the object alive.
//   Weak<T>  a weak reference: Lock() returns a Ref, or null if the object has expired.
//   Ptr<T>   a pointer to something whose owner outlives the holder, as when a part refers to the object it belongs to.
//
// Dereferencing any of them without an object throws NullReferenceException. T may be an interface that doesn't derive
// from Object, and may be an incomplete type where a Ref is only stored or destroyed.

namespace base {

[[noreturn]] void ThrowNullReference();

class Object;

/// Tracks whether an object is still alive, even after its memory was freed. Created on first use.
class ControlBlock {
public:
    bool IsAlive() const noexcept { return m_object.load(std::memory_order_acquire) != nullptr; }
    /// True once the destructor has run. The object may have expired before that, while it is still in use.
    bool IsDestroyed() const noexcept { return m_destroyed.load(std::memory_order_acquire); }
    /// Returns the object with an additional reference, which the caller adopts, or null if its last reference was
    /// released.
    const Object* TryLock() noexcept;
    /// The object, or null if it has expired. Only call this on the thread that releases the object.
    const Object* Get() const noexcept { return m_object.load(std::memory_order_acquire); }
    /// The object's class, even after it has expired. Only call this on the thread that releases the object.
    const std::type_info& Type() const noexcept;
    void AddRef() noexcept { m_refs.fetch_add(1, std::memory_order_relaxed); }
    void Release() noexcept;

private:
    friend class Object;
    explicit ControlBlock(const Object* object) noexcept : m_object(object) {}
    void MarkExpired(const Object& object) noexcept;

    std::atomic<const Object*> m_object;
    const std::type_info* m_type = nullptr; // set when the object expires
    std::atomic<int32_t> m_refs{1};
    std::atomic<bool> m_destroyed{false};
    SpinLock m_lock; // held while TryLock accesses the object, so that it can't be freed meanwhile
};

class Object {
public:
    Object() noexcept = default;
    /// A copy is a separate object: references to the source still refer to the source.
    Object(const Object&) noexcept : Object() {}
    Object& operator=(const Object&) noexcept { return *this; }
    virtual ~Object();

    void AddRef() const noexcept { m_refs.fetch_add(1, std::memory_order_relaxed); }
    /// Returns false if the last reference was released, as in the object's own destructor.
    bool TryAddRef() const noexcept;
    void Release() const noexcept;
    /// Valid as long as the object exists. To keep the block longer, call the block's own AddRef().
    base::ControlBlock& ControlBlock() const;

protected:
    /// Called when the last reference is released. A pooled object calls Revive() here and returns to its pool.
    virtual void OnUnreferenced() const noexcept { delete this; }
    /// Reuses the object with a single new reference; existing weak references stay expired.
    void Revive() const noexcept;
    /// Makes the object expire for every Weak and every event handler, although its memory stays valid.
    void Expire() const noexcept;

private:
    friend class ControlBlock;
    mutable std::atomic<int32_t> m_refs{1};
    mutable std::atomic<base::ControlBlock*> m_controlBlock{nullptr};
};

template <class T> class Ref {
public:
    using element_type = T;

    constexpr Ref() noexcept = default;
    constexpr Ref(std::nullptr_t) noexcept {}
    /// Adds a reference to an object that already has an owner.
    explicit Ref(T* object) noexcept : Ref(object, object) {}
    /// The owner keeps `object` alive, which is a part of the owner, or the owner itself as an interface.
    Ref(T* object, const Object* owner) noexcept : m_object(object), m_owner(object ? owner : nullptr) {
        if (m_owner) m_owner->AddRef();
    }
    Ref(const Ref& other) noexcept : Ref(other.m_object, other.m_owner) {}
    Ref(Ref&& other) noexcept
        : m_object(std::exchange(other.m_object, nullptr)), m_owner(std::exchange(other.m_owner, nullptr)) {}
    template <class U>
    requires std::convertible_to<U*, T*> Ref(const Ref<U>& other)
    noexcept : Ref(other.Get(), other.Owner()) {}
    template <class U>
    requires std::convertible_to<U*, T*> Ref(Ref<U>&& other)
    noexcept : m_object(other.Get()), m_owner(other.Detach()) {}
    Ref& operator=(Ref other) noexcept {
        std::swap(m_object, other.m_object);
        std::swap(m_owner, other.m_owner);
        return *this;
    }
    ~Ref() {
        if (m_owner) m_owner->Release();
    }

    /// Takes over the initial reference of a new object.
    static Ref Adopt(T* object) noexcept { return Adopt(object, object); }
    static Ref Adopt(T* object, const Object* owner) noexcept {
        Ref result;
        result.m_object = object;
        result.m_owner = owner;
        return result;
    }
    /// Gives up the reference without releasing it; it now belongs to the caller.
    const Object* Detach() noexcept {
        m_object = nullptr;
        return std::exchange(m_owner, nullptr);
    }

    T* Get() const noexcept { return m_object; }
    const Object* Owner() const noexcept { return m_owner; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!m_object) [[unlikely]]
            ThrowNullReference();
        return *m_object;
    }
    explicit operator bool() const noexcept { return m_object != nullptr; }
    template <class U> bool operator==(const Ref<U>& other) const noexcept { return m_object == other.Get(); }
    bool operator==(const T* other) const noexcept { return m_object == other; }
    bool operator==(std::nullptr_t) const noexcept { return !m_object; }

private:
    T* m_object = nullptr;
    const Object* m_owner = nullptr;
};

template <class T, class... A> Ref<T> Make(A&&... arguments) {
    return Ref<T>::Adopt(new T(std::forward<A>(arguments)...));
}

/// Casts to another class; null if the object isn't an instance of it.
template <class T, class U> Ref<T> As(const Ref<U>& from) { return Ref<T>(dynamic_cast<T*>(from.Get()), from.Owner()); }

template <class T> class Weak {
public:
    constexpr Weak() noexcept = default;
    constexpr Weak(std::nullptr_t) noexcept {}
    explicit Weak(T* object) : Weak(object, object) {}
    template <class U>
    requires std::convertible_to<U*, T*> Weak(const Ref<U>& ref) : Weak(ref.Get(), ref.Owner()) {}
    template <class U>
    requires std::convertible_to<U*, T*> Weak(const Weak<U>& other)
    noexcept : m_object(other.m_object), m_controlBlock(other.m_controlBlock) {
        if (m_controlBlock) m_controlBlock->AddRef();
    }
    Weak(T* object, const Object* owner) : m_object(object), m_controlBlock(object ? &owner->ControlBlock() : nullptr) {
        if (m_controlBlock) m_controlBlock->AddRef();
    }
    Weak(const Weak& other) noexcept : m_object(other.m_object), m_controlBlock(other.m_controlBlock) {
        if (m_controlBlock) m_controlBlock->AddRef();
    }
    Weak(Weak&& other) noexcept
        : m_object(std::exchange(other.m_object, nullptr)),
          m_controlBlock(std::exchange(other.m_controlBlock, nullptr)) {}
    Weak& operator=(Weak other) noexcept {
        std::swap(m_object, other.m_object);
        std::swap(m_controlBlock, other.m_controlBlock);
        return *this;
    }
    ~Weak() {
        if (m_controlBlock) m_controlBlock->Release();
    }

    Ref<T> Lock() const noexcept {
        const Object* owner = m_controlBlock ? m_controlBlock->TryLock() : nullptr;
        return owner ? Ref<T>::Adopt(m_object, owner) : nullptr;
    }
    /// True while the object is alive. Only a Ref keeps it alive: another thread may release it at any moment.
    bool IsAlive() const noexcept { return m_controlBlock && m_controlBlock->IsAlive(); }
    /// True if the object has expired; false for an empty reference.
    bool HasExpired() const noexcept { return m_controlBlock && !m_controlBlock->IsAlive(); }
    // Only call these on the thread that releases the object.
    /// Null if the object has expired.
    T* Get() const noexcept { return IsAlive() ? m_object : nullptr; }
    /// Throws NullReferenceException if the object has expired.
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!IsAlive()) [[unlikely]]
            ThrowNullReference();
        return *m_object;
    }

    /// Null for an empty reference. It stays the same after the object has expired.
    const base::ControlBlock* ControlBlock() const noexcept { return m_controlBlock; }
    /// True for the same object, even after it has expired.
    bool operator==(const Weak& other) const noexcept {
        return m_controlBlock == other.m_controlBlock && m_object == other.m_object;
    }
    /// True if it refers to that object and the object is alive. Equals null only if it was never set.
    bool operator==(const T* other) const noexcept { return m_object == other && !HasExpired(); }

private:
    template <class U> friend class Weak;
    T* m_object = nullptr;
    base::ControlBlock* m_controlBlock = nullptr;
};

template <class T> class Ptr {
public:
    constexpr Ptr() noexcept = default;
    constexpr Ptr(std::nullptr_t) noexcept {}
    constexpr Ptr(T* object) noexcept : m_object(object) {}
    template <class U>
    requires std::convertible_to<U*, T*> Ptr(const Ptr<U>& other)
    noexcept : m_object(other.Get()) {}
    template <class U>
    requires std::convertible_to<U*, T*> Ptr(const Ref<U>& ref)
    noexcept : m_object(ref.Get()) {}

    T* Get() const noexcept { return m_object; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!m_object) [[unlikely]]
            ThrowNullReference();
        return *m_object;
    }
    explicit operator bool() const noexcept { return m_object != nullptr; }
    template <class U> bool operator==(const Ptr<U>& other) const noexcept { return m_object == other.Get(); }
    bool operator==(const T* other) const noexcept { return m_object == other; }
    bool operator==(std::nullptr_t) const noexcept { return !m_object; }

private:
    T* m_object = nullptr;
};

}

template <class T> struct std::hash<base::Ref<T>> {
    size_t operator()(const base::Ref<T>& ref) const noexcept { return std::hash<T*>()(ref.Get()); }
};
template <class T> struct std::hash<base::Ptr<T>> {
    size_t operator()(const base::Ptr<T>& ptr) const noexcept { return std::hash<T*>()(ptr.Get()); }
};
