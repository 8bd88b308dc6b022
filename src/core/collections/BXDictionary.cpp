#include "core/collections/BXDictionary.h"

#include "base/Errors.h"

#include <bit>

namespace BX::Core {

namespace {
constexpr uint32_t EndMark = 1; // the terminator after the last hash: any value except Gap
void* EntryAt(void* entries, size_t index, const ItemTypeInfo& info) {
    return static_cast<char*>(entries) + index * info.Size;
}
}

void* DictionaryMemory::Reserve(const ItemTypeInfo& info) {
    // Reuses the memory if only gaps are left. No loop over the entries can still be running, since entries mustn't be
    // added during a loop.
    if (m_size == 0 && m_usedCount > 0) {
        m_usedCount = 0;
        m_hashes[0] = EndMark;
    }
    if (m_usedCount == m_capacity) {
        if (m_size > m_capacity / 4 * 3 || m_capacity == 0)
            SetCapacity(std::max(4u, 2 * m_capacity), info);
        else
            MoveEntries(m_entries, m_hashes, m_usedCount, info);
    }
    return EntryAt(m_entries, m_usedCount, info);
}

void DictionaryMemory::CommitReserved(uint32_t hash) noexcept {
    m_hashes[m_usedCount] = hash;
    m_hashes[m_usedCount + 1] = EndMark;
    if (m_slots) Link(m_usedCount);
    ++m_usedCount;
    ++m_size;
}

void DictionaryMemory::Remove(uint32_t entry, const ItemTypeInfo& info) noexcept {
    const RemovedItems removed(EntryAt(m_entries, entry, info), 1, info); // destroys the entry when this function ends
    if (m_slots) Unlink(entry);
    m_hashes[entry] = Gap;
    --m_size;
}

void DictionaryMemory::SetCapacity(size_t capacity, const ItemTypeInfo& info) {
    DictionaryMemory moved;
    moved.m_entries = ItemMemory::Allocate(capacity, info);
    moved.m_hashes = new uint32_t[capacity + 1];
    moved.m_capacity = static_cast<uint32_t>(capacity);
    if (capacity > 8) {
        const size_t slotCount = std::bit_ceil(2 * capacity);
        moved.m_slots = new Slot[slotCount];
        moved.m_shift = 32 - std::countr_zero(slotCount);
    }
    moved.MoveEntries(m_entries, m_hashes, m_usedCount, info);
    std::swap(*this, moved);
    moved.FreeMemory();
}

/// Moves the entries here without the gaps. `entries` may be this dictionary's own memory.
void DictionaryMemory::MoveEntries(void* entries, const uint32_t* hashes, uint32_t usedCount,
                                   const ItemTypeInfo& info) noexcept {
    uint32_t hash = hashes ? hashes[0] : EndMark;
    ResetEntries();
    for (uint32_t i = 0; i < usedCount; ++i) {
        const uint32_t next = hashes[i + 1]; // read first, since adding an entry writes the terminator after it
        if (hash != Gap) {
            void *from = EntryAt(entries, i, info), *to = EntryAt(m_entries, m_usedCount, info);
            if (from != to) ItemMemory::Relocate(from, 1, to, info);
            CommitReserved(hash);
        }
        hash = next;
    }
}

void DictionaryMemory::CopyFrom(const DictionaryMemory& other, const ItemTypeInfo& info, CopyItems copy) {
    if (other.m_size == 0) return;
    SetCapacity(other.m_size, info);
    for (uint32_t i = 0; i < other.m_usedCount; ++i) {
        if (other.m_hashes[i] == Gap) continue;
        ItemMemory::Copy(EntryAt(other.m_entries, i, info), 1, EntryAt(m_entries, m_usedCount, info), info, copy);
        CommitReserved(other.m_hashes[i]);
    }
}

void DictionaryMemory::Clear(const ItemTypeInfo& info) noexcept {
    DictionaryMemory cleared = std::exchange(*this, {}); // destructors of entries may use the dictionary
    cleared.DestroyEntries(info);
    cleared.ResetEntries();
    if (m_capacity == 0) std::swap(*this, cleared); // keeps the memory, unless a destructor has added entries
    cleared.FreeMemory();
}

void DictionaryMemory::Free(const ItemTypeInfo& info) noexcept {
    DestroyEntries(info);
    FreeMemory();
}

void DictionaryMemory::DestroyEntries(const ItemTypeInfo& info) noexcept {
    for (uint32_t i = 0; i < m_usedCount && info.Destroy; ++i)
        if (m_hashes[i] != Gap) info.Destroy(EntryAt(m_entries, i, info), 1);
}

void DictionaryMemory::FreeMemory() noexcept {
    ItemMemory::Free(m_entries);
    delete[] m_hashes;
    delete[] m_slots;
}

void DictionaryMemory::ResetEntries() noexcept {
    m_size = m_usedCount = 0;
    if (m_hashes) m_hashes[0] = EndMark;
    if (m_slots) std::fill_n(m_slots, size_t{1} << (32 - m_shift), Slot{});
}

void DictionaryMemory::Link(uint32_t entry) noexcept {
    uint32_t slot = m_hashes[entry] >> m_shift;
    while (m_slots[slot].Hash != Gap) slot = NextSlot(slot);
    m_slots[slot] = {m_hashes[entry], entry};
}

void DictionaryMemory::Unlink(uint32_t entry) noexcept {
    uint32_t freeSlot = m_hashes[entry] >> m_shift;
    while (m_slots[freeSlot].Entry != entry) freeSlot = NextSlot(freeSlot);
    // The following entries move up to close the gap, but never past the slot that their hash selects.
    const uint32_t mask = UINT32_MAX >> m_shift;
    for (uint32_t slot = NextSlot(freeSlot); m_slots[slot].Hash != Gap; slot = NextSlot(slot)) {
        const uint32_t first = m_slots[slot].Hash >> m_shift;
        if (((slot - first) & mask) < ((slot - freeSlot) & mask)) continue;
        m_slots[freeSlot] = m_slots[slot];
        freeSlot = slot;
    }
    m_slots[freeSlot] = {};
}

void DictionaryMemory::ThrowDuplicate(const std::string& key) {
    throw base::ArgumentException("An item with the same key has already been added. Key: " + key);
}

void DictionaryMemory::ThrowMissing(const std::string& key) { throw base::KeyNotFoundException(key); }

}
