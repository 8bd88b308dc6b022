#pragma once

#include "async/Task.h"
#include "client/village/Forward.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/EquipmentRecords.h"
#include "game/data/records/RewardGrants.h"
#include "village/session/VillageSessionBase.h"

// What a player does in his village, each deed whole: his village changes, and the host hears of it. Who comes too late
// does nothing: the goods have gone, the work is done, or he has pressed twice.
//
//     Deeds::FinishUpgrade(smithy);
//     PanelExtentions::DoOnceAsync(*this, [=] { return Deeds::ApplyEnchantment(item, option); });
//
// What takes a single step is an operation of the session, or of one of its controllers: VillageSessionClient.h.
namespace Deeds {

template <class T = void> using Task = Duskel::Async::Task<T>;

// ---- Buildings. The host's answer brings what finishing costs, and input is blocked until then.

void StartUpgrade(VillageBuilding& building);
void FinishUpgrade(VillageBuilding& building);
void CancelUpgrade(VillageBuilding& building);
void FinishForging(int32_t process);
/// What comes back, the host tells.
void CancelForging(int32_t process);
// For an advert that he has watched.
void HastenUpgrade(VillageBuildingType building);
void HastenForging(int32_t process);
void BuyPremiumTime(const PremiumAccountPurchaseDesc& offer);
/// Of the day. The host says what was in it.
Task<> TakeChest(int32_t level);

// ---- Heroes and items

void BuyCharacterSlot(bool isDrakkarSlot);
/// No glyph empties the place.
void SetLocketGlyph(int32_t place, const base::Ref<VillageGlyph>& glyph);
/// A glyph for one place of an item: the host draws what the player may choose from. He says why not, or Ok.
Task<ZR_Core::EnchantResponseStatus> StartEnchantment(int32_t itemID, CharacterEffectType glyph, int32_t slot);
/// The player takes one of the choices.
Task<ZR_Core::GlyphSlotResponse> ApplyEnchantment(int32_t itemID, int32_t option);

// ---- Trader and ship

void BuySacks(CraftingResourceType kind, SackStoreType size);
/// What was in them comes with VillageSessionClient::EventMaterialsUnpacked or EventRunesUnpacked.
void UnpackSacks(CraftingResourceType kind, int32_t count);
void BuyHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head);
void SetHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head);
/// Rings are sold by titles.
void BuyRing(ZR_Core::VIPStatus title, const VIPRingDesc& ring);
/// The default one is none.
void WearRing(const VIPRingDesc& ring);
/// Materials and runes for others.
Task<ExchangeResult> Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to);

// ---- Rewards

/// The host has booked it when he told of the battle.
void TakeBattleReward(const PlayerBattleRewardDesc& reward);
/// The host pays what he has noted himself, and more of it for an advert.
void TakeLeagueReward(const ZR_Core::LeagueRewardDesc& reward, bool isAdvertViewed = false);
/// For coming back on another day. False when he has it already.
Task<bool> TakeDailyReward();
// An advert of the streak, which count from 1.
void WatchAdvert(int32_t number);
void CollectAdvertReward(int32_t number);
// One of the store, which has one of a type. False when it has gone, or the host can't be told: the player hears that.
bool WatchStoreAdvert(ZR_Core::IapAdType type);
bool CollectStoreAdvertReward(ZR_Core::IapAdType type);

// ---- Season and league. A reward is given with what he has got, which is nothing when he comes too late. `choice` is
// the place of what he has chosen where there are several.

Task<ZR_Core::RewardApplyDesc> TakeLevelReward(int32_t level, bool isPremium, std::optional<int32_t> choice);
Task<ZR_Core::RewardApplyDesc> TakeTrophyReward(int32_t league, int32_t place, std::optional<int32_t> choice);
Task<> OpenNextLevel();
/// What more medals had brought.
Task<> TakeLastSeasonsCache();

// ---- Emotes

Task<> BuyEmote(SmileyType emote);
Task<> TakeEmoteIntoBattles(SmileyType emote, SmileyType inPlaceOf);

}
