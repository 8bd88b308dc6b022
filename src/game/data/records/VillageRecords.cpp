/*
 * Describes how the state of a village is stored and sent: timed processes, buildings, personal
 * offers, raids, the trader's store and the village itself. It also sorts personal offers into
 * categories and copies store slots deeply. Buildings have handwritten wire code because an
 * upgrade process is only sent while one is running. The stored and the sent members of
 * VillageDesc are separate lists: TotalBattles, for example, has a column but isn't sent. A new
 * field must be added to each list that it belongs in.
 */
#include "game/data/records/VillageRecords.h"

#include "base/DescribeTemplate.h"
#include "base/Errors.h"
#include "base/Format.h"

namespace ZR_Core {

// DESCRIBE_WIRE uses one list of members for both the description and the wire. Records whose two
// lists differ, such as PersonalOffersDesc, use DESCRIBE and WIRE separately. The processes below
// name this record as their base, so they include both times.
DESCRIBE_WIRE(VillageProcessDesc, StartTime, FinishTime)

DESCRIBE_WIRE(UpgradeProcessDesc, Base<VillageProcessDesc>, As<uint8_t>(UpgradeDescBuildingType),
              UpgradeDescBuildingLevel)

DESCRIBE_WIRE(SmithingProcessDesc, Base<VillageProcessDesc>, RecipeDescID, MainMaterialQuality, Discount, ReforgingItem)

DESCRIBE_WIRE(RunespellProcessDesc, Base<VillageProcessDesc>, RunespellID)

DESCRIBE_WIRE(HealingProcessDesc, Base<VillageProcessDesc>)

void VillageBuildingDesc::SetLevel(int32_t level) {
    // Negative levels are rejected too, whatever the message says. As m_level starts at 1 and is
    // only changed here, a building never has a level below 1.
    if (level < 1)
        throw base::Exception(base::Format("Building level can not be 0 {0} {1}", VillageBuildingType, IsUpgrading));
    m_level = level;
}

// The JSON leaves out the building type because the constructor of each building class sets it.
// The wire does carry it.
DESCRIBE(VillageBuildingDesc, NotInJson(VillageBuildingType), PROPERTY(Level), IsUpgrading, UpgradeProcessDesc)
void VillageBuildingDesc::WriteTo(base::BinaryWriter& writer) const {
    // The type is sent as one byte, so its number must stay within 0 to 255. ReadFrom has to match
    // this width and the order of the fields.
    writer.Write(static_cast<uint8_t>(VillageBuildingType));
    writer.Write(m_level);
    writer.Write(IsUpgrading);
    // IsUpgrading tells the reader whether a process follows, so it must be written first. A
    // building without an upgrade ends after the flag.
    if (IsUpgrading) writer.Write(UpgradeProcessDesc);
}
void VillageBuildingDesc::ReadFrom(base::BinaryReader& reader) {
    VillageBuildingType = static_cast<::VillageBuildingType>(reader.Read<uint8_t>());
    // Goes through the setter so that a level below 1 from the stream throws instead of being
    // stored. By then the building type has already been overwritten, but the level and the
    // upgrade are still the old ones.
    SetLevel(reader.Read<int32_t>());
    reader.Read(IsUpgrading);
    // Without an upgrade, UpgradeProcessDesc keeps its previous contents, so check IsUpgrading
    // before using it.
    if (IsUpgrading) reader.Read(UpgradeProcessDesc);
}

// The buildings from here on name VillageBuildingDesc as their base and add only their own
// members. Those without any, such as the great hall, still have a class of their own, whose
// constructor sets the building type.
DESCRIBE_WIRE(GreatHallDesc, Base<VillageBuildingDesc>)

DESCRIBE_WIRE(SmithyDesc, Base<VillageBuildingDesc>, SmithsCount, Processes)

DESCRIBE_WIRE(ArsenalDesc, Base<VillageBuildingDesc>, AdditionalThrowDicesAttempts, TotalPaidThrowDicesAttempts)

DESCRIBE_WIRE(ShrineDesc, Base<VillageBuildingDesc>)

DESCRIBE_WIRE(DrakkarDesc, Base<VillageBuildingDesc>, CurrentHeadType)

DESCRIBE_WIRE(KnorrDesc, Base<VillageBuildingDesc>, MaterialsSackCount, RunesSackCount, OwnedHeadTypes, OwnedRingTypes,
              CurrentRingType)

DESCRIBE_WIRE(ShipyardDesc, Base<VillageBuildingDesc>)

DESCRIBE_WIRE(TingDesc, Base<VillageBuildingDesc>)

DESCRIBE_WIRE(VidezevudDesc, Base<VillageBuildingDesc>, PremiumAccountEndTime, CountPoints, AllChests)

DESCRIBE_WIRE(ClanHallDesc, Base<VillageBuildingDesc>)

PersonalOfferCategory GetCategory(PersonalOfferType type) {
    using enum PersonalOfferType;
    // Compares the numbers of the enumerators, both ends included. The number given to a new offer
    // type therefore decides its category.
    const auto isBetween = [&](PersonalOfferType first, PersonalOfferType last) {
        return first <= type && type <= last;
    };
    // The ranges tested here don't overlap, so the order of the tests doesn't affect the result.
    // Premium characters have the numbers 40 to 50.
    if (IsPremiumCharacter(type)) return PersonalOfferCategory::PremiumCharacter;
    // Covers 60 to 81, which takes in the start packs and both early access offers. A new type
    // with an unused number in between, such as 65, would become a pack as well.
    if (isBetween(IAPPackWeekend, IAPEarlyAccessCharacterAndSlot)) return PersonalOfferCategory::IAPPack;
    // The range follows the numbers, not the amounts of gold: Gold500 is 30 and Gold100 is 36. The
    // second range is 90 and 91.
    if (isBetween(Gold500, Gold100) || isBetween(IAPSmith, IAPInstantGold)) return PersonalOfferCategory::IAP;
    // Reached by None, which is 200, and by numbers outside the ranges, such as 55.
    throw base::NotImplementedException("Unknown PersonalOfferCategory " + base::EnumText(type));
}

ComicsBundleType ToComicsBundleType(PersonalOfferType type) {
    // Rurik becomes 1, so each number is shifted by 39: Gunnar goes from 41 to 2 and Ingvarr from
    // 45 to 6. The characters after Ingvarr, 46 to 50, give Undefined. A hero inserted before
    // Ingvarr in only one of the enumerations would shift the comics of those that follow.
    constexpr auto First = static_cast<int32_t>(PersonalOfferType::PremiumCharacterRurik);
    // An offer that isn't a character is an error by the caller, whereas a character without
    // comics is a normal case with a result of its own.
    if (!IsPremiumCharacter(type))
        throw base::Exception("Cannot convert PersonalOfferType." + base::EnumText(type) + " to ComicsBundleType");
    // Both enumerations list the heroes with comics in the same order, up to Ingvarr.
    return type <= PersonalOfferType::PremiumCharacterIngvarr
               ? static_cast<ComicsBundleType>(static_cast<int32_t>(type) - First + 1)
               : ComicsBundleType::Undefined;
}

// The offer type is the key, so a type has at most one row with its discount and duration.
DESCRIBE(PersonalOfferDesc, Table("game_settings.personal_offers", "DeleteAll, Insert, SelectAll"),
         Column(OfferType, "pf_offer_type Integer key"), Column(OfferCostPercent, "pf_cost_percent Integer"),
         Column(Duration, "pf_duration Integer"))

DESCRIBE_WIRE(PersonalOfferProgressDesc, OfferType, FinishTime, IsViewedByPlayer)

DESCRIBE(PersonalOffersDesc, CurrentOffers, CreatedOffersCount, NextPremiumCharacterOfferStartTime,
         TotalBattlesOnStartOffer, PersonalOfferActivationRule, OffersBought, OffersStarted, NextWeekendOfferStartTime,
         LongTermOfferCount, EarlyAccessCharacterTypesViewed, InstantOffersViewed)
WIRE(PersonalOffersDesc, CurrentOffers, CreatedOffersCount, NextPremiumCharacterOfferStartTime,
     TotalBattlesOnStartOffer, PersonalOfferActivationRule, OffersBought, OffersStarted)

DESCRIBE_WIRE(RaidCharacterDesc, Level, EquipmentMetascore, HealthIncrement, DamageIncrement, Ability1Level,
              Ability2Level, Metascore)

DESCRIBE_WIRE(RaidProgressDesc, DescID, RaidCharacters, Reward)

DESCRIBE_WIRE(RaidProgressListDesc, RaidProgressDescs, CurrentRaidProgressDescID)

DESCRIBE(KnorrEquipmentSlotDesc, ID, SlotIndex, DiscountPercent, Bought, EquipmentBalanceID, MainMaterial,
         GlyphEffectType, GlyphLevel, IsUnique)
WIRE_JSON(KnorrEquipmentSlotDesc)

DESCRIBE(KnorrGlyphSlotDesc, ID, SlotIndex, DiscountPercent, Bought, GlyphCharacterEffectType, Count)
WIRE_JSON(KnorrGlyphSlotDesc)

DESCRIBE(KnorrEquipmentDesc, Assortment, PaidRefreshCount, LastID, AssortmentsWithoutUnique)
WIRE_JSON(KnorrEquipmentDesc)

DESCRIBE(KnorrCardsDesc, PaidRefreshCount)
WIRE_JSON(KnorrCardsDesc)

DESCRIBE(KnorrStoreDesc, KnorrEquipment, KnorrCards, NextRefreshKnorrStoreTime)
WIRE_JSON(KnorrStoreDesc)

DESCRIBE_WIRE(RunescriptChanceDesc, Chance, LastTryTime, Activity)

DESCRIBE(KnorrStoreSectionSlotDesc<>, ID, Price, DiscountPrice, ResourceType, Bought)
WIRE_JSON(KnorrStoreSectionSlotDesc<>)

DESCRIBE_TEMPLATE((class T), (KnorrStoreSectionSlotDesc<T>), Base<KnorrStoreSectionSlotDesc<>>, Element)
WIRE_JSON_TEMPLATE((class T), (KnorrStoreSectionSlotDesc<T>))

template <class T> KnorrStoreSectionSlotDesc<T> KnorrStoreSectionSlotDesc<T>::GetCopy() const {
    // Answers CopyMembers when it asks which object should take the place of a referenced one.
    // Always returning null means that no object is shared with the original.
    struct DeepCopies : base::IObjectCopies {
        const base::Object* CopyOf(const base::Object&) const override { return nullptr; } // null: create a copy
    };
    // Copying the slot by plain assignment would only copy the references inside Element, and
    // changes to the copied item's parts would then show in the original.
    KnorrStoreSectionSlotDesc copy;
    const DeepCopies copies;
    base::CopyMembers(AsRecord(), copy.AsRecord(), &copies);
    return copy;
}

// These are templates, so the descriptions apply only to the types listed below with
// DESCRIBED_CLASS. Another kind of goods needs a line for its slot and one for its section.
// GetCopy is defined in this .cpp as well, so other source files can't instantiate it themselves.
DESCRIBE_TEMPLATE((class T), (KnorrStoreSectionDesc<T>), Assortment, RefreshResourceType, RefreshCost)
WIRE_JSON_TEMPLATE((class T), (KnorrStoreSectionDesc<T>))

DESCRIBED_CLASS(KnorrStoreSectionSlotDesc<EquipmentItemDesc>)
DESCRIBED_CLASS(KnorrStoreSectionDesc<EquipmentItemDesc>)

DESCRIBE(VillageDesc, Table("player_data.players", "SelectAllByKey, UpdateSingleByKey"),
         Column(AccountID, "p_id Integer key"), Column(Silver, "p_silver Integer"), Column(Gold, "p_gold Integer"),
         Column(AdditionalCharacterSlotsCount, "p_additional_character_slots_count Integer"),
         Column(AdditionalDrakkarCharacterSlotsCount, "p_additional_drakkar_character_slots_count Integer"),
         Column(DrakkarHeadId, "p_drakkar_head_id Integer"), Column(Materials, "p_materials Jsonb"),
         Column(Runes, "p_runes Jsonb"), Column(Glyphs, "p_glyphs Jsonb"), Column(SmithyDesc, "p_smithy Jsonb"),
         Column(ShrineDesc, "p_shrine Jsonb"), Column(LocketDesc, "p_locket Jsonb"), ShipyardDesc,
         Column(GreatHallDesc, "p_greathall Jsonb"), Column(ArsenalDesc, "p_arsenal Jsonb"),
         Column(DrakkarDesc, "p_drakkar Jsonb"), Column(KnorrDesc, "p_knorr Jsonb"), TingDesc,
         Column(Valor, "p_valor Integer"), Column(BattlePoints, "p_battle_points Integer"),
         Column(DailyTasksFinishTime, "p_daily_tasks_finish_time Timestamp"),
         Column(CountChangeDailyTask, "p_count_change_daily_task Integer"),
         Column(BoughtCharactersCount, "p_bought_characters_count Integer"), Column(VidezevudDesc, "p_videzevud Jsonb"),
         Column(OpenedComicEpisodes, "p_comic_episodes Jsonb"), Column(PersonalOffersDesc, "p_personal_offers Jsonb"),
         Column(FreeRenameCount, "p_free_rename_count Integer"), Column(BattleGroupID, "p_battle_group_id Integer"),
         Column(VIPPoints, "p_vip_points Integer"), Column(PrevVIPPoints, "p_prev_vip_points Integer"),
         Column(ProcessedTrialCharactersShares, "p_processed_trial_characters_shares Array Integer"),
         Column(Metascore, "p_metascore Integer"), Column(CharactersCount, "p_characters_count Integer"),
         Column(TotalBattles, "p_total_battles Bigint"),
         Column(LeaderboardsInactiveTime, "p_leaderboards_inactive_time Timestamp"),
         Column(VidezevudOfferingsFinishTime, "p_videzevud_offerings_finish_time Timestamp"),
         Column(VKFriendsUpdateTime, "p_vk_friends_update_time Timestamp"),
         Column(VKInvitedFriendsCount, "p_vk_invited_friends_count Integer"),
         Column(RaidProgressListDesc, "p_raid_progress Jsonb"),
         Column(FreeBlessingStarted, "p_free_blessing_started Boolean"), Column(KnorrStoreDesc, "p_knorr_store Jsonb"),
         Column(BattlePassDesc, "p_battle_pass Jsonb"), Column(SmileyDesc, "p_smileys Jsonb"),
         Column(LeagueDesc, "p_league Jsonb"), Column(SeasonDesc, "p_season Jsonb"),
         Column(ReplayRegionChatTimeout, "p_replay_region_chat_timeout Timestamp"), ClanHallDesc)
WIRE(VillageDesc, AccountID, GreatHallDesc, SmithyDesc, ArsenalDesc, DrakkarDesc, ShrineDesc, KnorrDesc, LocketDesc,
     VidezevudDesc, Materials, Runes, Glyphs, OpenedComicEpisodes, AdditionalCharacterSlotsCount,
     AdditionalDrakkarCharacterSlotsCount, Silver, Gold, DrakkarHeadId, Valor, BattlePoints, DailyTasksFinishTime,
     CountChangeDailyTask, BoughtCharactersCount, PersonalOffersDesc, FreeRenameCount, BattleGroupID, VIPPoints,
     PrevVIPPoints, LeaderboardsInactiveTime, VidezevudOfferingsFinishTime, VKFriendsUpdateTime, VKInvitedFriendsCount,
     RaidProgressListDesc, FreeBlessingStarted, KnorrStoreDesc, BattlePassDesc, SmileyDesc, LeagueDesc, SeasonDesc,
     ReplayRegionChatTimeout)

}
