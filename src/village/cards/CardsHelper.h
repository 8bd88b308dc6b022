#pragma once

#include "core/collections/BXDictionary.h"
#include "game/data/balance/CardBalance.h"
#include "village/Forward.h"

#include <variant>

/// The properties and bonuses of cards, from the balance. The player's cards are managed by CardsControllerBase.
struct CardsHelper {
    static ZR_Core::CardDesc CreateCard(int32_t id, int32_t settingsID, CardQuality quality);
    /// Throws NullReferenceException if the balance no longer has the card.
    static const ZR_Core::CardQualitySettings& GetQualitySettings(int32_t settingsID, CardQuality quality);
    static const ZR_Core::CardQualitySettings& GetQualitySettings(const ZR_Core::InventoryCardBase& card) {
        return GetQualitySettings(card.SettingsID, card.Quality);
    }

    /// The values that a card's texts and picture show, as arguments for TextProvider.
    using Args = std::vector<std::variant<int32_t, float, std::string, MaterialType, MaterialQuality>>;
    static Args GetArgs(const ZR_Core::CardSettingsDesc& card, CardQuality quality);
    /// The fraction of the main material that the card saves in forging; 0 without a card. No type of card does that at
    /// the moment.
    static float GetForgingDiscount(const ZR_Core::InventoryCardBase* card);

    /// Draws the given number of cards of each quality, but at most `maxCountOfOneType` of one type. Each type has the
    /// same chance, however many cards it has. Returns fewer cards if the types run out.
    static BXList<ZR_Core::AddingCardSettings> GetRandomCards(const BXDictionary<CardQuality, int32_t>& cardsByQuality,
                                                              int32_t maxCountOfOneType);

    // ---- Applying a card

    /// Whether the player's choice for the card is valid.
    static ApplyCardError GetApplyError(const VillageSessionBase& session, const ZR_Core::CardDataForApply* choice);
    /// Also checks that there is space for the card's item.
    static ApplyCardError GetApplyError(const VillageSessionBase& session, CardType card,
                                        const ZR_Core::CardDataForApply* choice);
    /// Whether the player has space for what the card gives.
    static bool HasSpaceFor(const VillageSessionBase& session, CardType card);
    /// Picks the bonus of the card. The village host does so once for each card. Dice are thrown later.
    static base::Ref<ZR_Core::CardBonusData> GenerateBonus(const ZR_Core::CardDesc& card);
    /// Throws the dice that the player has chosen.
    static void ThrowDice(ZR_Core::RethrowDiceCardBonusData& bonus, ThrowMode mode);
    static ZR_Core::EquipmentItemDesc GetEquipmentItemDesc(const ZR_Core::EquipmentCardSettings& settings,
                                                           CardQuality quality);
    /// The ID of a suitable recipe, or 0.
    static int32_t GetEqupmentBalanceID(const ZR_Core::EquipmentCardSettings& settings);
    /// The effect of an active card on its hero in battles.
    static base::Ref<ZR_Core::EffectBalanceDesc> GetDirectBalanceDesc(const ZR_Core::CardFastExpirience& card);
};

ZR_Core::CardDesc DeepCopy(const ZR_Core::CardDesc& card);
