#pragma once

#include "base/Object.h"
#include "core/collections/BXDictionary.h"
#include "core/collections/BXList.h"
#include "game/data/kinds/Effects.h"

namespace ZR_Core {

// Records of the balance are constants that any number may hold. Who has one keeps it, also after the next login has
// brought another balance.

template <class T> using BalanceRecord = base::Ref<const T>;
template <class T> using BalanceList = BXList<BalanceRecord<T>>;
template <class K, class T> using BalanceTable = BXDictionary<K, BalanceRecord<T>>;

/// Records that live together, as long as one of them is held.
template <class T> class BalanceFile : public base::Object {
public:
    explicit BalanceFile(BXList<T> records) : Records(std::move(records)) {}
    BXList<T> Records;
    BalanceRecord<T> Share(const T& record) const { return BalanceRecord<T>(&record, this); }
};
template <class T> BalanceRecord<T> Share(T record) {
    const auto file = base::Make<BalanceFile<T>>(BXList<T>{std::move(record)});
    return file->Share(file->Records[0]);
}

/// A part of a record, which lives as long; none for null.
template <class T, class W> BalanceRecord<T> PartOf(const BalanceRecord<W>& whole, const T* part) {
    return BalanceRecord<T>(part, whole.Owner());
}

/// The first record for which `match` is true, or none.
template <class T, class Match> BalanceRecord<T> FindRecord(const BalanceList<T>& records, Match match) {
    const BalanceRecord<T>* found = records.Find([&](const BalanceRecord<T>& record) { return match(*record); });
    return found ? *found : nullptr;
}

/// What was worked out for a type of effect at a level.
template <class T> class LevelCache {
public:
    template <class Make> BalanceRecord<T> Get(CharacterEffectType type, int32_t level, Make make) {
        const int64_t key = (static_cast<int64_t>(type) << 32) | static_cast<uint32_t>(level);
        const BalanceRecord<T>* known = m_records.Find(key);
        return known ? *known : m_records.Add(key, make());
    }
    void Clear() { m_records.Clear(); }

private:
    BalanceTable<int64_t, T> m_records;
};

}
