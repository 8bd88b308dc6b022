#pragma once

#include "base/Record.h"
#include "core/collections/BXList.h"
#include "game/data/kinds/EffectGroups.h"
#include "game/data/kinds/Items.h"

#include <optional>

// What a village owns in numbers, and what rewards give of it.

namespace ZR_Core {

ENUM(MaterialType, int32_t, Metal, Wood, Leather)

struct MaterialDesc {
    MaterialType Type = MaterialType::Metal;
    MaterialQuality Quality = MaterialQuality::Trash;
    int32_t Count = 0;
    int32_t ExtraCount = 0; // kept beside the count
    WIRE_RECORD(MaterialDesc)
};

struct RuneDesc {
    RuneType Type = RuneType::Ordinary;
    int32_t Count = 0;
    std::optional<int32_t> ExtraCount;
    WIRE_RECORD(RuneDesc)
};

/// How many materials or runes there are, whatever their kinds.
template <class Stack> int32_t SumOf(const BXList<Stack>& stacks) {
    int32_t sum = 0;
    for (const Stack& stack : stacks) sum += stack.Count;
    return sum;
}

struct GlyphDesc {
    int32_t Count = 0;
    int32_t BalanceID = 0; // the number of its effect
    WIRE_RECORD(GlyphDesc)

    ::CharacterEffectType CharacterEffectType() const { return static_cast<::CharacterEffectType>(BalanceID); }
    GlyphActivity ActivityType() const { return ToGlyphActivity(CharacterEffectType()); }
};

/// The three glyphs that a village takes into battle; None for an empty slot.
struct LocketDesc {
    CharacterEffectType Slot1Type = NoEffect;
    CharacterEffectType Slot2Type = NoEffect;
    CharacterEffectType Slot3Type = NoEffect;
    WIRE_RECORD(LocketDesc)

    /// As they were when this was asked for the first time.
    const BXList<CharacterEffectType>& Slots() const {
        if (CachedSlots.Types.empty()) CachedSlots.Types = {Slot1Type, Slot2Type, Slot3Type};
        return CachedSlots.Types;
    }
    /// A copy begins without.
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

/// One possible content of a chest in the balance.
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
    bool IsInactive = false;
    WIRE_RECORD(VidezevudChest)
};

// Ranges that the reward of a battle is drawn from.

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
