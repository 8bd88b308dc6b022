#pragma once

#include "game/data/records/CharacterRecords.h"
#include "village/buildings/VillageBuilding.h"

/// Where heroes are hired: what they cost, and who may be.
class GreatHall : public VillageBuilding {
public:
    INNER_ENUM(NotAllowedToBuyCharacterReason, int32_t, Undefined, NotEnoughMoney, NotEnoughCharacterSlots,
               NotEnoughtCharactersSlotsOnDrakaar, NotEnoughtDrakkarLevel, PremiumCharacterAlreadyBought,
               InvalidResourceType, InvalidPrice, EarlyAccessCharacter, InvalidLevel)

    GreatHall() : VillageBuilding(VillageBuildingType::GreatHall) {}

    /// What a new hero is called: as none of the player's heroes, while there is such a name.
    std::string DrawName(CharacterType type) const;
    /// A price that isn't the present one is refused as well.
    bool IsBuyCharacterAllowed(const StoreCharacterInfo& info, NotAllowedToBuyCharacterReason& reason) const;
    /// Throws an exception for a level that has no price.
    int32_t GetPrice(CharacterType type, int32_t level, bool withDiscount, bool withPersonalOffer) const;
    /// Taken off the price of a premium hero at present.
    int32_t GetOfferPercent(CharacterType type) const;

    // ---- Premium heroes, of whom a player has one each

    BXList<PremiumCharacterType> BuyablePremiumCharacterTypes() const;
    /// False for a hero who only visits.
    bool IsPremiumCharacterBought(PremiumCharacterType type) const;
    /// Those who can be bought, visitors included.
    BXList<PremiumCharacterType> GetMissingPremiumCharacters() const;
    bool IsAllPremiumCharactersBought() const { return GetMissingPremiumCharacters().empty(); }
    /// Whether the player can buy all missing heroes at once. Names a lack of room before one of money.
    bool IsBuyAllCharactersAllowed(NotAllowedToBuyCharacterReason& reason) const;
    /// What all missing heroes cost together, which is less than one by one.
    int32_t GetAllCharactersBundlePrice() const;
};
