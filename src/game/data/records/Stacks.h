#pragma once

#include "base/Record.h"
#include "core/collections/BXList.h"
#include "game/data/kinds/EffectGroups.h"
#include "game/data/kinds/Items.h"

#include <optional>

// Countable possessions of a village, and the amounts that rewards give.

namespace ZR_Core {

ENUM(MaterialType, int32_t, Metal, Wood, Leather)

struct MaterialDesc {
    MaterialType Type = MaterialType::Metal;
    MaterialQuality Quality = MaterialQuality::Trash;
    int32_t Count = 0;
    int32_t ExtraCount = 0; // for watching an advert; not included in Count
    WIRE_RECORD(MaterialDesc)
};

struct RuneDesc {
    RuneType Type = RuneType::Ordinary;
    int32_t Count = 0;
    std::optional<int32_t> ExtraCount;
    WIRE_RECORD(RuneDesc)
};

/// The total number of materials or runes of all types.
template <class Stack> int32_t SumOf(const BXList<Stack>& stacks) {
    int32_t sum = 0;
    for (const Stack& stack : stacks) sum += stack.Count;
    return sum;
}

struct GlyphDesc {
    int32_t Count = 0;
    int32_t BalanceID = 0; // value of the effect type
    WIRE_RECORD(GlyphDesc)

    ::CharacterEffectType CharacterEffectType() const { return static_cast<::CharacterEffectType>(BalanceID); }
    GlyphActivity ActivityType() const { return ToGlyphActivity(CharacterEffectType()); }
};

/// The three glyphs that a village takes into battle; NoEffect for an empty slot.
struct LocketDesc {
    CharacterEffectType Slot1Type = NoEffect;
    CharacterEffectType Slot2Type = NoEffect;
    CharacterEffectType Slot3Type = NoEffect;
    WIRE_RECORD(LocketDesc)

    /// Returns the three slots as a list. The first call creates it; later changes of the slots don't affect it.
    const BXList<CharacterEffectType>& Slots() const {
        if (CachedSlots.Types.empty()) CachedSlots.Types = {Slot1Type, Slot2Type, Slot3Type};
        return CachedSlots.Types;
    }
    /// Copies start with an empty cache.
    struct SlotCache {
        SlotCache() = default;
        SlotCache(const SlotCache&) {}
        SlotCache& operator=(const SlotCache&) { return Types.Clear(), *this; }
        BXList<CharacterEffectType> Types;
    };
    mutable SlotCache CachedSlots;
};

/// An amount of a currency.
struct ResourceDesc {
    int32_t Count = 0;
    ResourceType Type = ResourceType::Silver;
    RECORD(ResourceDesc)
};

/// The content of the chests of one level in one league, as defined in the balance. Not random, in spite of the name.
struct VidezevudChestRandomDesc {
    int32_t MaterialSacks = 0;
    int32_t RuneSacks = 0;
    int32_t Silver = 0;
    int32_t Gold = 0;
    RECORD(VidezevudChestRandomDesc)
};

ENUM(ChestState, int16_t, Locked, Closed, Opened)

struct VidezevudChest {
    int32_t MaterialsSackCount = 0;
    int32_t RunesSackCount = 0;
    int32_t Silver = 0;
    int32_t Gold = 0;
    int32_t Level = 0;
    int32_t League = 0;
    ChestState State = ChestState::Locked;
    bool IsInactive = false; // nothing sets this at the moment
    WIRE_RECORD(VidezevudChest)
};

// Ranges that battle rewards are drawn from.

struct MaterialBalanceDesc {
    MaterialQuality Quality = MaterialQuality::Trash;
    int32_t MinCount = 0;
    int32_t MaxCount = 0;
    WIRE_RECORD(MaterialBalanceDesc)
};

struct RuneBalanceDesc {
    RuneType Type = RuneType::Ordinary;
    int32_t MinCount = 0;
    int32_t MaxCount = 0;
    WIRE_RECORD(RuneBalanceDesc)
};

}
