#include "core/collections/ItemKind.h"

namespace BX::Core {

void* ItemMemory::Allocate(size_t capacity, const ItemTypeInfo& kind) {
    if (capacity > UINT32_MAX) throw std::bad_alloc();
    return ::operator new(capacity* kind.Size);
}

void ItemMemory::Free(void* items) noexcept { ::operator delete(items); }

void ItemMemory::Copy(const void* from, size_t count, void* to, const ItemTypeInfo& kind, CopyItems copy) {
    if (copy)
        copy(from, count, to);
    else if (count)
        std::memcpy(to, from, count * kind.Size);
}

void ItemMemory::Relocate(void* from, size_t count, void* to, const ItemTypeInfo& kind) noexcept {
    if (kind.Relocate)
        kind.Relocate(from, count, to);
    else if (count)
        std::memmove(to, from, count * kind.Size);
}

void ItemMemory::Destroy(void* items, size_t count, const ItemTypeInfo& kind) noexcept {
    if (kind.Destroy) kind.Destroy(items, count);
}

RemovedItems::RemovedItems(void* items, size_t count, const ItemTypeInfo& kind)
    : m_kind(kind), m_count(kind.Destroy ? count : 0) {
    if (m_count * kind.Size > sizeof m_inlineMemory) m_items = ItemMemory::Allocate(m_count, kind);
    ItemMemory::Relocate(items, m_count, m_items, kind);
}

RemovedItems::~RemovedItems() {
    ItemMemory::Destroy(m_items, m_count, m_kind);
    if (m_items != m_inlineMemory) ItemMemory::Free(m_items);
}

}
