#pragma once

#include "game/data/kinds/Metagame.h"
#include "game/data/records/BattleRecords.h"
#include "game/data/records/Progress.h"

// The persistent state of a player's village.

namespace ZR_Core {

// Processes that take time.

struct VillageProcessDesc {
    base::DateTime StartTime;
    base::DateTime FinishTime;
    WIRE_RECORD(VillageProcessDesc)
};

struct UpgradeProcessDesc : VillageProcessDesc {
    VillageBuildingType UpgradeDescBuildingType{};
    int32_t UpgradeDescBuildingLevel = 0; // before the upgrade
    WIRE_RECORD(UpgradeProcessDesc)
};

struct SmithingProcessDesc : VillageProcessDesc {
    int32_t RecipeDescID = 0;
    MaterialQuality MainMaterialQuality = MaterialQuality::Trash;
    float Discount = 0; // discount on the main material
    /// The item being reforged. Its DBID is 0 or below if a new item is made instead. Copies of this record share it.
    base::Ref<EquipmentItemDesc> ReforgingItem = base::Make<EquipmentItemDesc>();
    WIRE_RECORD(SmithingProcessDesc)
};

/// Making glyphs and healing take no time now, so these two processes aren't used.
struct RunespellProcessDesc : VillageProcessDesc {
    int32_t RunespellID = 0;
    WIRE_RECORD(RunespellProcessDesc)
};

struct HealingProcessDesc : VillageProcessDesc {
    WIRE_RECORD(HealingProcessDesc)
};

// Buildings.

class VillageBuildingDesc {
public:
    explicit VillageBuildingDesc(::VillageBuildingType type = {}) : VillageBuildingType(type) {}

    ::VillageBuildingType VillageBuildingType;
    bool IsUpgrading = false;
    ZR_Core::UpgradeProcessDesc UpgradeProcessDesc; // only valid while IsUpgrading is true

    int32_t Level() const { return m_level; }
    /// Throws Exception if the level is below 1.
    void SetLevel(int32_t level);
    WIRE_RECORD(VillageBuildingDesc)

private:
    int32_t m_level = 1;
};

struct GreatHallDesc : VillageBuildingDesc {
    GreatHallDesc() : VillageBuildingDesc(::VillageBuildingType::GreatHall) {}
    WIRE_RECORD(GreatHallDesc)
};

struct SmithyDesc : VillageBuildingDesc {
    SmithyDesc() : VillageBuildingDesc(::VillageBuildingType::Smithy) {}
    int32_t SmithsCount = 0;
    BXDictionary<int32_t, SmithingProcessDesc> Processes; // by forge slot
    WIRE_RECORD(SmithyDesc)
};

struct ArsenalDesc : VillageBuildingDesc {
    ArsenalDesc() : VillageBuildingDesc(::VillageBuildingType::Arsenal) {}
    int32_t AdditionalThrowDicesAttempts = 0; // for each level-up
    int32_t TotalPaidThrowDicesAttempts = 0;
    WIRE_RECORD(ArsenalDesc)
};

struct ShrineDesc : VillageBuildingDesc {
    ShrineDesc() : VillageBuildingDesc(::VillageBuildingType::Shrine) {}
    WIRE_RECORD(ShrineDesc)
};

struct DrakkarDesc : VillageBuildingDesc {
    DrakkarDesc() : VillageBuildingDesc(::VillageBuildingType::Drakkar) {}
    DrakkarHeadType CurrentHeadType = DrakkarHeadType::Default;
    WIRE_RECORD(DrakkarDesc)
};

struct KnorrDesc : VillageBuildingDesc {
    KnorrDesc() : VillageBuildingDesc(::VillageBuildingType::Knorr) {}
    int32_t MaterialsSackCount = 0;
    int32_t RunesSackCount = 0;
    BXList<DrakkarHeadType> OwnedHeadTypes;
    BXList<VIPRingType> OwnedRingTypes;
    VIPRingType CurrentRingType{};
    WIRE_RECORD(KnorrDesc)
};

struct ShipyardDesc : VillageBuildingDesc {
    ShipyardDesc() : VillageBuildingDesc(::VillageBuildingType::Shipyard) {}
    WIRE_RECORD(ShipyardDesc)
};

struct TingDesc : VillageBuildingDesc {
    TingDesc() : VillageBuildingDesc(::VillageBuildingType::Ting) {}
    WIRE_RECORD(TingDesc)
};

struct VidezevudDesc : VillageBuildingDesc {
    VidezevudDesc() : VillageBuildingDesc(::VillageBuildingType::Videzevud) {}
    base::DateTime PremiumAccountEndTime;
    int32_t CountPoints = 0; // for opening chests
    BXList<VidezevudChest> AllChests;
    WIRE_RECORD(VidezevudDesc)
};

struct ClanHallDesc : VillageBuildingDesc {
    ClanHallDesc() : VillageBuildingDesc(::VillageBuildingType::ClanHall) {}
    WIRE_RECORD(ClanHallDesc)
};

// Personal offers.

ENUM(PersonalOfferType, int32_t, Gold500 = 30, Gold1050, Gold2200, Gold5750, Gold8400, Gold12500, Gold100,
     PremiumCharacterRurik = 40, PremiumCharacterGunnar, PremiumCharacterWitch, PremiumCharacterBrynhildr,
     PremiumCharacterStirfus, PremiumCharacterIngvarr, PremiumCharacterEogan, PremiumCharacterWeylin,
     PremiumCharacterGalvin, PremiumCharacterFergus, PremiumCharacterMurdoch, IAPPackWeekend = 60, IAPPackLongTerm,
     IAPStartPack = 70, IAPPack1, IAPPack2, IAPPack3, IAPPack4, IAPEquipmentStartPack, IAPLeveledCharacterStartPack,
     IAPEarlyAccessCharacter = 80, IAPEarlyAccessCharacterAndSlot, IAPSmith = 90, IAPInstantGold, None = 200)
ENUM(PersonalOfferCategory, int32_t, Blessing, IAP = 3, PremiumCharacter, IAPPack)
ENUM(PersonalOfferActivationRule, int32_t, None, AfterTutorial, AfterBerserkAdded, AfterBattleEnded)

constexpr bool IsPremiumCharacter(PersonalOfferType type) {
    return type >= PersonalOfferType::PremiumCharacterRurik && type <= PersonalOfferType::PremiumCharacterMurdoch;
}
/// Throws NotImplementedException for None.
PersonalOfferCategory GetCategory(PersonalOfferType type);
/// Returns Undefined if the character has no comics.
ComicsBundleType ToComicsBundleType(PersonalOfferType type);

struct PersonalOfferDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "personal_offers";
    PersonalOfferType OfferType = PersonalOfferType::None;
    int32_t OfferCostPercent = -1; // discount in percent
    int32_t Duration = 0;          // in minutes
    RECORD(PersonalOfferDesc)
};

struct PersonalOfferProgressDesc : SharedRecord {
    PersonalOfferType OfferType = PersonalOfferType::None;
    base::DateTime FinishTime;
    bool IsViewedByPlayer = false;
    WIRE_RECORD(PersonalOfferProgressDesc)
};

struct PersonalOffersDesc {
    BXList<base::Ref<PersonalOfferProgressDesc>> CurrentOffers; // shared by copies
    int32_t CreatedOffersCount = 0;
    base::DateTime NextPremiumCharacterOfferStartTime = base::DateTime::MaxValue;
    int32_t TotalBattlesOnStartOffer = 0;
    ZR_Core::PersonalOfferActivationRule PersonalOfferActivationRule =
        ZR_Core::PersonalOfferActivationRule::AfterTutorial;
    BXList<PersonalOfferType> OffersBought;
    BXList<PersonalOfferType> OffersStarted;
    // Stored, but not sent.
    base::DateTime NextWeekendOfferStartTime;
    int32_t LongTermOfferCount = 0;
    BXList<PremiumCharacterType> EarlyAccessCharacterTypesViewed;
    BXList<PersonalOfferType> InstantOffersViewed;
    WIRE_RECORD(PersonalOffersDesc)
};

// Raids.

struct RaidCharacterDesc {
    int32_t Level = 0;
    int32_t EquipmentMetascore = 0;
    int32_t HealthIncrement = 0;
    int32_t DamageIncrement = 0;
    int32_t Ability1Level = 0;
    int32_t Ability2Level = 0;
    int32_t Metascore = 0;
    WIRE_RECORD(RaidCharacterDesc)
};

struct RaidProgressDesc {
    int32_t DescID = -1;
    BXList<RaidCharacterDesc> RaidCharacters;
    BattleRewardDesc Reward;
    WIRE_RECORD(RaidProgressDesc)
};

struct RaidProgressListDesc {
    BXList<RaidProgressDesc> RaidProgressDescs;
    int32_t CurrentRaidProgressDescID = 0;
    WIRE_RECORD(RaidProgressListDesc)
};

// The trader's store.

struct KnorrEquipmentSlotDesc {
    int32_t ID = 0;
    int32_t SlotIndex = 0;
    int32_t DiscountPercent = 0;
    bool Bought = false;
    int32_t EquipmentBalanceID = 0;
    MaterialQuality MainMaterial{};
    CharacterEffectType GlyphEffectType{};
    int32_t GlyphLevel = 0;
    bool IsUnique = false;
    WIRE_RECORD(KnorrEquipmentSlotDesc)
};

struct KnorrGlyphSlotDesc {
    int32_t ID = 0;
    int32_t SlotIndex = 0;
    int32_t DiscountPercent = 0;
    bool Bought = false;
    CharacterEffectType GlyphCharacterEffectType{};
    int32_t Count = 0;
    WIRE_RECORD(KnorrGlyphSlotDesc)
};

struct KnorrEquipmentDesc {
    BXList<KnorrEquipmentSlotDesc> Assortment;
    int32_t PaidRefreshCount = 0;
    int32_t LastID = 0;
    int32_t AssortmentsWithoutUnique = 0; // since the last one with a unique item
    WIRE_RECORD(KnorrEquipmentDesc)
};

struct KnorrCardsDesc {
    int32_t PaidRefreshCount = 0;
    WIRE_RECORD(KnorrCardsDesc)
};

struct KnorrStoreDesc {
    KnorrEquipmentDesc KnorrEquipment;
    KnorrCardsDesc KnorrCards;
    base::DateTime NextRefreshKnorrStoreTime;
    WIRE_RECORD(KnorrStoreDesc)
};

/// The chance of getting a glyph of a certain type with the next try. Not used at the moment.
struct RunescriptChanceDesc {
    float Chance = 0;
    base::DateTime LastTryTime;
    GlyphActivity Activity = GlyphActivity::Active;
    WIRE_RECORD(RunescriptChanceDesc)
};

/// The price of an item in the store, as sent by the servers. KnorrStoreSectionSlotDesc<T> includes the item itself.
template <class T = void> struct KnorrStoreSectionSlotDesc;
template <> struct KnorrStoreSectionSlotDesc<> {
    int32_t ID = 0;
    int32_t Price = 0;
    int32_t DiscountPrice = 0; // the price to pay
    ::ResourceType ResourceType{};
    bool Bought = false;
    WIRE_RECORD(KnorrStoreSectionSlotDesc)

    bool HasDiscount() const { return DiscountPrice < Price; }
    bool IsFree() const { return DiscountPrice == 0; }
};
template <class T> struct KnorrStoreSectionSlotDesc : KnorrStoreSectionSlotDesc<> {
    T Element;
    WIRE_RECORD(KnorrStoreSectionSlotDesc)

    /// Returns a deep copy, including the glyph slots of items.
    KnorrStoreSectionSlotDesc GetCopy() const;
};

/// VillageRecords.cpp lists the types of goods that have sections.
template <class T> struct KnorrStoreSectionDesc {
    BXList<KnorrStoreSectionSlotDesc<T>> Assortment;
    ResourceType RefreshResourceType = ResourceType::Silver;
    int32_t RefreshCost = 0;
    WIRE_RECORD(KnorrStoreSectionDesc)
};

/// A village without its heroes and their equipment, which VillageSessionDesc adds. The village host sends most of it
/// when the player logs in.
struct VillageDesc {
    int32_t AccountID = -1;
    int32_t Silver = 0;
    int32_t Gold = 0;
    int32_t AdditionalCharacterSlotsCount = 0;        // bought slots in the raid squad
    int32_t AdditionalDrakkarCharacterSlotsCount = 0; // bought slots on the ship
    int32_t DrakkarHeadId = 0;                        // has no effect: the figurehead is in DrakkarDesc
    BXList<MaterialDesc> Materials;
    BXList<RuneDesc> Runes;
    BXList<GlyphDesc> Glyphs;
    ZR_Core::SmithyDesc SmithyDesc;
    ZR_Core::ShrineDesc ShrineDesc;
    ZR_Core::LocketDesc LocketDesc;
    ZR_Core::ShipyardDesc ShipyardDesc;
    ZR_Core::GreatHallDesc GreatHallDesc;
    ZR_Core::ArsenalDesc ArsenalDesc;
    ZR_Core::DrakkarDesc DrakkarDesc;
    ZR_Core::KnorrDesc KnorrDesc;
    ZR_Core::TingDesc TingDesc;
    int32_t Valor = 0;
    int32_t BattlePoints = 0;
    base::DateTime DailyTasksFinishTime;
    int32_t CountChangeDailyTask = 0;
    int32_t BoughtCharactersCount = 0;
    ZR_Core::VidezevudDesc VidezevudDesc;
    BXList<int32_t> OpenedComicEpisodes;
    ZR_Core::PersonalOffersDesc PersonalOffersDesc;
    int32_t FreeRenameCount = 0;
    int32_t BattleGroupID = -1;
    int32_t VIPPoints = 0;
    int32_t PrevVIPPoints = 0; // the player has already been shown the title for this many points
    BXList<int32_t> ProcessedTrialCharactersShares;
    int32_t Metascore = 0;
    int32_t CharactersCount = 0;
    int64_t TotalBattles = 0;
    base::DateTime LeaderboardsInactiveTime;     // without further battles, the player leaves the leaderboards then
    base::DateTime VidezevudOfferingsFinishTime; // when the next chests appear
    base::DateTime VKFriendsUpdateTime;
    int32_t VKInvitedFriendsCount = 0;
    ZR_Core::RaidProgressListDesc RaidProgressListDesc;
    bool FreeBlessingStarted = false; // offered; starts after the next battle
    ZR_Core::KnorrStoreDesc KnorrStoreDesc;
    ZR_Core::BattlePassDesc BattlePassDesc;
    ZR_Core::SmileyDesc SmileyDesc;
    ZR_Core::LeagueDesc LeagueDesc;
    ZR_Core::SeasonDesc SeasonDesc;
    base::DateTime ReplayRegionChatTimeout; // when the player can share the next replay in the regional chat
    ZR_Core::ClanHallDesc ClanHallDesc;
    WIRE_RECORD(VillageDesc)
};

}
