#pragma once

#include "base/Errors.h"
#include "game/data/balance/EffectBalance.h"
#include "game/data/kinds/EffectTypes.h"

#include <array>

namespace ZR_Core {

/// Seconds by which the cooldown of an ability gets shorter when its owner hits another character, or blocks a hit.
struct CooldownDecrease {
    float Hit = 0;
    float BlockedHit = 0;
};

/// The common properties of all descriptions of an effect type: a row of the table in EffectDescKinds.cpp.
struct EffectDescTypeInfo {
    CharacterEffectType Type = NoEffect;
    base::Ref<EffectBalanceDesc> (*Make)() = nullptr;
    const base::RecordType& (*RecordType)() = nullptr;

    // Properties that can be queried from a description before its effect runs. Null if descriptions of this type don't
    // have them.
    base::Ref<EffectBalanceDesc> (*DirectBalanceDesc)(const EffectBalanceDesc&) = nullptr; // the effect on hit targets
    CooldownDecrease (*GetCooldownDecrease)(const EffectBalanceDesc&) = nullptr;
    float (*DamagePower)(const EffectBalanceDesc&) = nullptr;
    float (*Percentage)(const EffectBalanceDesc&) = nullptr; // for effects that only have a single value
    bool (*IsSummable)(const EffectBalanceDesc&) = nullptr;  // null means true

    /// Throws InvalidOperationException if the table has no row for the type.
    static const EffectDescTypeInfo& Of(CharacterEffectType type);
    static const EffectDescTypeInfo& Of(const EffectBalanceDesc& desc) { return Of(desc.CharacterEffectType); }
    /// Returns null if the table has no row for the type.
    static const EffectDescTypeInfo* Find(CharacterEffectType type);
};

/// Decides which effect stays if `desc` has the rule NotDuplicated: 1 for `desc`, -1 for `other`, and 0 if both stay,
/// because their types differ.
int32_t CompareTo(const EffectBalanceDesc& desc, const EffectBalanceDesc& other);

/// Finds the row of an effect type in constant time, in a table with one row per type.
template <class Row> class EffectTypeTable {
public:
    template <size_t N> explicit EffectTypeTable(const Row (&table)[N]) {
        for (const Row& row : table) m_rows[static_cast<size_t>(row.Type)] = &row;
    }
    /// Returns null if the type has no row.
    const Row* Find(CharacterEffectType type) const {
        const auto index = static_cast<size_t>(type);
        return index < m_rows.size() ? m_rows[index] : nullptr;
    }
    const Row& GetRow(CharacterEffectType type) const {
        if (const Row* row = Find(type)) return *row;
        throw base::InvalidOperationException("Unknown CharacterEffectType " + base::EnumText(type));
    }

private:
    static constexpr CharacterEffectType LastType = CharacterEffectType::FatalityFergus;
    std::array<const Row*, static_cast<size_t>(LastType) + 1> m_rows{};
};

}

using ZR_Core::EffectDescTypeInfo;
