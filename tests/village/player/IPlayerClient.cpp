/*
 * Carries out player actions directly on the client's copy of the village. Calls go either to the
 * session itself (m_village), which handles heroes, names and tasks, or to its controller
 * (m_owner), which leads to buildings, trade and equipment. The methods add no checks of their own
 * before they forward a call, so callers should pick actions that are possible at the moment.
 * Where an action takes several calls, as in ScrapItem, BuyEmote and WatchAdvert, their order is
 * part of the action.
 */
#include "village/player/IPlayerClient.h"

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
#include "village/session/TrainingBattles.h"
#include "village/session/VillageSessionBase.h"
#include "village/trade/AdsController.h"
#include "village/trade/PersonalOffersController.h"

// Both members are references, so the session has to outlive this client and must already have its
// VillageController. A controller that replaced it later would not be noticed here.
IPlayerClient::IPlayerClient(VillageSessionBase& village) : m_village(village), m_owner(*village.VillageController) {}

// ---- Buildings

void IPlayerClient::StartUpgrade(VillageBuilding& building) { building.StartUpgrade(); }
void IPlayerClient::FinishUpgrade(VillageBuilding& building) {
    // The building must have an upgrade under way, as its process is used without a check. The
    // flag makes the player pay for the rest of the time.
    building.UpgradeProcess()->FinishInstantly(/*changeMoney*/ true);
}
void IPlayerClient::CancelUpgrade(VillageBuilding& building) { building.CancelUpgrade(/*changeResources*/ true); }
void IPlayerClient::BuySmith() { m_owner.Smithy().BuySmith(); }
void IPlayerClient::Forge(const RecipeDesc& recipe) {
    // Production starts at the current game time and at the full price, as the discount is 0.
    m_owner.Smithy().StartProductionProcess(recipe, GameTime(), /*discount*/ 0);
}
void IPlayerClient::Reforge(const RecipeDesc& recipe, const EquipmentItemDesc& item) {
    m_owner.Smithy().StartReforgingProcess(recipe, item, GameTime(), /*discount*/ 0);
}
void IPlayerClient::FinishForging(int32_t processIndex) {
    // The index is a position in the list of processes, not an ID, and isn't checked here. Look it
    // up again after the list has changed.
    m_owner.Smithy().Processes()[processIndex]->FinishInstantly(/*changeMoney*/ true);
}
void IPlayerClient::CancelForging(int32_t processIndex) { m_owner.Smithy().CancelProductionProcess(processIndex); }
void IPlayerClient::MakeGlyph(CharacterEffectType glyph) { m_owner.Shrine().Produce(glyph, /*count*/ 1); }
void IPlayerClient::ScrapGlyph(const VillageGlyph& glyph) { m_village.DestroyGlyph(glyph); }
void IPlayerClient::SetLocketGlyph(int32_t index, const base::Ref<VillageGlyph>& glyph) {
    m_owner.InventoryEquip->SetLocketGlyph(index, glyph);
}
void IPlayerClient::OpenChest(int32_t level) { m_owner.Videzevud().OpenChest(level); }

// ---- Heroes and items

void IPlayerClient::Dismiss(int32_t hero) { m_village.RemoveCharacter(hero); }
void IPlayerClient::BuyHeroSlot(bool onDrakkar) { m_owner.BuyAdditionalCharacterSlot(onDrakkar); }
void IPlayerClient::MoveHeroes(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) {
    // Both directions go into one call, so two heroes can swap places even when the ship is full,
    // if the village permits it.
    m_village.MoveCharacters(toDrakkar, fromDrakkar);
}
void IPlayerClient::ChooseRaid(int32_t raid) { m_village.SetCurrentRaidProgress(raid); }
void IPlayerClient::EquipItem(CharacterDesc& hero, const EquipmentItemDesc& item, CharacterSlotType slot) {
    m_owner.InventoryEquip->EquipItem(hero, item, slot, /*needSave*/ true);
}
void IPlayerClient::ScrapItem(const EquipmentItemDesc& item) {
    // The materials are worked out before the item is destroyed, because the reference may point
    // to the very object that DestroyItem removes. Recipe, main material and the percentage from
    // the settings decide what comes back.
    const auto materials = Balance().GetReturnedMaterialsFromEquipmentItem(
        *Balance().AllRecipes[item.BalanceID], item.MainMaterial, Balance().GeneralSettings->ReturningMaterialsPercent);
    m_village.DestroyItem(item.DBID);
    // Uses the list prepared above; nothing may be read from the item any more.
    m_owner.InventoryJunk->AddMaterials(materials);
}

// ---- Trade

void IPlayerClient::BuySack(CraftingResourceType type, SackStoreType size) {
    m_owner.Knorr().BuyResourcesSacks(type, size);
}
void IPlayerClient::BuyHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    m_owner.Knorr().BuyDrakkarHead(head, /*needSave*/ true);
}
void IPlayerClient::SetHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    m_owner.Drakkar().SetCurrentHead(head);
}
void IPlayerClient::BuyRing(const VIPRingDesc& ring) { m_owner.Knorr().BuyRing(ring); }
void IPlayerClient::EquipRing(const VIPRingDesc& ring) { m_owner.Knorr().SetCurrentRing(ring); }
void IPlayerClient::MarkOfferSeen(PersonalOfferType offer) {
    m_owner.PersonalOffersController->SetPersonalOfferViewed(offer);
}
void IPlayerClient::ExchangeGold(int32_t silver) {
    // The amount is the silver to receive; the converter works out the gold for it.
    m_owner.ResourceConverter->ConvertResource(ResourceConversionPair::SilverForGold, /*sourceId*/ "", silver);
}
void IPlayerClient::Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to) {
    m_village.Exchange(amount, from, to); // does nothing if this exchange isn't possible
}
void IPlayerClient::BuyPremiumTime(const PremiumAccountPurchaseDesc& offer) {
    m_owner.Videzevud().PurchasePremiumAccountTime(offer, /*changeMoney*/ true);
}
void IPlayerClient::BuyEmote(SmileyType emote) {
    // The method takes a change, not a price, hence the minus: a price of 50 is passed as -50.
    // Whether the player has that much isn't checked here.
    m_owner.ChangeResourceCount(ResourceType::Premium, -SmileyControllerBase::SmileyPrice(),
                                ResourceChangeReason::BuySmiley);
    m_village.SmileyController->Add(emote);
}
void IPlayerClient::ChooseName(const std::string& name) {
    // Currency and price of a new name both come from the balance, so they can change without
    // touching this code.
    const GeneralSettingsDesc& rules = *Balance().GeneralSettings;
    m_village.ChangeName(name, rules.RenameAccountCostResourceType, rules.RenameAccountCost, /*fromCard*/ false);
}

// ---- Rewards

void IPlayerClient::FinishTraining() { TrainingBattles::CountBattle(*m_village.TutorialController); }
void IPlayerClient::ClaimTaskReward(int32_t task) { m_village.TakeTaskReward(task); }
// The reward is collected last, after the advert has been counted as watched in both the streak
// and the village.
void IPlayerClient::WatchAdvert(int32_t number) {
    m_village.AdsController->WatchAdStreak(number);
    m_village.AdvertisementViewed(0); // the type of all adverts
    m_village.AdsController->CollectAdStreakReward(number);
}
void IPlayerClient::SpeedUpUpgrade(VillageBuilding& building) {
    // The building is identified by its type alone, so the call doesn't depend on the object
    // passed in.
    m_village.AdsController->ApplyUpgradeSpeedUp(building.BuildingType());
}
void IPlayerClient::SpeedUpForging(int32_t processIndex) {
    // The same index as in FinishForging: a position among the processes of the smithy.
    m_village.AdsController->ApplyProcessSpeedUp(VillageBuildingType::Smithy, processIndex);
}
