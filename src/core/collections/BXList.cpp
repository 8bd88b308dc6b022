#include "core/collections/BXList.h"

#include "base/Errors.h"

namespace BX::Core {

namespace {
void* ItemAt(void* items, size_t index, const ItemTypeInfo& info) {
    return static_cast<char*>(items) + index * info.Size;
}
}

void ListMemory::SetCapacity(size_t capacity, const ItemTypeInfo& info) {
    void* items = ItemMemory::Allocate(capacity, info);
    ItemMemory::Relocate(Items, Size, items, info);
    ItemMemory::Free(Items);
    Items = items;
    Capacity = static_cast<uint32_t>(capacity);
}

void ListMemory::Grow(size_t count, const ItemTypeInfo& info) {
    if (count > Capacity - Size) SetCapacity(std::max({size_t{4}, size_t{2} * Size, Size + count}), info);
}

void ListMemory::CopyFrom(const void* items, size_t count, const ItemTypeInfo& info, CopyItems copy) {
    if (count == 0) return;
    SetCapacity(count, info);
    ItemMemory::Copy(items, count, Items, info, copy);
    Size = static_cast<uint32_t>(count);
}

void* ListMemory::InsertGap(size_t index, const ItemTypeInfo& info) {
    if (index > Size) ThrowOutOfRange();
    Grow(1, info);
    void* gap = ItemAt(Items, index, info);
    ItemMemory::Relocate(gap, Size++ - index, ItemAt(gap, 1, info), info);
    return gap;
}

void ListMemory::Remove(size_t index, size_t count, const ItemTypeInfo& info) {
    if (index > Size || count > Size - index) ThrowOutOfRange();
    if (count == 0) return;
    void* first = ItemAt(Items, index, info);
    const RemovedItems removed(first, count, info); // moves them out; destroys them when this function ends
    ItemMemory::Relocate(ItemAt(first, count, info), Size - index - count, first, info);
    Size -= static_cast<uint32_t>(count);
}

void ListMemory::Clear(const ItemTypeInfo& info) noexcept {
    ListMemory cleared = std::exchange(*this, {}); // destructors of items may use the list
    ItemMemory::Destroy(cleared.Items, std::exchange(cleared.Size, 0), info);
    if (Capacity == 0) std::swap(*this, cleared); // keeps the memory, unless a destructor has added items
    ItemMemory::Free(cleared.Items);
}

void ListMemory::Free(const ItemTypeInfo& info) noexcept {
    ItemMemory::Destroy(Items, Size, info);
    ItemMemory::Free(Items);
}

void ListMemory::ThrowOutOfRange() { throw base::ArgumentOutOfRangeException("index"); }

}
