#pragma once

#include "core/collections/BXDictionary.h"
#include "game/data/balance/CardBalance.h"
#include "village/Forward.h"

#include <variant>

/// What cards are and give, by the balance. What becomes of them is the business of the CardsController.
struct CardsHelper {
    static ZR_Core::CardDesc CreateCard(int32_t id, int32_t settingsID, CardQuality quality);
    /// Throws NullReferenceException for a card that the balance has lost.
    static const ZR_Core::CardQualitySettings& GetQualitySettings(int32_t settingsID, CardQuality quality);
    static const ZR_Core::CardQualitySettings& GetQualitySettings(const ZR_Core::InventoryCardBase& card) {
        return GetQualitySettings(card.SettingsID, card.Quality);
    }

    /// What the texts and the picture of a card tell of it, as TextProvider takes it.
    using Args = std::vector<std::variant<int32_t, float, std::string, MaterialType, MaterialQuality>>;
    static Args GetArgs(const ZR_Core::CardSettingsDesc& card, CardQuality quality);
    /// The share of the main material that smiths spare with it. Without a card, nothing.
    static float GetForgingDiscount(const ZR_Core::InventoryCardBase* card);

    /// Draws cards of each quality, at most so many of one type. Each type has the same chance, however many cards it
    /// has. There may be fewer when types run out.
    static BXList<ZR_Core::AddingCardSettings> GetRandomCards(const BXDictionary<CardQuality, int32_t>& cardsByQuality,
                                                              int32_t maxCountOfOneType);

    // ---- When one is applied

    /// Whether the player can have what he has chosen for the card.
    static ApplyCardError GetApplyError(const VillageSessionBase& session, const ZR_Core::CardDataForApply* choice);
    /// The same for a card that also needs room for what it brings.
    static ApplyCardError GetApplyError(const VillageSessionBase& session, CardType card,
                                        const ZR_Core::CardDataForApply* choice);
    /// Whether the player has room for what the card brings.
    static bool HasRoomFor(const VillageSessionBase& session, CardType card);
    /// What the card gives. The village host draws it, once. Dice are still to be thrown.
    static base::Ref<ZR_Core::CardBonusData> GenerateBonus(const ZR_Core::CardDesc& card);
    /// Throws the dice that the player has chosen.
    static void ThrowDice(ZR_Core::RethrowDiceCardBonusData& bonus, ThrowMode mode);
    static ZR_Core::EquipmentItemDesc GetEquipmentItemDesc(const ZR_Core::EquipmentCardSettings& settings,
                                                           CardQuality quality);
    /// A recipe for such an item, or 0.
    static int32_t GetEqupmentBalanceID(const ZR_Core::EquipmentCardSettings& settings);
    /// What an active card does for its hero in battles.
    static base::Ref<ZR_Core::EffectBalanceDesc> GetDirectBalanceDesc(const ZR_Core::CardFastExpirience& card);
};

/// A card for whoever keeps it.
ZR_Core::CardDesc OwnCopy(const ZR_Core::CardDesc& card);
