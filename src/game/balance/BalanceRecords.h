#pragma once

#include "base/Object.h"
#include "core/collections/BXDictionary.h"
#include "core/collections/BXList.h"
#include "game/data/kinds/EffectGroups.h"

namespace ZR_Core {

// An immutable balance record with shared ownership. References remain valid after the next login has loaded a new
// balance.

template <class T> using BalanceRecord = base::Ref<const T>;
template <class T> using BalanceList = BXList<BalanceRecord<T>>;
template <class K, class T> using BalanceTable = BXDictionary<K, BalanceRecord<T>>;

/// Creates a standalone record.
template <class T> BalanceRecord<T> MakeRecord(T record) {
    struct Shared : base::Object {
        explicit Shared(T record) : Record(std::move(record)) {}
        const T Record;
    };
    const auto shared = base::Make<Shared>(std::move(record));
    return {&shared->Record, shared.Get()};
}

/// A part of a record that keeps the whole record alive; null if `part` is null.
template <class T, class W> BalanceRecord<T> PartOf(const BalanceRecord<W>& whole, const T* part) {
    return BalanceRecord<T>(part, whole.Owner());
}

/// The first record for which `match` returns true, or null.
template <class T, class Match> BalanceRecord<T> FindRecord(const BalanceList<T>& records, Match match) {
    const BalanceRecord<T>* found = records.Find([&](const BalanceRecord<T>& record) { return match(*record); });
    return found ? *found : nullptr;
}

/// Caches computed values by effect type and level.
template <class T> class LevelCache {
public:
    template <class Make> BalanceRecord<T> Get(CharacterEffectType type, int32_t level, Make make) {
        const int64_t key = (static_cast<int64_t>(type) << 32) | static_cast<uint32_t>(level);
        const BalanceRecord<T>* existing = m_records.Find(key);
        return existing ? *existing : m_records.Add(key, make());
    }
    void Clear() { m_records.Clear(); }

private:
    BalanceTable<int64_t, T> m_records;
};

}
