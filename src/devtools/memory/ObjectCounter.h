#pragma once

#include "base/Errors.h"
#include "core/collections/BXList.h"

#include <map>
#include <mutex>

namespace BX::Core {

/// Counts what developers want to know the number of, and compares it with an earlier state. Nobody counts by default:
/// who hunts for memory adds a line where things are made and one where they end. Any thread.
///
///     ObjectCounter::Types.Add("CharacterEffect", +1);
///     ObjectCounter::Methods.Add("CharacterEffect.Tick", +1);
///     ObjectCounter::Collections.Add(effects);
class ObjectCounter {
public:
    using Counts = std::map<std::string, int32_t, std::less<>>; ///< by full names: the last part decides the order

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

    /// Lists and dictionaries whose owners share them.
    class CollectionTable {
    public:
        template <class T> void Add(const std::shared_ptr<T>& collection) {
            std::lock_guard guard(m_mutex);
            m_all.push_back({collection, [](const void* all) { return int32_t(static_cast<const T*>(all)->size()); }});
        }
        /// How many elements each has that is still there.
        std::vector<int32_t> Copy() const;

    private:
        struct Entry {
            std::weak_ptr<const void> Ref;
            int32_t (*Count)(const void*);
        };
        mutable std::mutex m_mutex;
        std::vector<Entry> m_all;
    };
    static inline CollectionTable Collections;
    static std::vector<int32_t> CollectionsShapshot();

    /// At most `limit` lines, or all for -1. The largest counts come first, unless names decide.
    static std::string ToStringType(bool orderByName, int32_t limit);
    static std::string ToStringMethod(bool orderByName, int32_t limit);
    /// What has changed since the last snapshot, the fastest growth first.
    static std::string CompareTypeWithShapshot(bool orderByName, int32_t limit);
    static std::string CompareMethodWithShapshot(bool orderByName, int32_t limit);
    static void DoShapshot();
};

}
