#pragma once

#include "core/collections/ItemMemory.h"

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <iterator>

namespace BX::Core {

/// The part of lists that doesn't depend on the item type: a block of memory whose first Size items exist.
struct ListMemory {
    void* Items = nullptr;
    uint32_t Size = 0;
    uint32_t Capacity = 0;

    void SetCapacity(size_t capacity, const ItemTypeInfo& info);
    /// Ensures capacity for `count` more items. Grows by at least a factor of two, so that adding items one by one
    /// stays cheap.
    void Grow(size_t count, const ItemTypeInfo& info);
    void CopyFrom(const void* items, size_t count, const ItemTypeInfo& info, CopyItems copy);
    /// Moves the item at `index` and all behind it up by one, and returns the free memory. The size includes the new
    /// item already, so the caller must construct it immediately.
    void* InsertGap(size_t index, const ItemTypeInfo& info);
    void Remove(size_t index, size_t count, const ItemTypeInfo& info);
    void Clear(const ItemTypeInfo& info) noexcept;
    void Free(const ItemTypeInfo& info) noexcept;
    [[noreturn]] static void ThrowOutOfRange();
};

/// The list that most code uses: its items are contiguous in memory. Range-based for and the standard algorithms work
/// on it. An invalid index throws ArgumentOutOfRangeException. Adding may move the items in memory. The destructor of a
/// removed item may use the list.
template <class T> class BXList {
public:
    using value_type = T;
    using size_type = size_t;
    using difference_type = ptrdiff_t;
    using reference = T&;
    using const_reference = const T&;
    using iterator = T*;
    using const_iterator = const T*;

    BXList() noexcept = default;
    BXList(std::initializer_list<T> items) : BXList() {
        m_memory.CopyFrom(items.begin(), items.size(), ItemTypeInfoOf<T>, CopyOf<T>());
    }
    BXList(const BXList& other) : BXList() {
        m_memory.CopyFrom(other.data(), other.size(), ItemTypeInfoOf<T>, CopyOf<T>());
    }
    BXList(BXList&& other) noexcept : m_memory(std::exchange(other.m_memory, {})) {}
    BXList& operator=(BXList other) noexcept {
        std::swap(m_memory, other.m_memory);
        return *this;
    }
    ~BXList() { m_memory.Free(ItemTypeInfoOf<T>); }

    size_t size() const noexcept { return m_memory.Size; }
    bool empty() const noexcept { return m_memory.Size == 0; }
    /// The size as int32_t, for the arithmetic of the game rules.
    int32_t Count() const noexcept { return static_cast<int32_t>(m_memory.Size); }
    T* data() noexcept { return static_cast<T*>(m_memory.Items); }
    const T* data() const noexcept { return static_cast<const T*>(m_memory.Items); }
    T* begin() noexcept { return data(); }
    const T* begin() const noexcept { return data(); }
    T* end() noexcept { return data() + size(); }
    const T* end() const noexcept { return data() + size(); }

    T& operator[](size_t index) { return data()[Checked(index)]; }
    const T& operator[](size_t index) const { return data()[Checked(index)]; }
    T& Last() { return (*this)[size() - 1]; }
    const T& Last() const { return (*this)[size() - 1]; }

    T& Add(T item) {
        if (m_memory.Size == m_memory.Capacity) [[unlikely]]
            m_memory.Grow(1, ItemTypeInfoOf<T>);
        return *new (data() + m_memory.Size++) T(std::move(item));
    }
    template <class Range> void AddRange(const Range& items) {
        if constexpr (requires { std::size(items); }) m_memory.Grow(std::size(items), ItemTypeInfoOf<T>);
        auto end = std::end(items); // read once, since a list may be added to itself
        for (auto item = std::begin(items); item != end; ++item) Add(*item);
    }
    T& Insert(size_t index, T item) { return *new (m_memory.InsertGap(index, ItemTypeInfoOf<T>)) T(std::move(item)); }
    void RemoveAt(size_t index) { RemoveRange(index, 1); }
    void RemoveRange(size_t index, size_t count) { m_memory.Remove(index, count, ItemTypeInfoOf<T>); }
    /// Removes the first item that equals `item`. Returns false if there is none.
    bool Remove(const T& item) {
        const int32_t index = IndexOf(item);
        if (index >= 0) RemoveAt(index);
        return index >= 0;
    }
    /// Returns the number of removed items.
    template <class Match> int32_t RemoveAll(Match match) {
        size_t kept = 0;
        for (T& item : *this) {
            if (match(std::as_const(item))) continue;
            if (T& target = data()[kept++]; &target != &item) std::swap(target, item);
        }
        const size_t removed = size() - kept;
        RemoveRange(kept, removed);
        return static_cast<int32_t>(removed);
    }
    void Clear() noexcept { m_memory.Clear(ItemTypeInfoOf<T>); }
    void Reserve(size_t capacity) {
        if (capacity > m_memory.Capacity) m_memory.SetCapacity(capacity, ItemTypeInfoOf<T>);
    }

    // For code that expects a standard container.
    void push_back(T item) { Add(std::move(item)); }
    void clear() noexcept { Clear(); }
    void reserve(size_t capacity) { Reserve(capacity); }
    void resize(size_t size) {
        if (size < this->size()) return RemoveRange(size, this->size() - size);
        Reserve(size);
        while (this->size() < size) Add(T());
    }

    /// Returns the index of the first item that equals `item`, or -1.
    int32_t IndexOf(const T& item) const {
        const T* found = std::find(begin(), end(), item);
        return found == end() ? -1 : static_cast<int32_t>(found - begin());
    }
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }
    /// Returns the first item for which `match` is true, or null.
    template <class Match> T* Find(Match match) {
        T* found = std::find_if(begin(), end(), std::move(match));
        return found == end() ? nullptr : found;
    }
    template <class Match> const T* Find(Match match) const {
        const T* found = std::find_if(begin(), end(), std::move(match));
        return found == end() ? nullptr : found;
    }
    template <class Match> bool Exists(Match match) const { return Find(std::move(match)) != nullptr; }

    template <class Match> BXList FindAll(Match match) const {
        BXList found;
        for (size_t i = 0; i < size(); ++i)
            if (match(data()[i])) found.Add(data()[i]);
        return found;
    }
    BXList GetRange(size_t index, size_t count) const {
        if (index > size() || count > size() - index) ListMemory::ThrowOutOfRange();
        BXList range;
        range.m_memory.CopyFrom(data() + index, count, ItemTypeInfoOf<T>, CopyOf<T>());
        return range;
    }
    template <class Convert> auto ConvertAll(Convert convert) const {
        BXList<std::decay_t<std::invoke_result_t<Convert&, const T&>>> converted;
        converted.Reserve(size());
        for (size_t i = 0; i < size(); ++i) converted.Add(convert(data()[i]));
        return converted;
    }
    /// `action` may add items; it is called for them, too.
    template <class Action> void ForEach(Action action) {
        for (size_t i = 0; i < size(); ++i) action(data()[i]);
    }
    template <class Action> void ForEach(Action action) const {
        for (const T& item : *this) action(item);
    }

    friend bool operator==(const BXList& a, const BXList& b) {
        return std::equal(a.begin(), a.end(), b.begin(), b.end());
    }

private:
    size_t Checked(size_t index) const {
        if (index >= size()) [[unlikely]]
            ListMemory::ThrowOutOfRange();
        return index;
    }

    ListMemory m_memory;
};

/// Copies the items of any range, in order.
template <class Range> auto ToBXList(const Range& source) {
    BXList<std::decay_t<decltype(*std::begin(source))>> list;
    list.AddRange(source);
    return list;
}

}

using BX::Core::BXList;
