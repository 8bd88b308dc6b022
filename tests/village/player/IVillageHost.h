#pragma once

#include "game/data/balance/Cards.h"
#include "game/data/kinds/Village.h"
#include "game/data/records/Cards.h"
#include "game/data/records/CharacterRecords.h"
#include "village/Forward.h"

/// What only a village host may draw or make for a player. TestHost answers at once; on a real host each of these sends
/// a message, and the answer comes later.
struct IVillageHost {
    virtual ~IVillageHost() = default;
    /// One battle, with all that it brings.
    virtual void Fight() = 0;
    virtual void Hire(const StoreCharacterInfo& hero) = 0;
    virtual void ThrowDice(int32_t hero) = 0;
    virtual void UnpackSacks(CraftingResourceType kind, int32_t count) = 0;
    virtual void Enchant(int32_t item, CharacterEffectType glyph) = 0;
    virtual void BuyCard(int32_t storeCard, CardCostType currency) = 0;
    /// `choice` as the type of the card wants it.
    virtual void UseCard(int32_t card, const CardDataForApply* choice) = 0;
    virtual void ExchangeDailyTask(int32_t task) = 0;
    virtual void JoinChallenge(int32_t challenge) = 0;
};
