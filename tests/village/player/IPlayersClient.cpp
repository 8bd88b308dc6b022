/*
 * Turns the player's wishes into calls on the local village, without waiting for any answer. The
 * constructor keeps the session and its controller; heroes, names and tasks go to the session,
 * while buildings, trade and equipment are reached through the controller. Bare flags and zeros in
 * these calls mean that the player pays the usual price and gets no discount. Possibility isn't
 * tested beforehand, so that is up to the caller or the called object.
 */
#include "village/player/IPlayersClient.h"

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

// The controller is dereferenced at once, so it has to exist before this object is made. Neither
// reference can be redirected later, and both must stay valid as long as this object is used.
IPlayersClient::IPlayersClient(VillageSessionBase& village) : m_village(village), m_owner(*village.VillageController) {}

// ---- Buildings

void IPlayersClient::StartUpgrade(VillageBuilding& building) { building.StartUpgrade(); }
// The argument is changeMoney: finishing early is paid for. A building without a running upgrade
// must not get here, since its process is used unchecked.
void IPlayersClient::FinishUpgrade(VillageBuilding& building) { building.UpgradeProcess()->FinishInstantly(true); }
// The argument is changeResources, so cancelling also affects the player's resources and not just
// the process.
void IPlayersClient::CancelUpgrade(VillageBuilding& building) { building.CancelUpgrade(true); }
void IPlayersClient::BuySmith() { m_owner.Smithy().BuySmith(); }
// The last argument is the discount: 0 means the full price. ForgeAnew passes the same, along with
// the item to be reworked.
void IPlayersClient::Forge(const RecipeDesc& recipe) { m_owner.Smithy().StartProductionProcess(recipe, GameTime(), 0); }
void IPlayersClient::ForgeAnew(const RecipeDesc& recipe, const EquipmentItemDesc& item) {
    m_owner.Smithy().StartReforgingProcess(recipe, item, GameTime(), 0);
}
// The place counts from 0 in the current list of processes and must lie within it.
void IPlayersClient::FinishForging(int32_t place) { m_owner.Smithy().Processes()[place]->FinishInstantly(true); }
void IPlayersClient::CancelForging(int32_t place) { m_owner.Smithy().CancelProductionProcess(place); }
// Makes a single glyph per call; for three, call it three times.
void IPlayersClient::MakeGlyph(CharacterEffectType glyph) { m_owner.Shrine().Produce(glyph, 1); }
void IPlayersClient::TakeGlyphApart(const VillageGlyph& glyph) { m_village.DestroyGlyph(glyph); }
void IPlayersClient::SetLocketGlyph(int32_t place, const base::Ref<VillageGlyph>& glyph) {
    m_owner.InventoryEquip->SetLocketGlyph(place, glyph);
}
void IPlayersClient::OpenChest(int32_t level) { m_owner.Videzevud().OpenChest(level); }

// ---- Heroes and items

void IPlayersClient::SendAway(int32_t hero) { m_village.RemoveCharacter(hero); }
void IPlayersClient::BuyRoom(bool onDrakkar) { m_owner.BuyAdditionalCharacterSlot(onDrakkar); }
void IPlayersClient::Move(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) {
    // The first list goes aboard and the second ashore. Exchanging the two would send the heroes
    // the wrong way without any error from the compiler, as the types are equal.
    m_village.MoveCharacters(toDrakkar, fromDrakkar);
}
void IPlayersClient::ChooseRaid(int32_t raid) { m_village.SetCurrentRaidProgress(raid); }
void IPlayersClient::PutOn(CharacterDesc& hero, const EquipmentItemDesc& item, CharacterSlotType slot) {
    // The last argument is needSave, so that the new equipment is stored as well.
    m_owner.InventoryEquip->EquipItem(hero, item, slot, true);
}
void IPlayersClient::TakeApart(const EquipmentItemDesc& item) {
    // Reads all that is needed from the item while it still exists: its recipe, found by
    // BalanceID, and its main material. After DestroyItem the reference may be dangling.
    const auto materials = Balance().GetReturnedMaterialsFromEquipmentItem(
        *Balance().AllRecipes[item.BalanceID], item.MainMaterial, Balance().GeneralSettings->ReturningMaterialsPercent);
    m_village.DestroyItem(item.DBID);
    // The player gets the materials once the item is gone, so the two aren't owned side by side.
    m_owner.InventoryJunk->AddMaterials(materials);
}

// ---- Trade

void IPlayersClient::BuySack(CraftingResourceType kind, SackStoreType size) {
    m_owner.Knorr().BuyResourcesSacks(kind, size);
}
void IPlayersClient::BuyHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    m_owner.Knorr().BuyDrakkarHead(head, true);
}
void IPlayersClient::SetHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    m_owner.Drakkar().SetCurrentHead(head);
}
void IPlayersClient::BuyRing(const VIPRingDesc& ring) { m_owner.Knorr().BuyRing(ring); }
void IPlayersClient::WearRing(const VIPRingDesc& ring) { m_owner.Knorr().SetCurrentRing(ring); }
void IPlayersClient::LookAtOffer(PersonalOfferType offer) {
    m_owner.PersonalOffersController->SetPersonalOfferViewed(offer);
}
void IPlayersClient::ChangeGold(int32_t silver) {
    // The last argument counts silver, although gold is what the player gives away.
    m_owner.ResourceConverter->ConvertResource(ResourceConversionPair::SilverForGold, "", silver);
}
void IPlayersClient::Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to) {
    m_village.Exchange(amount, from, to); // otherwise the exchange is refused
}
void IPlayersClient::BuyPremiumTime(const PremiumAccountPurchaseDesc& offer) {
    m_owner.Videzevud().PurchasePremiumAccountTime(offer, true);
}
void IPlayersClient::BuyEmote(SmileyType emote) {
    // Paying is a negative change of the premium currency: at a price of 30, the count changes by
    // -30. The emote is added in a separate step, so both calls belong together.
    m_owner.ChangeResourceCount(ResourceType::Premium, -SmileyControllerBase::SmileyPrice(),
                                ResourceChangeReason::BuySmiley);
    m_village.SmileyController->Add(emote);
}
void IPlayersClient::TakeName(const std::string& name) {
    const GeneralSettingsDesc& rules = *Balance().GeneralSettings;
    // The last argument is fromCard: this name is bought at the price from the settings, not with
    // a card.
    m_village.ChangeName(name, rules.RenameAccountCostResourceType, rules.RenameAccountCost, false);
}

// ---- Rewards

void IPlayersClient::Train() { TrainingBattles::Count(*m_village.TutorialController); }
void IPlayersClient::TakeTaskReward(int32_t task) { m_village.TakeTaskReward(task); }
void IPlayersClient::WatchAdvert(int32_t number) {
    // Watching comes before collecting, and the same number goes to both, so that the reward
    // belongs to the advert just watched.
    m_village.AdsController->WatchAdStreak(number);
    m_village.AdvertisementViewed(0);
    m_village.AdsController->CollectAdStreakReward(number);
}
void IPlayersClient::HastenBuilding(VillageBuilding& building) {
    m_village.AdsController->ApplyUpgradeSpeedUp(building.BuildingType());
}
void IPlayersClient::HastenSmith(int32_t place) {
    // The place means the same as in FinishForging, but the adverts controller also needs to be
    // told which building it belongs to.
    m_village.AdsController->ApplyProcessSpeedUp(VillageBuildingType::Smithy, place);
}
