#pragma once

#include <concepts>
#include <cstddef>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

namespace base {

[[noreturn]] void ThrowNullReference();

/// Work that runs at most once: a callable without arguments or result that can be moved but not copied. Captures of up
/// to four pointers are stored inline; only larger ones allocate.
class Action {
public:
    Action() noexcept = default;
    Action(std::nullptr_t) noexcept {}
    template <class F>
    requires(!std::same_as<std::remove_cvref_t<F>, Action> && std::invocable<std::remove_cvref_t<F>&>)
        Action(F&& callable) {
        using Kept = std::remove_cvref_t<F>;
        if constexpr (std::is_pointer_v<Kept>)
            if (!callable) return;
        if constexpr (Fits<Kept>) {
            new (m_storage) Kept(std::forward<F>(callable));
            m_kind = &InlineVTable<Kept>;
        } else {
            new (m_storage) Kept*(new Kept(std::forward<F>(callable)));
            m_kind = &HeapVTable<Kept>;
        }
    }
    Action(Action&& other) noexcept : m_kind(std::exchange(other.m_kind, nullptr)) {
        if (m_kind) m_kind->Move(other.m_storage, m_storage);
    }
    Action& operator=(Action&& other) noexcept {
        if (this != &other) {
            this->~Action();
            new (this) Action(std::move(other));
        }
        return *this;
    }
    ~Action() {
        if (m_kind) std::exchange(m_kind, nullptr)->Destroy(m_storage);
    }

    explicit operator bool() const noexcept { return m_kind; }
    /// Throws NullReferenceException if it is empty.
    void operator()() {
        if (!m_kind) [[unlikely]]
            ThrowNullReference();
        m_kind->Call(m_storage);
    }

private:
    struct VTable {
        void (*Call)(void*);
        void (*Move)(void* from, void* to) noexcept; // leaves nothing to destroy at `from`
        void (*Destroy)(void*) noexcept;
    };
    static constexpr size_t Size = 4 * sizeof(void*);
    template <class F>
    static constexpr bool Fits = sizeof(F) <= Size &&
                                 alignof(F) <= alignof(void*) && std::is_nothrow_move_constructible_v<F>;

    template <class F>
    static constexpr VTable InlineVTable{[](void* at) { (*static_cast<F*>(at))(); },
                                         [](void* from, void* to) noexcept {
                                             new (to) F(std::move(*static_cast<F*>(from)));
                                             static_cast<F*>(from)->~F();
                                         },
                                         [](void* at) noexcept { static_cast<F*>(at)->~F(); }};
    template <class F>
    static constexpr VTable HeapVTable{[](void* at) { (**static_cast<F**>(at))(); },
                                       [](void* from, void* to) noexcept { new (to) F*(*static_cast<F**>(from)); },
                                       [](void* at) noexcept { delete *static_cast<F**>(at); }};

    const VTable* m_kind = nullptr;
    alignas(void*) unsigned char m_storage[Size];
};

}
