#include "core/collections/BXList.h"

#include "base/Errors.h"

namespace BX::Core {

namespace {
void* ItemAt(void* items, size_t index, const ItemTypeInfo& kind) {
    return static_cast<char*>(items) + index * kind.Size;
}
}

void ListMemory::SetCapacity(size_t capacity, const ItemTypeInfo& kind) {
    void* items = ItemMemory::Allocate(capacity, kind);
    ItemMemory::Relocate(Items, Size, items, kind);
    ItemMemory::Free(Items);
    Items = items;
    Capacity = static_cast<uint32_t>(capacity);
}

void ListMemory::Grow(size_t count, const ItemTypeInfo& kind) {
    if (count > Capacity - Size) SetCapacity(std::max({size_t{4}, size_t{2} * Size, Size + count}), kind);
}

void ListMemory::CopyFrom(const void* items, size_t count, const ItemTypeInfo& kind, CopyItems copy) {
    if (count == 0) return;
    SetCapacity(count, kind);
    ItemMemory::Copy(items, count, Items, kind, copy);
    Size = static_cast<uint32_t>(count);
}

void* ListMemory::InsertGap(size_t index, const ItemTypeInfo& kind) {
    if (index > Size) ThrowOutOfRange();
    Grow(1, kind);
    void* place = ItemAt(Items, index, kind);
    ItemMemory::Relocate(place, Size++ - index, ItemAt(place, 1, kind), kind);
    return place;
}

void ListMemory::Remove(size_t index, size_t count, const ItemTypeInfo& kind) {
    if (index > Size || count > Size - index) ThrowOutOfRange();
    if (count == 0) return;
    void* place = ItemAt(Items, index, kind);
    const RemovedItems removed(place, count, kind);
    ItemMemory::Relocate(ItemAt(place, count, kind), Size - index - count, place, kind);
    Size -= static_cast<uint32_t>(count);
}

void ListMemory::Clear(const ItemTypeInfo& kind) noexcept {
    ListMemory cleared = std::exchange(*this, {}); // destructors of items may use the list
    ItemMemory::Destroy(cleared.Items, std::exchange(cleared.Size, 0), kind);
    if (Capacity == 0) std::swap(*this, cleared);
    ItemMemory::Free(cleared.Items);
}

void ListMemory::Free(const ItemTypeInfo& kind) noexcept {
    ItemMemory::Destroy(Items, Size, kind);
    ItemMemory::Free(Items);
}

void ListMemory::ThrowOutOfRange() { throw base::ArgumentOutOfRangeException("index"); }

}
