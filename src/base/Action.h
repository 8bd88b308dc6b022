/*
 * Stores a callable of any type in a small buffer, next to a pointer to a static table with the
 * functions that call, move and destroy it. A null table pointer is what marks an Action as empty,
 * so it has to change together with the content of the buffer. Callables that don't fit go on the
 * heap and leave only their address in the buffer, which keeps moves noexcept for both kinds.
 */
#pragma once

#include <concepts>
#include <cstddef>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

namespace base {

[[noreturn]] void ThrowNullReference();

/// A callable without arguments or result, mostly for work that runs only once. It can be moved but not copied.
/// Captures of up to four pointers are stored inline.
class Action {
public:
    Action() noexcept = default;
    Action(std::nullptr_t) noexcept {}
    template <class F>
    requires(!std::same_as<std::remove_cvref_t<F>, Action> && std::invocable<std::remove_cvref_t<F>&>)
        Action(F&& callable) {
        using Callable = std::remove_cvref_t<F>;
        // A null function pointer makes an empty Action, so a test for emptiness catches it before
        // the call.
        if constexpr (std::is_pointer_v<Callable>)
            if (!callable) return;
        if constexpr (Fits<Callable>) {
            new (m_storage) Callable(std::forward<F>(callable));
            m_vtable = &InlineVTable<Callable>;
        } else {
            new (m_storage) Callable*(new Callable(std::forward<F>(callable)));
            m_vtable = &HeapVTable<Callable>;
        }
    }
    Action(Action&& other) noexcept : m_vtable(std::exchange(other.m_vtable, nullptr)) {
        // Move also ends the lifetime of the source object, so the other Action must have lost its
        // table by then, or its destructor would destroy the callable twice.
        if (m_vtable) m_vtable->Move(other.m_storage, m_storage);
    }
    Action& operator=(Action&& other) noexcept {
        // Without this check, moving an Action to itself would destroy the callable before it is
        // moved.
        if (this != &other) {
            this->~Action();
            new (this) Action(std::move(other));
        }
        return *this;
    }
    ~Action() {
        if (m_vtable) std::exchange(m_vtable, nullptr)->Destroy(m_storage);
    }

    explicit operator bool() const noexcept { return m_vtable; }
    /// Throws NullReferenceException if it is empty.
    void operator()() {
        if (!m_vtable) [[unlikely]]
            ThrowNullReference();
        // The callable stays in place after the call, along with its captures, until the Action is
        // destroyed or assigned.
        m_vtable->Call(m_storage);
    }

private:
    struct VTable {
        void (*Call)(void*);
        void (*Move)(void* from, void* to) noexcept; // leaves nothing to destroy at `from`
        void (*Destroy)(void*) noexcept;
    };
    // With 8-byte pointers this is 32 bytes: a lambda that captures four pointers is stored
    // inline, one with five goes on the heap.
    static constexpr size_t Size = 4 * sizeof(void*);
    template <class F>
    static constexpr bool Fits = sizeof(F) <= Size &&
                                 alignof(F) <= alignof(void*) && std::is_nothrow_move_constructible_v<F>;

    template <class F>
    static constexpr VTable InlineVTable{[](void* storage) { (*static_cast<F*>(storage))(); },
                                         [](void* from, void* to) noexcept {
                                             new (to) F(std::move(*static_cast<F*>(from)));
                                             static_cast<F*>(from)->~F();
                                         },
                                         [](void* storage) noexcept { static_cast<F*>(storage)->~F(); }};
    // A move copies only the address, so the callable itself never moves and may have a throwing
    // move constructor.
    template <class F>
    static constexpr VTable HeapVTable{[](void* storage) { (**static_cast<F**>(storage))(); },
                                       [](void* from, void* to) noexcept { new (to) F*(*static_cast<F**>(from)); },
                                       [](void* storage) noexcept { delete *static_cast<F**>(storage); }};

    const VTable* m_vtable = nullptr;
    alignas(void*) unsigned char m_storage[Size];
};

}
