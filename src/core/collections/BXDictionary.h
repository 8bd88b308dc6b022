#pragma once

#include "base/Format.h"
#include "core/collections/BXList.h"

#include <functional>
#include <string>
#include <string_view>

namespace BX::Core {

/// The part of dictionaries that doesn't depend on their types. Entries are stored in insertion order, each with its
/// hash. A removed entry leaves a gap until the memory is full. Up to 8 entries are found by a linear search through
/// the hashes, more by a hash table.
class DictionaryMemory {
public:
    static constexpr uint32_t None = UINT32_MAX;
    static constexpr uint32_t Gap = 0; // no key has this hash

    uint32_t Size() const noexcept { return m_size; }
    void* Entries() const noexcept { return m_entries; }
    /// The last hash is followed by a terminator that isn't a gap.
    const uint32_t* Hashes() const noexcept { return m_hashes; }
    /// The number of entries including gaps.
    uint32_t UsedCount() const noexcept { return m_usedCount; }
    uint32_t Capacity() const noexcept { return m_capacity; }

    /// Returns the entry with this hash for which `isWanted` is true, or None.
    template <class IsWanted> uint32_t Find(uint32_t hash, IsWanted isWanted) const {
        if (!m_slots) {
            for (uint32_t entry = 0; entry < m_usedCount; ++entry)
                if (m_hashes[entry] == hash && isWanted(entry)) return entry;
            return None;
        }
        for (uint32_t slot = hash >> m_shift; m_slots[slot].Hash != Gap; slot = NextSlot(slot))
            if (m_slots[slot].Hash == hash && isWanted(m_slots[slot].Entry)) return m_slots[slot].Entry;
        return None;
    }
    /// Returns the memory for a new entry. The entry only counts after it was committed, so its constructor may throw.
    void* Reserve(const ItemTypeInfo& info);
    void CommitReserved(uint32_t hash) noexcept;
    void Remove(uint32_t entry, const ItemTypeInfo& info) noexcept;

    void SetCapacity(size_t capacity, const ItemTypeInfo& info);
    void CopyFrom(const DictionaryMemory& other, const ItemTypeInfo& info, CopyItems copy);
    void Clear(const ItemTypeInfo& info) noexcept;
    void Free(const ItemTypeInfo& info) noexcept;

    [[noreturn]] static void ThrowDuplicate(const std::string& key);
    [[noreturn]] static void ThrowMissing(const std::string& key);

private:
    struct Slot {
        uint32_t Hash; // Gap if the slot is free
        uint32_t Entry;
    };
    uint32_t NextSlot(uint32_t slot) const noexcept { return (slot + 1) & (UINT32_MAX >> m_shift); }
    void MoveEntries(void* entries, const uint32_t* hashes, uint32_t usedCount, const ItemTypeInfo& info) noexcept;
    void DestroyEntries(const ItemTypeInfo& info) noexcept;
    void ResetEntries() noexcept;
    void FreeMemory() noexcept;
    void Link(uint32_t entry) noexcept;
    void Unlink(uint32_t entry) noexcept;

    void* m_entries = nullptr;
    uint32_t* m_hashes = nullptr;
    Slot* m_slots = nullptr;
    uint32_t m_size = 0;
    uint32_t m_usedCount = 0;
    uint32_t m_capacity = 0;
    uint32_t m_shift = 0; // shifting a hash by this gives its first slot
};

template <class K, class V> struct DictionaryEntry {
    const K Key;
    V Value;
};
template <class K, class V> void RelocateItem(DictionaryEntry<K, V>* from, DictionaryEntry<K, V>* to) noexcept {
    new (to) DictionaryEntry<K, V>{std::move(const_cast<K&>(from->Key)), std::move(from->Value)};
    from->~DictionaryEntry();
}

/// Iteration follows insertion order, also in copies:
///
///     for (const auto& [id, building] : Buildings) ...
///
/// Reading a missing key throws KeyNotFoundException with the key's text; Find returns null. Adding an existing key
/// throws ArgumentException. Adding may move the values in memory. Removing never moves them, so it is allowed during
/// iteration.
template <class K, class V> class BXDictionary {
public:
    using Entry = DictionaryEntry<K, V>;
    /// The type that keys are looked up by.
    using KeyView = std::conditional_t<std::is_same_v<K, std::string>, std::string_view, const K&>;

    template <class E> class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = Entry;
        using difference_type = ptrdiff_t;
        using reference = E&;
        using pointer = E*;

        Iterator() noexcept = default;
        Iterator(E* entry, const uint32_t* hash) noexcept : m_entry(entry), m_hash(hash) {}
        E& operator*() const noexcept { return *m_entry; }
        E* operator->() const noexcept { return m_entry; }
        Iterator& operator++() noexcept {
            do ++m_entry;
            while (*++m_hash == DictionaryMemory::Gap);
            return *this;
        }
        Iterator operator++(int) noexcept {
            Iterator before = *this;
            ++*this;
            return before;
        }
        bool operator==(const Iterator& other) const noexcept { return m_entry == other.m_entry; }

    private:
        E* m_entry = nullptr;
        const uint32_t* m_hash = nullptr;
    };
    using key_type = K;
    using mapped_type = V;
    using value_type = Entry;
    using size_type = size_t;
    using iterator = Iterator<Entry>;
    using const_iterator = Iterator<const Entry>;

    BXDictionary() noexcept = default;
    BXDictionary(std::initializer_list<Entry> entries) : BXDictionary() { AddRange(entries); }
    BXDictionary(const BXDictionary& other) : BXDictionary() {
        m_memory.CopyFrom(other.m_memory, ItemTypeInfoOf<Entry>, CopyOf<Entry>());
    }
    BXDictionary(BXDictionary&& other) noexcept : m_memory(std::exchange(other.m_memory, {})) {}
    BXDictionary& operator=(BXDictionary other) noexcept {
        std::swap(m_memory, other.m_memory);
        return *this;
    }
    ~BXDictionary() { m_memory.Free(ItemTypeInfoOf<Entry>); }

    size_t size() const noexcept { return m_memory.Size(); }
    bool empty() const noexcept { return m_memory.Size() == 0; }
    /// The size as int32_t, for the arithmetic of the game rules.
    int32_t Count() const noexcept { return static_cast<int32_t>(m_memory.Size()); }
    iterator begin() noexcept { return Begin<Entry>(); }
    const_iterator begin() const noexcept { return Begin<const Entry>(); }
    iterator end() noexcept { return {Entries() + m_memory.UsedCount(), nullptr}; }
    const_iterator end() const noexcept { return {Entries() + m_memory.UsedCount(), nullptr}; }

    V& operator[](KeyView key) { return const_cast<V&>(std::as_const(*this)[key]); }
    const V& operator[](KeyView key) const {
        const V* found = Find(key);
        if (!found) [[unlikely]]
            DictionaryMemory::ThrowMissing(TextOf(key));
        return *found;
    }
    V* Find(KeyView key) { return const_cast<V*>(std::as_const(*this).Find(key)); }
    const V* Find(KeyView key) const {
        const uint32_t entry = FindEntry(key, HashOf(key));
        return entry == DictionaryMemory::None ? nullptr : &Entries()[entry].Value;
    }
    bool ContainsKey(KeyView key) const { return Find(key) != nullptr; }

    V& Add(K key, V value) {
        const uint32_t hash = HashOf(key);
        if (FindEntry(key, hash) != DictionaryMemory::None) [[unlikely]]
            DictionaryMemory::ThrowDuplicate(TextOf(key));
        return AddNew(hash, std::move(key), std::move(value));
    }
    /// Adds the key or replaces its value.
    V& Set(K key, V value) {
        const uint32_t hash = HashOf(key);
        const uint32_t entry = FindEntry(key, hash);
        if (entry == DictionaryMemory::None) return AddNew(hash, std::move(key), std::move(value));
        return Entries()[entry].Value = std::move(value);
    }
    /// Returns the value of the key. A missing key is added with a default value.
    V& GetOrAdd(const K& key) {
        V* found = Find(key);
        return found ? *found : Add(key, V{});
    }
    /// Adds each pair. If a key exists already, the pairs before it remain added.
    template <class Range> void AddRange(const Range& range) {
        for (const auto& [key, value] : range) Add(key, value);
    }
    bool Remove(KeyView key) {
        const uint32_t entry = FindEntry(key, HashOf(key));
        if (entry == DictionaryMemory::None) return false;
        m_memory.Remove(entry, ItemTypeInfoOf<Entry>);
        return true;
    }
    void Clear() noexcept { m_memory.Clear(ItemTypeInfoOf<Entry>); }
    void Reserve(size_t capacity) {
        if (capacity > m_memory.Capacity()) m_memory.SetCapacity(capacity, ItemTypeInfoOf<Entry>);
    }

    /// Same as Clear, for templates that expect a standard container.
    void clear() noexcept { Clear(); }

    /// Keys and Values return copies, so the dictionary may change while they are iterated.
    BXList<K> Keys() const {
        return Collect<K>([](const Entry& entry) -> const K& { return entry.Key; });
    }
    BXList<V> Values() const {
        return Collect<V>([](const Entry& entry) -> const V& { return entry.Value; });
    }
    template <class Action> void ForEach(Action action) {
        for (Entry& entry : *this) action(entry);
    }
    /// Returns the key of the first pair for which `match` is true, or a default K.
    template <class Match> K FindKey(Match match) const {
        for (const Entry& entry : *this)
            if (match(entry)) return entry.Key;
        return K{};
    }
    template <class Match> V FindValue(Match match) const {
        for (const Entry& entry : *this)
            if (match(entry)) return entry.Value;
        return V{};
    }

    /// True if both have the same keys with equal values, in any order.
    friend bool operator==(const BXDictionary& a, const BXDictionary& b) {
        return a.size() == b.size() && std::all_of(a.begin(), a.end(), [&b](const Entry& entry) {
                   const V* other = b.Find(entry.Key);
                   return other && entry.Value == *other;
               });
    }

private:
    Entry* Entries() const noexcept { return static_cast<Entry*>(m_memory.Entries()); }

    template <class E> Iterator<E> Begin() const noexcept {
        E* entry = Entries();
        const uint32_t* hash = m_memory.Hashes();
        for (; hash && *hash == DictionaryMemory::Gap; ++hash) ++entry;
        return {entry, hash};
    }
    template <class T, class Part> BXList<T> Collect(Part part) const {
        BXList<T> parts;
        parts.Reserve(size());
        for (const Entry& entry : *this) parts.Add(part(entry));
        return parts;
    }

    /// Spreads the bits of similar keys. The result is never 0, the hash of a gap.
    static uint32_t HashOf(KeyView key) {
        const uint64_t hash = std::hash<std::remove_cvref_t<KeyView>>()(key);
        return static_cast<uint32_t>((hash * 0x9E3779B97F4A7C15u) >> 32) | 1;
    }
    uint32_t FindEntry(KeyView key, uint32_t hash) const {
        return m_memory.Find(hash, [&](uint32_t entry) { return Entries()[entry].Key == key; });
    }
    V& AddNew(uint32_t hash, K key, V value) {
        auto* entry = new (m_memory.Reserve(ItemTypeInfoOf<Entry>)) Entry{std::move(key), std::move(value)};
        m_memory.CommitReserved(hash);
        return entry->Value;
    }
    static std::string TextOf(KeyView key) {
        using base::ToText;
        if constexpr (requires { ToText(key); })
            return ToText(key);
        else
            return {};
    }

    DictionaryMemory m_memory;
};

/// Creates one pair per element, in order. Throws ArgumentException if two keys are equal.
template <class Range, class KeyOf, class ValueOf>
auto ToBXDictionary(const Range& source, KeyOf keySelector, ValueOf elementSelector) {
    using Item = decltype(*std::begin(source));
    BXDictionary<std::decay_t<std::invoke_result_t<KeyOf&, Item>>, std::decay_t<std::invoke_result_t<ValueOf&, Item>>>
        dictionary;
    for (const auto& item : source) dictionary.Add(std::invoke(keySelector, item), std::invoke(elementSelector, item));
    return dictionary;
}

}

using BX::Core::BXDictionary;
