/*
 * Decides what a hero costs and whether the player may hire it, without changing anything itself.
 * Prices come from the balance data and are then reduced by the store. The two purchase checks run
 * through their conditions in a fixed order and report the first that fails, with Undefined
 * standing for permission. The premium part builds on the list of missing heroes, which filters
 * the buyable types by what the arsenal holds; the bundle's price and its check both start from
 * that list.
 */
#include "village/heroes/GreatHall.h"

#include "base/Rounding.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/session/VillageSessionBase.h"
#include "village/trade/StoreController.h"

using ZR_Core::Managers::BalanceManager;

int32_t GreatHall::GetPrice(CharacterType type, int32_t level, bool withDiscount, bool withPersonalOffer) const {
    const auto& balance = BalanceManager::Instance();
    const StoreController& store = *VillageController().StoreController;
    // Ordinary heroes have one price per level, whatever their type. Premium ones are priced by
    // level and type.
    int32_t price = IsPremium(type) ? balance.GetPremiumCharacterBuyCost(level, ToPremiumCharacterType(type))
                                    : balance.TavernCharacterLevelCosts[level]->Cost;
    // Has no effect on an ordinary hero.
    if (withDiscount && IsPremium(type))
        price = store.GetCharacterCostWithDiscount(ToPremiumCharacterType(type), price);
    // Comes second, so the personal offer applies to the price that the discount has already
    // lowered.
    if (withPersonalOffer)
        price = store.GetStoreDescCost(balance.GetCharacterBalance(ToCharacterViewType(type))->OfferType, price,
                                       /*withOffers*/ true);
    return price;
}

int32_t GreatHall::GetOfferPercent(CharacterType type) const {
    // Stays 0 for an ordinary hero, for which the store isn't asked.
    int32_t percent = 0;
    if (IsPremium(type))
        VillageController().StoreController->GetCharacterOfferPercentTry(ToPremiumCharacterType(type), percent);
    return percent;
}

std::string GreatHall::PickName(CharacterType type) const {
    const auto& balance = BalanceManager::Instance();
    // A premium hero has a fixed name, so the search for an unused one concerns only ordinary
    // heroes.
    if (IsPremium(type)) return balance.GetCharacterName(type);
    const auto unusedNames = balance.CharacterNames.FindAll([this](const auto& name) {
        return std::ranges::none_of(VillageController().Arsenal().Characters(),
                                    [&](const auto& hero) { return hero.Value->Name == name->Name; });
    });
    // Once the player's heroes have used up the whole list, a name may occur twice. The check also
    // keeps GetRandomElement from getting an empty list.
    return unusedNames.empty() ? balance.GetCharacterName(type)
                               : BX::Core::RandomUtils::GetRandomElement(unusedNames)->Name;
}

bool GreatHall::IsBuyCharacterAllowed(const StoreCharacterInfo& info, NotAllowedToBuyCharacterReason& reason) const {
    using enum NotAllowedToBuyCharacterReason;
    const auto& balance = BalanceManager::Instance();
    const ::VillageController& village = VillageController();
    const Arsenal& arsenal = village.Arsenal();
    const bool isPremium = IsPremium(info.CharacterType);
    // The order decides which reason the player sees: without a free slot, missing money isn't
    // mentioned.
    const auto whyNot = [&] {
        if (!arsenal.HasEmptySlot()) return NotEnoughCharacterSlots;
        if (info.OnDrakkar && arsenal.DrakkarIsFull()) return NotEnoughtCharactersSlotsOnDrakaar;
        if (isPremium && info.ResourceType != ResourceType::Premium) return InvalidResourceType;
        // Must stay before the price check, because GetPrice throws an exception for an unknown
        // level.
        if (!balance.TavernCharacterLevelCosts.ContainsKey(info.Level)) return InvalidLevel;
        // Compares with both reductions applied, so the caller must have quoted the price in the
        // same way. If an offer of 80 instead of 100 ends in the meantime, 80 is refused.
        if (info.Price != GetPrice(info.CharacterType, info.Level, /*withDiscount*/ true, /*withPersonalOffer*/ true))
            return InvalidPrice;
        if (!village.HasResourceCount(info.ResourceType, info.Price)) return NotEnoughMoney;
        if (info.Level > balance.Drakkars[village.Drakkar().Level()]->MaxCharacterLevel) return NotEnoughtDrakkarLevel;
        if (IsPremiumCharacterBought(info.CharacterType)) return PremiumCharacterAlreadyBought;
        if (village.Session.IsCharacterDisabled(info.CharacterType)) return EarlyAccessCharacter;
        // Early access holds back only premium heroes, while a disabled type is refused for both
        // kinds. Both cases give the same reason.
        if (isPremium && village.Session.IsCharacterEarlyAccess(info.CharacterType)) return EarlyAccessCharacter;
        return Undefined;
    };
    reason = whyNot();
    return reason == Undefined;
}

// ---- Premium heroes

BXList<PremiumCharacterType> GreatHall::BuyablePremiumCharacterTypes() const {
    return BX::Core::ToBXList(base::EnumValues<PremiumCharacterType>()).FindAll([this](PremiumCharacterType type) {
        return VillageController().Session.IsCharacterAllowedToBuy(type);
    });
}

bool GreatHall::IsPremiumCharacterBought(PremiumCharacterType type) const {
    return std::ranges::any_of(VillageController().Arsenal().PremiumCharacters(), [type](const auto& hero) {
        // A trial hero is in the arsenal too but doesn't count as bought, so the player can still
        // buy it.
        return hero.Value->Type == ToCharacterViewType(type) && !hero.Value->IsTrial();
    });
}

bool GreatHall::IsPremiumCharacterBought(CharacterType type) const {
    // The first test keeps ordinary types away from the conversion, which is meant for premium
    // ones.
    return IsPremium(type) && IsPremiumCharacterBought(ToPremiumCharacterType(type));
}

BXList<PremiumCharacterType> GreatHall::GetMissingPremiumCharacters() const {
    return BuyablePremiumCharacterTypes().FindAll(
        [this](PremiumCharacterType type) { return !IsPremiumCharacterBought(type); });
}

bool GreatHall::IsBuyAllCharactersAllowed(NotAllowedToBuyCharacterReason& reason) const {
    using enum NotAllowedToBuyCharacterReason;
    const ::VillageController& village = VillageController();
    const auto whyNot = [&] {
        // Comes first because an empty bundle would cost 0. It also applies if no type is
        // currently allowed to be bought, as the list of missing heroes is then empty too.
        if (IsAllPremiumCharactersBought()) return PremiumCharacterAlreadyBought;
        if (!village.Arsenal().HasEnoughSlotsForMissingPremiumCharacters()) return NotEnoughCharacterSlots;
        return village.HasResourceCount(Rules().PremiumCharacterCostResourceType, GetAllCharactersBundlePrice())
                   ? Undefined
                   : NotEnoughMoney;
    };
    reason = whyNot();
    return reason == Undefined;
}

// All heroes are priced at level 1. The caller should rule out an empty list, which gives 0.
int32_t GreatHall::GetAllCharactersBundlePrice() const {
    const auto missing = GetMissingPremiumCharacters();
    if (missing.Count() == 1) // costs the same as without the bundle
        return GetPrice(ToCharacterType(missing[0]), 1, /*withDiscount*/ true, /*withPersonalOffer*/ true);
    int32_t sum = 0;
    for (const PremiumCharacterType type : missing)
        sum += GetPrice(ToCharacterType(type), 1, /*withDiscount*/ true, /*withPersonalOffer*/ false);
    const auto discount = static_cast<float>(Rules().AllCharactersComicsBundleDiscount);
    // Rounded once, on the total. With prices of 100 and 150 and a discount of 20, this gives 0.8
    // * 250 = 200. The discount is a float because an integer division by 100 would drop the
    // fraction.
    return base::Rounded((1 - discount / 100) * static_cast<float>(sum));
}
