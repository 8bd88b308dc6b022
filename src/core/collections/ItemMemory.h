#pragma once

#include <cstddef>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

// The common code of the containers is compiled once. It works on raw memory, through the few functions here that know
// the item type, so a list of another type adds little to compile.

namespace BX::Core {

struct ItemTypeInfo {
    size_t Size;
    void (*Relocate)(void* from, size_t count, void* to) noexcept; // the ranges may overlap; null: memmove is enough
    void (*Destroy)(void* items, size_t count) noexcept;           // null: trivially destructible
};
/// Null if memcpy is enough.
using CopyItems = void (*)(const void* from, size_t count, void* to);

/// Moves an item to uninitialised memory and leaves uninitialised memory behind.
template <class T> void RelocateItem(T* from, T* to) noexcept {
    new (to) T(std::move(*from));
    from->~T();
}

template <class T> consteval ItemTypeInfo MakeItemTypeInfo() {
    static_assert(alignof(T) <= __STDCPP_DEFAULT_NEW_ALIGNMENT__);
    ItemTypeInfo info{sizeof(T), nullptr, nullptr};
    if constexpr (!std::is_trivially_copyable_v<T>)
        info.Relocate = [](void* from, size_t count, void* to) noexcept {
            T *source = static_cast<T*>(from), *target = static_cast<T*>(to);
            if (target < source)
                for (size_t i = 0; i < count; ++i) RelocateItem(source + i, target + i);
            else
                for (size_t i = count; i-- > 0;) RelocateItem(source + i, target + i);
        };
    if constexpr (!std::is_trivially_destructible_v<T>)
        info.Destroy = [](void* items, size_t count) noexcept { std::destroy_n(static_cast<T*>(items), count); };
    return info;
}
template <class T> inline constexpr ItemTypeInfo ItemTypeInfoOf = MakeItemTypeInfo<T>();

template <class T> consteval CopyItems CopyOf() {
    if constexpr (std::is_trivially_copyable_v<T>)
        return nullptr;
    else
        return [](const void* from, size_t count, void* to) {
            std::uninitialized_copy_n(static_cast<const T*>(from), count, static_cast<T*>(to));
        };
}

/// Functions for memory that holds `count` items of one type.
struct ItemMemory {
    static void* Allocate(size_t capacity, const ItemTypeInfo& info);
    static void Free(void* items) noexcept;
    static void Copy(const void* from, size_t count, void* to, const ItemTypeInfo& info, CopyItems copy);
    static void Relocate(void* from, size_t count, void* to, const ItemTypeInfo& info) noexcept;
    static void Destroy(void* items, size_t count, const ItemTypeInfo& info) noexcept;
};

/// Items that were moved out of a container, leaving uninitialised memory there. They are destroyed after the container
/// is consistent again, since their destructors may use it.
class RemovedItems {
public:
    RemovedItems(void* items, size_t count, const ItemTypeInfo& info);
    RemovedItems(const RemovedItems&) = delete;
    ~RemovedItems();

private:
    const ItemTypeInfo& m_info;
    size_t m_count;
    void* m_items = m_inlineMemory;
    alignas(__STDCPP_DEFAULT_NEW_ALIGNMENT__) char m_inlineMemory[256];
};

}
