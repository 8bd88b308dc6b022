/*
 * Manages raw item storage for containers that know their item type only through an ItemTypeInfo.
 * Null function pointers in it select plain byte copies or no work at all. RemovedItems builds on
 * these functions to postpone destructors.
 */
#include "core/collections/ItemMemory.h"

namespace BX::Core {

void* ItemMemory::Allocate(size_t capacity, const ItemTypeInfo& info) {
    if (capacity > UINT32_MAX) throw std::bad_alloc(); // containers store it in 32 bits
    const size_t bytes = capacity * info.Size;
    return ::operator new(bytes);
}

void ItemMemory::Free(void* items) noexcept { ::operator delete(items); }

void ItemMemory::Copy(const void* from, size_t count, void* to, const ItemTypeInfo& info, CopyItems copy) {
    // The count is tested because memcpy needs valid pointers even for zero bytes.
    if (copy)
        copy(from, count, to);
    else if (count)
        std::memcpy(to, from, count * info.Size);
}

void ItemMemory::Relocate(void* from, size_t count, void* to, const ItemTypeInfo& info) noexcept {
    if (info.Relocate)
        info.Relocate(from, count, to);
    else if (count)
        std::memmove(to, from, count * info.Size);
}

void ItemMemory::Destroy(void* items, size_t count, const ItemTypeInfo& info) noexcept {
    if (info.Destroy) info.Destroy(items, count);
}

// A count of 0 for trivially destructible items skips both the move and the destruction.
RemovedItems::RemovedItems(void* items, size_t count, const ItemTypeInfo& info)
    : m_info(info), m_count(info.Destroy ? count : 0) {
    // Up to 256 bytes stay inline: 8 items of 32 bytes fit, a ninth needs the heap. Allocating
    // before relocating leaves the container's items untouched if this throws.
    if (m_count * info.Size > sizeof m_inlineMemory) m_items = ItemMemory::Allocate(m_count, info);
    ItemMemory::Relocate(items, m_count, m_items, info);
}

RemovedItems::~RemovedItems() {
    ItemMemory::Destroy(m_items, m_count, m_info);
    if (m_items != m_inlineMemory) ItemMemory::Free(m_items);
}

}
