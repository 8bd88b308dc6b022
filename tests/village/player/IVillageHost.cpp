/*
 * Performs those actions of a player that need no new object or random result from a host. Each
 * method passes its arguments on to the village session or to the part of it that its controller
 * owns, and returns nothing, so results show up only in the state of the village. Payment happens
 * within the called parts, except for emotes, where the price is taken here. The two references
 * set by the constructor are the only state.
 */
#include "village/player/IVillageHost.h"

#include "game/balance/BalanceManager.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/ResourceConverter.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/GameTime.h"
#include "village/session/SmileyControllerBase.h"
#include "village/session/VillageSessionBase.h"
#include "village/trade/AdsController.h"
#include "village/trade/PersonalOffersController.h"


// A session without a VillageController can't be used here, because the pointer is dereferenced
// right away. The session must also live longer than this object.
IVillageHost::IVillageHost(VillageSessionBase& village) : m_village(village), m_owner(*village.VillageController) {}

// ---- Buildings

void IVillageHost::StartUpgrade(VillageBuilding& building) { building.StartUpgrade(); }
// Passing true for changeMoney charges the player. The upgrade has to be running, since the
// process is dereferenced directly.
void IVillageHost::FinishUpgrade(VillageBuilding& building) { building.UpgradeProcess()->FinishInstantly(true); }
void IVillageHost::BuySmith() { m_owner.Smithy().BuySmith(); }
// The arguments after the recipe are the starting time and the discount, which is none.
void IVillageHost::Forge(const RecipeDesc& recipe) { m_owner.Smithy().StartProductionProcess(recipe, GameTime(), 0); }
void IVillageHost::ForgeAnew(const RecipeDesc& recipe, const EquipmentItemDesc& item) {
    m_owner.Smithy().StartReforgingProcess(recipe, item, GameTime(), 0);
}
// Process and place are matched by position, so a place remembered from an earlier state of the
// list may belong to another process.
void IVillageHost::FinishForging(int32_t place) { m_owner.Smithy().Processes()[place]->FinishInstantly(true); }
void IVillageHost::MakeGlyph(CharacterEffectType glyph) { m_owner.Shrine().Produce(glyph, 1); }
void IVillageHost::SetLocketGlyph(int32_t place, const base::Ref<VillageGlyph>& glyph) {
    // The glyph is handed over as a shared reference rather than by ID, unlike the heroes in the
    // methods below.
    m_owner.InventoryEquip->SetLocketGlyph(place, glyph);
}
void IVillageHost::OpenChest(int32_t level) { m_owner.Videzevud().OpenChest(level); }

// ---- Heroes and items

void IVillageHost::SendAway(int32_t hero) { m_village.RemoveCharacter(hero); }
void IVillageHost::BuyRoom(bool onDrakkar) { m_owner.BuyAdditionalCharacterSlot(onDrakkar); }
void IVillageHost::Move(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) {
    // Each hero belongs in just one of the lists: the first for boarding, the second for leaving
    // the ship.
    m_village.MoveCharacters(toDrakkar, fromDrakkar);
}
void IVillageHost::ChooseRaid(int32_t raid) { m_village.SetCurrentRaidProgress(raid); }
void IVillageHost::PutOn(CharacterDesc& hero, const EquipmentItemDesc& item, CharacterSlotType slot) {
    m_owner.InventoryEquip->EquipItem(hero, item, slot, true);
}
void IVillageHost::TakeApart(const EquipmentItemDesc& item) {
    // This has to come first: the calculation needs the item's BalanceID and main material, and
    // the item may no longer exist after the next statement.
    const auto materials = Balance().GetReturnedMaterialsFromEquipmentItem(
        *Balance().AllRecipes[item.BalanceID], item.MainMaterial, Balance().GeneralSettings->ReturningMaterialsPercent);
    m_village.DestroyItem(item.DBID);
    // Works on the separate list from above, so the destroyed item isn't touched again.
    m_owner.InventoryJunk->AddMaterials(materials);
}

// ---- Trade

void IVillageHost::BuySack(CraftingResourceType kind, SackStoreType size) {
    m_owner.Knorr().BuyResourcesSacks(kind, size);
}
void IVillageHost::BuyHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    // The flag is needSave; buying a head and choosing it with SetHead are two separate actions.
    m_owner.Knorr().BuyDrakkarHead(head, true);
}
void IVillageHost::SetHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    m_owner.Drakkar().SetCurrentHead(head);
}
void IVillageHost::BuyRing(const VIPRingDesc& ring) { m_owner.Knorr().BuyRing(ring); }
void IVillageHost::WearRing(const VIPRingDesc& ring) { m_owner.Knorr().SetCurrentRing(ring); }
void IVillageHost::LookAtOffer(PersonalOfferType offer) {
    m_owner.PersonalOffersController->SetPersonalOfferViewed(offer);
}
void IVillageHost::ChangeGold(int32_t silver) {
    // To get 200 silver, pass 200; the amount of gold isn't given here.
    m_owner.ResourceConverter->ConvertResource(ResourceConversionPair::SilverForGold, "", silver);
}
void IVillageHost::Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to) {
    m_village.Exchange(amount, from, to); // or it is refused
}
void IVillageHost::BuyPremiumTime(const PremiumAccountPurchaseDesc& offer) {
    m_owner.Videzevud().PurchasePremiumAccountTime(offer, true);
}
void IVillageHost::BuyEmote(SmileyType emote) {
    // The sign matters: a positive number would give the player the price instead of taking it.
    m_owner.ChangeResourceCount(ResourceType::Premium, -SmileyControllerBase::SmileyPrice(),
                                ResourceChangeReason::BuySmiley);
    m_village.SmileyController->Add(emote);
}
void IVillageHost::TakeName(const std::string& name) {
    // The settings are read at the time of the call, so the rename costs what the current balance
    // says.
    const GeneralSettingsDesc& rules = *Balance().GeneralSettings;
    m_village.ChangeName(name, rules.RenameAccountCostResourceType, rules.RenameAccountCost, false);
}

// ---- Rewards

void IVillageHost::TakeTaskReward(int32_t task) { m_village.TakeTaskReward(task); }
void IVillageHost::WatchAdvert(int32_t number) {
    // These three steps go from watching to the reward. Collecting first would ask for the reward
    // of an advert that hasn't been counted yet.
    m_village.AdsController->WatchAdStreak(number);
    m_village.AdvertisementViewed(0);
    m_village.AdsController->CollectAdStreakReward(number);
}
void IVillageHost::HastenBuilding(VillageBuilding& building) {
    // Only the type is passed on, so the speed-up goes to whichever building of the village has
    // this type.
    m_village.AdsController->ApplyUpgradeSpeedUp(building.BuildingType());
}
void IVillageHost::HastenSmith(int32_t place) {
    m_village.AdsController->ApplyProcessSpeedUp(VillageBuildingType::Smithy, place);
}
