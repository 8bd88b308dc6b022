#pragma once

#include "base/Errors.h"
#include "core/collections/BXList.h"

#include <map>
#include <mutex>

namespace BX::Core {

/// Counts whatever developers want to count, and compares the counts with an earlier snapshot. Nothing is counted by
/// default: to track down memory usage, add one line where objects are created and one where they are destroyed. Any
/// thread can use it.
///
///     ObjectCounter::Types.Add("CharacterEffect", +1);
///     ObjectCounter::Methods.Add("CharacterEffect.Tick", +1);
///     ObjectCounter::Collections.Add(effects);
class ObjectCounter {
public:
    using Counts = std::map<std::string, int32_t, std::less<>>; ///< by full name; reports sort by its last part

    class Table {
    public:
        void Add(std::string_view name, int32_t change);
        Counts Copy() const;
        Counts Snapshot() const;
        void TakeSnapshot();

    private:
        mutable std::mutex m_mutex;
        Counts m_counts, m_snapshot;
    };
    static inline Table Types, Methods, Pointers;

    /// Lists and dictionaries that are held by shared pointers.
    class CollectionTable {
    public:
        template <class T> void Add(const std::shared_ptr<T>& collection) {
            std::lock_guard guard(m_mutex);
            m_collections.push_back(
                {collection, [](const void* items) { return int32_t(static_cast<const T*>(items)->size()); }});
        }
        /// The number of elements in each collection that still exists.
        std::vector<int32_t> Copy() const;

    private:
        struct Entry {
            std::weak_ptr<const void> Ref;
            int32_t (*Count)(const void*);
        };
        mutable std::mutex m_mutex;
        std::vector<Entry> m_collections;
    };
    static inline CollectionTable Collections;
    static std::vector<int32_t> CollectionsShapshot();

    /// At most `limit` lines, or all of them if it is -1. Sorted by name or by count, largest first.
    static std::string ToStringType(bool orderByName, int32_t limit);
    static std::string ToStringMethod(bool orderByName, int32_t limit);
    /// The changes since the last snapshot. Sorted by name or by change, the largest increase first.
    static std::string CompareTypeWithShapshot(bool orderByName, int32_t limit);
    static std::string CompareMethodWithShapshot(bool orderByName, int32_t limit);
    static void DoShapshot();
};

}
