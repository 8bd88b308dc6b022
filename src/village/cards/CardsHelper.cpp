/*
 * Turns the balance's card settings into concrete cards, bonuses, items and hero effects, and
 * checks whether a player can use a card. The functions keep no state of their own: they look
 * settings up by ID and quality, and leave what differs between card types to the entry that
 * FindCardTypeInfo returns. A drawn setting becomes a card in CreateCard, GenerateBonus then fixes
 * its bonus, and GetApplyError judges the player's choice. For dice cards, ThrowDice fills in the
 * values once the player has picked which dice to throw.
 */
#include "village/cards/CardsHelper.h"

#include "game/balance/BalanceManager.h"
#include "game/data/balance/EffectDescs.h"
#include "game/data/util/ZRRandomUtils.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardTypeInfo.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/session/DeepCopy.h"
#include "village/session/VillageSessionBase.h"

using BX::Core::RandomUtils;
using ZR_Core::Managers::BalanceManager;
using ZR_Core::Utils::ZRRandomUtils;

CardDesc CardsHelper::CreateCard(int32_t id, int32_t settingsID, CardQuality quality) {
    CardDesc card;
    // The type must be set first: the lines below write through card.Card, which nothing else here
    // creates.
    card.SetType(BalanceManager::Instance().GetCardSettings(settingsID)->Type());
    card.Card->ID = id;
    card.Card->SettingsID = settingsID;
    card.Card->Quality = quality;
    return card;
}

CardDesc DeepCopy(const CardDesc& card) {
    CardDesc copy;
    copy.SetType(card.Type());
    // The record is copied by value into the copy's own card object, so later changes to one don't
    // reach the other. A source without a card gives a copy with only the type.
    if (card.Card) CopyDeeply(card.Card->AsRecord(), copy.Card->AsRecord());
    return copy;
}

const CardQualitySettings& CardsHelper::GetQualitySettings(int32_t settingsID, CardQuality quality) {
    return *BalanceManager::Instance().GetCardSettings(settingsID)->Qualities[quality];
}

CardsHelper::Args CardsHelper::GetArgs(const CardSettingsDesc& card, CardQuality quality) {
    const CardTypeInfo* info = FindCardTypeInfo(card.Type());
    // A type without an entry has nothing to show and gives an empty list, which
    // GetForgingDiscount relies on.
    return info ? info->GetArgs(*card.Qualities[quality]) : Args{};
}

float CardsHelper::GetForgingDiscount(const InventoryCardBase* card) {
    if (!card) return 0;
    const Args arguments = GetArgs(*BalanceManager::Instance().GetCardSettings(card->SettingsID), card->Quality);
    // Only an integer in first place counts as a percentage: 25 gives 0.25, while a float, a text
    // or a material there gives 0.
    const auto* percent = arguments.empty() ? nullptr : std::get_if<int32_t>(&arguments[0]);
    return percent ? float(*percent) / 100 : 0;
}

BXList<AddingCardSettings> CardsHelper::GetRandomCards(const BXDictionary<CardQuality, int32_t>& cardsByQuality,
                                                       int32_t maxCountOfOneType) {
    const auto& balance = BalanceManager::Instance();
    // The limit is shared by all qualities, so cards drawn for one quality leave fewer of that
    // type for the next ones.
    BXDictionary<CardType, int32_t> remainingCounts;
    for (const CardType type : base::EnumValues<CardType>()) remainingCounts.Add(type, maxCountOfOneType);
    BXList<AddingCardSettings> cards;
    for (const auto& [quality, count] : cardsByQuality) {
        // Lists each type once, however many cards it has, which is what gives the types equal
        // chances. Types used up by earlier qualities are left out.
        BXList<CardType> types;
        if (const auto* settings = balance.CardsSettingsByQuality.Find(quality))
            for (const auto& card : *settings)
                if (remainingCounts[card->Type()] != 0 && !types.Contains(card->Type())) types.Add(card->Type());
        // Stops early once no type is left, so the random pick never sees an empty list. With a
        // limit of 2, two types and a count of 5, the result has 4 cards.
        for (int32_t i = 0; i < count && !types.empty(); ++i) {
            const CardType type = RandomUtils::GetRandomElement(types);
            if (--remainingCounts[type] == 0) types.Remove(type);
            cards.Add({balance.GetRandomCardSettings(quality, type), quality});
        }
    }
    return cards;
}

// ---- Applying a card

ApplyCardError CardsHelper::GetApplyError(const VillageSessionBase& session, const CardDataForApply* choice) {
    const Arsenal& arsenal = session.VillageController->Arsenal();
    const auto checkHero = [&](int32_t id) {
        return arsenal.Characters().ContainsKey(id) ? ApplyCardError::NoError : ApplyCardError::CommonError;
    };
    if (const auto* valor = dynamic_cast<const ValorCardDataForApply*>(choice)) return checkHero(valor->CharacterID);
    if (const auto* experience = dynamic_cast<const FastExpirienceCardDataForApply*>(choice))
        return checkHero(experience->CharacterDBID);
    // Besides the hero, the level-up record for the chosen level must exist, since its dice are
    // the ones to be thrown again.
    if (const auto* dice = dynamic_cast<const RethrowDiceCardDataForApply*>(choice))
        return arsenal.TryGetCharacterLevelUp(dice->CharacterID, dice->Level) ? checkHero(dice->CharacterID)
                                                                              : ApplyCardError::CommonError;
    if (const auto* rename = dynamic_cast<const RenameCardDataForApply*>(choice)) {
        const TextMessage error = session.ValidateChangeName(rename->NewName);
        if (error == TextMessage::WrongPlayerName) return ApplyCardError::WrongPlayerName;
        if (error == TextMessage::CannotSetDefaultName) return ApplyCardError::CannotSetDefaultName;
    }
    // A null choice also ends up here, because dynamic_cast of null gives null in each test above.
    // Cards without a choice therefore pass.
    return ApplyCardError::NoError;
}

ApplyCardError CardsHelper::GetApplyError(const VillageSessionBase& session, CardType card,
                                          const CardDataForApply* choice) {
    // Space is checked first, so a full inventory gives CommonError even if the choice has an
    // error of its own.
    return HasSpaceFor(session, card) ? GetApplyError(session, choice) : ApplyCardError::CommonError;
}

bool CardsHelper::HasSpaceFor(const VillageSessionBase& session, CardType card) {
    return card != CardType::SomeEquipment || session.VillageController->InventoryEquip->HasAvailableSlot();
}

base::Ref<CardBonusData> CardsHelper::GenerateBonus(const CardDesc& card) {
    const auto bonus = CreateBonusDataByType(card.Type());
    // Needs a card type that has an entry in the type info. The bonus object is created to match
    // the type, and the entry fills it in from the settings of this quality.
    FindCardTypeInfo(card.Type())->GenerateBonus(GetQualitySettings(*card.Card), card.Card->Quality, *bonus);
    return bonus;
}

// Writes all four values. Dice that weren't chosen become 0, so Damage alone gives 0 for health
// and both abilities, whatever the bonus held before.
void CardsHelper::ThrowDice(RethrowDiceCardBonusData& bonus, ThrowMode mode) {
    const auto throwDie = [mode](ThrowMode die) {
        return mode == die || mode == ThrowMode::All ? ZRRandomUtils::ThrowDice() : 0;
    };
    bonus.HealthDiceValue = throwDie(ThrowMode::Health);
    bonus.DamageDiceValue = throwDie(ThrowMode::Damage);
    bonus.Ability1DiceValue = throwDie(ThrowMode::Ability1);
    bonus.Ability2DiceValue = throwDie(ThrowMode::Ability2);
}

EquipmentItemDesc CardsHelper::GetEquipmentItemDesc(const EquipmentCardSettings& settings, CardQuality quality) {
    const auto& glyphs = BalanceManager::Instance().GlyphTypes[GlyphActivity::Passive];
    if (glyphs.empty()) throw base::InvalidOperationException("There are no passive glyphs.");
    EquipmentItemDesc item;
    // Stays 0 if no recipe fits.
    item.BalanceID = GetEqupmentBalanceID(settings);
    item.MainMaterial = GetMaterialQuality(quality);
    item.GlyphSlots = {base::Make<GlyphSlot>(RandomUtils::GetRandomElement(glyphs), GlyphSlot::DefaultLevel)};
    return item;
}

int32_t CardsHelper::GetEqupmentBalanceID(const EquipmentCardSettings& settings) {
    BXList<int32_t> ids;
    for (const auto& [id, recipe] : BalanceManager::Instance().CraftingRecipes) { // doesn't contain default items
        // The recipe must cover every hero type bit of the card, but may have more: a recipe with
        // bits 011 fits a card with 001, not the other way round.
        const bool fitsHero = (recipe->CharacterViewTypes & settings.CharacterViewType) == settings.CharacterViewType;
        // A recipe for any hand weapon suits each weapon type, but not other equipment.
        const bool fitsType =
            recipe->ItemType == settings.EquipmentItemType ||
            (recipe->ItemType == EquipmentItemType::AnyHandWeapon && IsWeapon(settings.EquipmentItemType));
        if (fitsHero && fitsType && recipe->Rank == settings.Rank) ids.Add(id);
    }
    return ids.empty() ? 0 : RandomUtils::GetRandomElement(ids);
}

base::Ref<EffectBalanceDesc> CardsHelper::GetDirectBalanceDesc(const CardFastExpirience& card) {
    const auto& settings = dynamic_cast<const FastExperienceCardSettings&>(GetQualitySettings(card));
    // Works on a copy, because the effect in the settings belongs to the balance, and writing the
    // hero's ID there would change it for every card that uses these settings.
    const auto effect =
        base::Make<FastExperienceEffectDesc>(dynamic_cast<const FastExperienceEffectDesc&>(*settings.EffectDesc));
    effect->CharacterDBID = card.ApplyData.CharacterDBID;
    return effect;
}
