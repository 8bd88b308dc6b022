#pragma once

#include "game/data/records/CharacterRecords.h"
#include "village/buildings/VillageBuilding.h"

/// The building where heroes are hired: their prices, and which ones are available.
class GreatHall : public VillageBuilding {
public:
    INNER_ENUM(NotAllowedToBuyCharacterReason, int32_t, Undefined, NotEnoughMoney, NotEnoughCharacterSlots,
               NotEnoughtCharactersSlotsOnDrakaar, NotEnoughtDrakkarLevel, PremiumCharacterAlreadyBought,
               InvalidResourceType, InvalidPrice, EarlyAccessCharacter, InvalidLevel)

    GreatHall() : VillageBuilding(VillageBuildingType::GreatHall) {}

    /// Picks a name for a new hero, if possible one that none of the player's heroes has.
    std::string PickName(CharacterType type) const;
    /// Also refuses a price that isn't the current one.
    bool IsBuyCharacterAllowed(const StoreCharacterInfo& info, NotAllowedToBuyCharacterReason& reason) const;
    /// Throws an exception for a level that has no price.
    int32_t GetPrice(CharacterType type, int32_t level, bool withDiscount, bool withPersonalOffer) const;
    /// The current discount on a premium hero, in percent.
    int32_t GetOfferPercent(CharacterType type) const;

    // ---- Premium heroes. A player can have one of each type

    /// Includes those that the player already has.
    BXList<PremiumCharacterType> BuyablePremiumCharacterTypes() const;
    /// False for a trial hero.
    bool IsPremiumCharacterBought(PremiumCharacterType type) const;
    /// Also false for an ordinary hero.
    bool IsPremiumCharacterBought(CharacterType type) const;
    /// The heroes that the player can still buy, including those on trial.
    BXList<PremiumCharacterType> GetMissingPremiumCharacters() const;
    bool IsAllPremiumCharactersBought() const { return GetMissingPremiumCharacters().empty(); }
    /// True if the player can buy all missing heroes at once. Reports missing slots before missing money.
    bool IsBuyAllCharactersAllowed(NotAllowedToBuyCharacterReason& reason) const;
    /// The price of all missing heroes together. For several heroes, it is lower than the sum of their prices.
    int32_t GetAllCharactersBundlePrice() const;
};
