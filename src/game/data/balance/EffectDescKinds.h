#pragma once

#include "base/Errors.h"
#include "game/data/balance/EffectBalance.h"
#include "game/data/kinds/EffectTypes.h"

#include <array>

namespace ZR_Core {

/// Seconds that the hits of a character take off the cooldown of his ability.
struct CooldownDecrease {
    float Hit = 0;
    float BlockedHit = 0;
};

/// What the descriptions of one type of effect have in common. EffectDescKinds.cpp has the table.
struct EffectDescKind {
    CharacterEffectType Type = NoEffect;
    base::Ref<EffectBalanceDesc> (*Make)() = nullptr;
    const base::RecordType& (*RecordType)() = nullptr;

    // What a description answers before its effect runs. Null where such descriptions have no answer.
    base::Ref<EffectBalanceDesc> (*DirectBalanceDesc)(const EffectBalanceDesc&) = nullptr; // cast on whom it hits
    CooldownDecrease (*GetCooldownDecrease)(const EffectBalanceDesc&) = nullptr;
    float (*DamagePower)(const EffectBalanceDesc&) = nullptr;
    float (*Percentage)(const EffectBalanceDesc&) = nullptr; // of effects that only have a value
    bool (*IsSummable)(const EffectBalanceDesc&) = nullptr;  // null: yes

    /// Throws InvalidOperationException for a type without an effect.
    static const EffectDescKind& Of(CharacterEffectType type);
    static const EffectDescKind& Of(const EffectBalanceDesc& desc) { return Of(desc.CharacterEffectType); }
    /// Null for a type without an effect.
    static const EffectDescKind* Find(CharacterEffectType type);
};

/// Tells which of two effects stays that exclude each other: 1 for the first, -1 for the second, and 0 when they
/// have nothing to do with each other.
int32_t CompareTo(const EffectBalanceDesc& desc, const EffectBalanceDesc& other);

/// Finds the row of a type at once, in a table that has one for each type of effect.
template <class Row> class RowsByEffectType {
public:
    template <size_t N> explicit RowsByEffectType(const Row (&table)[N]) {
        for (const Row& row : table) m_rows[static_cast<size_t>(row.Type)] = &row;
    }
    /// Null for a type without one.
    const Row* Find(CharacterEffectType type) const {
        const auto index = static_cast<size_t>(type);
        return index < m_rows.size() ? m_rows[index] : nullptr;
    }
    const Row& Of(CharacterEffectType type) const {
        if (const Row* row = Find(type)) return *row;
        throw base::InvalidOperationException("Unknown CharacterEffectType " + base::EnumText(type));
    }

private:
    std::array<const Row*, static_cast<size_t>(CharacterEffectType::FatalityFergus) + 1> m_rows{};
};

}

using ZR_Core::EffectDescKind;
