/*
 * Carries out what the player does in the village. Most deeds first test whether the step is still
 * possible and return quietly if it isn't, then change the local village and pass the same step to
 * the session for the host, without waiting. Where the outcome depends on the answer, as with
 * enchantments, exchanges and the daily reward, the deed is a coroutine that changes the village
 * after the answer has come. Nothing is stored here: each call looks up the current village,
 * session and controllers, and a coroutine holds a reference to what it needs after the wait.
 */
#include "client/village/Deeds.h"

#include "client/connection/MetagameRequestController.h"
#include "client/village/BattlePassControllerClient.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SmileyControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/AdvertCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "ui/manager/UIServices.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/items/InventoryEquip.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/GameTime.h"
#include "village/trade/AdsController.h"

namespace Deeds {

using namespace ZR_MultiplayerCore;

// ---- Buildings

void StartUpgrade(VillageBuilding& building) {
    // This is null when there is no further level, so the test for it has to stand before the one
    // that reads the cost.
    const auto next = Balance().GetBuildingUpgradeDesc(building.BuildingType(), building.Level());
    if (building.IsUpgrading() || !next || !Village().HasResourceCount(next->CostResourceType, next->Cost)) return;
    // Read before the building changes, so that the time handed to the session is never later than
    // the start of the upgrade here.
    const base::DateTime now = GameTime();
    building.StartUpgrade();
    PlayersVillage().BuildingStartUpgrade(building, now);
}

void FinishUpgrade(VillageBuilding& building) {
    const auto upgrade = building.UpgradeProcess();
    if (!upgrade || !upgrade->CanBeFinishedInstantly()) return;
    upgrade->FinishInstantly(false);
    PlayersVillage().FinishUpgradeProcessInstantly(building);
}

void CancelUpgrade(VillageBuilding& building) {
    if (!building.IsUpgrading()) return;
    building.CancelUpgrade(false);
    PlayersVillage().CancelBuildingUpgrade(building);
}

void FinishForging(int32_t process) {
    Smithy& smithy = Village().Smithy();
    const auto work = smithy.TryGetProcessByIndex(process);
    if (!work || !work->IsRunning() || !work->CanBeFinishedInstantly()) return;
    // The temporary reference keeps the process alive until the call returns, even if finishing
    // takes it out of the smithy.
    base::Ref(work)->FinishInstantly(false);
    PlayersVillage().FinishProductionProcessInstantly(smithy, process);
}

void CancelForging(int32_t process) {
    if (!Village().Smithy().TryGetProcessByIndex(process)) return;
    Village().Smithy().CancelProductionProcess(process);
    PlayersVillage().CancelProductionProcess(VillageBuildingType::Smithy, process);
}

// The part of the test that buildings and forging share. The callers test for themselves whether
// there is work to shorten.
static bool CanHasten() {
    return PlayersVillage().AdsController->ValidateSpeedUp() == AdsController::SpeedUpError::None;
}

void HastenUpgrade(VillageBuildingType building) {
    if (!Buildings().GetBuilding(building).IsUpgrading() || !CanHasten()) return;
    PlayersVillage().Tell<CmdSpeedUpUpgradeForAdDesc>([&](auto& message) { message.BuildingType = building; });
    PlayersVillage().AdsController->ApplyUpgradeSpeedUp(building);
    PlayersVillage().AdvertisementViewed(0); // the host counts it too, for tasks
}

void HastenForging(int32_t process) {
    const auto work = Village().Smithy().TryGetProcessByIndex(process);
    if (!work || !work->IsRunning() || !CanHasten()) return;
    PlayersVillage().Tell<CmdSpeedUpCraftForAdDesc>([&](auto& message) {
        message.BuildingType = VillageBuildingType::Smithy;
        // The same number that found the process above, so the ID in the message is the index in
        // the smithy.
        message.ProcessId = process;
    });
    PlayersVillage().AdsController->ApplyProcessSpeedUp(VillageBuildingType::Smithy, process);
    PlayersVillage().AdvertisementViewed(0);
}

void BuyPremiumTime(const PremiumAccountPurchaseDesc& offer) {
    if (!Village().HasResourceCount(ResourceType::Premium, offer.Cost)) return;
    Village().Videzevud().PurchasePremiumAccountTime(offer, true);
    PlayersVillage().PurchasePremiumAccountTime(offer);
}

Task<> TakeChest(int32_t level) {
    const auto isMeant = [=](const VidezevudChest& chest) { return chest.Level == level && CanOpen(chest); };
    // Without a fitting chest the caller gets an empty task, which counts as completed and can be
    // awaited like the other.
    return Village().Videzevud().AllChests().Exists(isMeant) ? PlayersVillage().CollectChest(level, {}) : Task<>();
}

// ---- Heroes and items

void BuyCharacterSlot(bool isDrakkarSlot) {
    const GeneralSettingsDesc& rules = *Balance().GeneralSettings;
    const VillageControllerClient& village = Village();
    const int32_t bought =
        isDrakkarSlot ? village.AdditionalDrakkarCharacterSlotCount : village.AdditionalRaidCharacterSlotCount;
    // The limit is tested before the price is looked up: with 3 slots bought and a limit of 3, no
    // price for a fourth is asked for.
    if (bought >= (isDrakkarSlot ? rules.MaxAdditionalDrakkarSlotCount : rules.MaxAdditionalRaidCharacterSlotCount))
        return;
    // The price depends on how many slots have been bought, so it must be worked out before the
    // purchase below changes that count.
    const int32_t cost = isDrakkarSlot ? Balance().GetNextAdditionalDrakkarSlotCost(bought)
                                       : Balance().GetNextAdditionalRaidCharacterSlotCost(bought);
    if (!village.HasResourceCount(rules.AdditionalCharacterSlotResourceType, cost)) return;
    Village().BuyAdditionalCharacterSlot(isDrakkarSlot);
    PlayersVillage().Tell<CmdBuyCharactersCountDesc>([&](auto& message) { message.IsDrakkarSlot = isDrakkarSlot; });
}

void SetLocketGlyph(int32_t place, const base::Ref<VillageGlyph>& glyph) {
    Village().InventoryEquip->SetLocketGlyph(place, glyph);
    // A null glyph is passed on as a null pointer, so emptying a place takes the same path as
    // filling it.
    PlayersVillage().SetGlyph(place, glyph.Get());
}

/// The metagame service asks the village's host, who so knows of both steps already.
Task<ZR_Core::EnchantResponseStatus> StartEnchantment(int32_t itemID, CharacterEffectType glyph, int32_t slot) {
    // The reference keeps this village alive during the wait. Calling Village() afterwards instead
    // could give another one if the player has moved on.
    const base::Ref village(&Village());
    const auto answer = co_await PlayersVillage().MetagameRequestController->SpellEquipment(itemID, glyph, slot, {});
    // EnchantInfo is read for Ok alone. With any other status the shrine stays as it is, and the
    // caller learns the reason from the result.
    if (answer.Status == ZR_Core::EnchantResponseStatus::Ok)
        village->Shrine().StartItemEnchantment(itemID, glyph, *answer.EnchantInfo);
    co_return answer.Status;
}

Task<ZR_Core::GlyphSlotResponse> ApplyEnchantment(int32_t itemID, int32_t option) {
    const base::Ref village(&Village());
    const auto answer = co_await PlayersVillage().MetagameRequestController->ConfirmSpellEquipment(itemID, option, {});
    if (answer.Status == ZR_Core::EnchantResponseStatus::Ok) {
        village->Shrine().ApplyItemEnchantment(itemID, option, answer.SlotAdded);
        // Set after ApplyItemEnchantment, so that the chance from the answer is the one that
        // remains on the item.
        village->InventoryEquip->GetItem(itemID)->EnchantInfo->NextSlotChance = answer.EnchantInfo->NextSlotChance;
    }
    co_return answer;
}

// ---- Trader and ship

void BuySacks(CraftingResourceType kind, SackStoreType size) {
    if (!Village().Knorr().IsBuyResourcesSacksAllowed(kind, size)) return;
    Village().Knorr().BuyResourcesSacks(kind, size);
    PlayersVillage().BuyResourcesSacks(kind, size);
}

void UnpackSacks(CraftingResourceType kind, int32_t count) {
    Knorr& knorr = Village().Knorr();
    // Without the first test, a count of -2 that passed the second would turn 5 sacks into 7
    // below.
    if (count <= 0 || !knorr.IsUnpackResourcesSacksAllowed(kind, count)) return;
    // Runes have a sack count of their own; each other kind is taken from the sacks of materials.
    if (kind == CraftingResourceType::Rune)
        knorr.SetRunesSackCount(knorr.RunesSackCount() - count);
    else
        knorr.SetMaterialsSackCount(knorr.MaterialsSackCount() - count);
    PlayersVillage().UnpackResourcesSacks(kind, count);
}

void BuyHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    Knorr& knorr = Village().Knorr();
    // The check wants a place for its reason. Nobody reads it here, since a refused purchase
    // simply does nothing.
    Knorr::NotAllowedToBuyHeadReason reason{};
    if (knorr.IsHeadOwned(*head) || !knorr.IsBuyDrakkarHeadAllowed(*head, reason)) return;
    knorr.BuyDrakkarHead(head, true);
    PlayersVillage().BuyDrakkarHead(*head);
}

void SetHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) {
    // Knorr knows which heads are owned, while Drakkar holds the one in use, so both are needed
    // for this step.
    if (!Village().Knorr().IsHeadOwned(*head)) return;
    Village().Drakkar().SetCurrentHead(head);
    PlayersVillage().SetupDrakkarHead(*head);
}

void BuyRing(ZR_Core::VIPStatus title, const VIPRingDesc& ring) {
    Knorr& knorr = Village().Knorr();
    Knorr::NotAllowedToBuyRingReason reason{};
    if (knorr.IsRingOwned(ring) || !knorr.IsBuyRingAllowed(title, ring, reason)) return;
    knorr.BuyRing(ring);
    PlayersVillage().BuyRing(ring);
}

void WearRing(const VIPRingDesc& ring) {
    // The default ring passes without being owned. Otherwise a player who wears a ring could not
    // take it off.
    if (ring.RingType != VIPRingType::Default && !Village().Knorr().IsRingOwned(ring)) return;
    const VIPRingDesc worn = ring; // the list that it stands in changes
    Village().Knorr().SetCurrentRing(worn);
    PlayersVillage().SetupRing(worn);
}

Task<ExchangeResult> Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to) {
    const base::Ref session(&PlayersVillage());
    const auto result = co_await session->MetagameRequestController->ExchangeResources(amount, from, to, {});
    // This is the session's method, not this function. It runs for Ok alone, so a refused exchange
    // leaves the resources as they were.
    if (result == ExchangeResult::Ok) session->Exchange(amount, from, to);
    co_return result;
}

// ---- Rewards

void TakeBattleReward(const PlayerBattleRewardDesc& reward) { Village().ApplyBattleReward(reward, {}, false); }

void TakeLeagueReward(const ZR_Core::LeagueRewardDesc& reward, bool isAdvertViewed) {
    PlayersVillage().Tell<CmdProcessExtraLeagueRewardDesc>([&](auto& message) {
        message.AdViewed = isAdvertViewed;
        message.LeagueReward = reward;
    });
    Village().ApplyLeagueReward(reward, {});
    // The plain reward has been given by now in either case. An advert adds the extra reward to
    // it, and counts as viewed.
    if (!isAdvertViewed) return;
    PlayersVillage().AdsController->TakeExtraLeagueReward(reward);
    PlayersVillage().AdvertisementViewed(0); // the host counts it too, for tasks
}

/// The host brings a hero by himself, unless the player gets money in his place.
static bool ComesWithAnswer(const ZR_Core::RewardApplyDesc& reward) {
    // The cast gives null for every other kind of reward, and these are applied from the answer.
    // For a hero both flags must be set; one alone isn't enough.
    const auto* const hero = dynamic_cast<const ZR_Core::CharacterRewardApplyDesc*>(reward.ApplyDesc.Get());
    return !hero || (hero->IsResourceEquivalent && hero->UseResourceEquivalent);
}

Task<bool> TakeDailyReward() {
    const base::Ref session(&PlayersVillage());
    // A reference into the session's data, which stays valid across the wait because the session
    // is held above.
    ZR_Core::DailyRewardsDesc& daily = session->PlayerDesc.DailyRewardsDesc;
    // With 3 days passed and 2 rewards taken, day 3 is requested and the count becomes 3. The next
    // call then finds both equal and returns false.
    if (daily.DaysPassed == daily.RewardsTaken) co_return false;
    const auto request = BX::Network::CmdDesc::Get<CmdTakeDailyRewardDesc>();
    request->Day = daily.RewardsTaken + 1;
    // The type must be set before the cast below, which looks for a hero's data in the
    // ActivateDesc that belongs to it.
    request->RewardActivateDesc.SetType(Balance().GetDailyRewardDesc(request->Day)->Desc.Type());
    if (auto* const hero =
            dynamic_cast<ZR_Core::CharacterRewardActivateDesc*>(request->RewardActivateDesc.ActivateDesc.Get()))
        hero->Reason = Analytics::AddCharacterReason::DailyReward;
    const auto answer = co_await session->RequestAsync(request, session->CancellationTokenSource.Token());
    if (ComesWithAnswer(answer->RewardApplyDesc)) RewardFacade::ApplyReward(*session, answer->RewardApplyDesc);
    // Counted after the answer: if the request throws, the coroutine ends before this line and the
    // same day can be requested again.
    ++daily.RewardsTaken;
    co_return true;
}

/// What he gets for an advert needs the host's word. Without him nothing changes here, and the player hears of that.
static bool IsHostThere() {
    // A missing session and a lost connection are treated alike.
    const auto& host = PlayersVillage().NetworkSession;
    if (host && host->Connected()) return true;
    Ask(&ZR_Client::UI::IAdErrorNotice::ShowAdError);
    return false;
}
static bool CanWatch(const AdDesc* advert) {
    // The host is tested last, because that test may show a notice. An advert that is missing or
    // not ready is refused without one.
    return advert && AdsController::ValidateAdToWatch(*advert) == AdsController::WatchAdError::None && IsHostThere();
}
static bool CanCollect(const AdDesc* advert) {
    return advert && AdsController::ValidateAdToCollectReward(*advert) == AdsController::CollectAdRewardError::None &&
           IsHostThere();
}

static AdDesc* AdvertOf(int32_t number) {
    // Adverts count from 1 and the list from 0: number 1 is adverts[0]. Zero, or one more than the
    // count, gives null, which CanWatch and CanCollect refuse.
    const auto& adverts = PlayersVillage().AdsController->Desc().StreakAds;
    return number >= 1 && number <= adverts.Count() ? adverts[number - 1].Get() : nullptr;
}

void WatchAdvert(int32_t number) {
    if (!CanWatch(AdvertOf(number))) return;
    // Index carries the number that counts from 1, not the place in the list.
    PlayersVillage().Tell<CmdWatchAdStreakDesc>([&](auto& message) { message.Index = number; });
    PlayersVillage().AdsController->WatchAdStreak(number);
    PlayersVillage().AdvertisementViewed(0); // the host counts it too, for tasks
}

void CollectAdvertReward(int32_t number) {
    if (!CanCollect(AdvertOf(number))) return;
    PlayersVillage().Tell<CmdCollectAdStreakRewardDesc>([&](auto& message) { message.Index = number; });
    // AdvertisementViewed isn't called here, since WatchAdvert has already counted the view. A
    // call here would count it twice.
    PlayersVillage().AdsController->CollectAdStreakReward(number);
}

bool WatchStoreAdvert(IapAdType type) {
    AdsController& adverts = *PlayersVillage().AdsController;
    // A null advert ends here too, as CanWatch tests the pointer first. The result tells the
    // caller whether the view was booked.
    if (!CanWatch(adverts.GetIapOfType(type))) return false;
    PlayersVillage().Tell<CmdWatchAdIapDesc>([&](auto& message) { message.Type = type; });
    adverts.WatchAdIap(type);
    PlayersVillage().AdvertisementViewed(0); // the host counts it too, for tasks
    return true;
}

bool CollectStoreAdvertReward(IapAdType type) {
    AdsController& adverts = *PlayersVillage().AdsController;
    if (!CanCollect(adverts.GetIapOfType(type))) return false;
    PlayersVillage().Tell<CmdCollectAdIapRewardDesc>([&](auto& message) { message.Type = type; });
    adverts.CollectAdIapReward(type);
    return true;
}

// ---- Season and league

/// Or another one lies there by now.
static bool FitsTo(const ZR_Core::RewardDesc& reward, std::optional<int32_t> choice) {
    // Both sides must agree: a choice of 2 fits a Choice reward but not a plain one, and a Choice
    // reward without a choice is refused as well.
    return choice.has_value() == (reward.Type() == RewardType::Choice);
}

Task<ZR_Core::RewardApplyDesc> TakeLevelReward(int32_t level, bool isPremium, std::optional<int32_t> choice) {
    auto& pass = PlayersBattlePass();
    // This isn't a coroutine, so the empty reward is turned into a task that the caller awaits
    // like a real one.
    if (pass.CanTakeReward(level, isPremium) != BattlePassError::NoError) return ZR_Core::RewardApplyDesc();
    // Levels count from 1 and the list from 0, so level 5 is Levels[4]. The level has to pass
    // CanTakeReward before it is used as an index.
    const auto& rewards = pass.Levels[level - 1];
    if (!FitsTo(isPremium ? *rewards.PremiumReward : *rewards.FreeReward, choice)) return ZR_Core::RewardApplyDesc();
    // With a choice, one method serves both tracks and is told which by isPremium. Without one,
    // each track has its own method.
    if (choice) return pass.TakeRewardWithChoice(level, isPremium, true, *choice, {});
    return isPremium ? pass.TakePremiumReward(level, true, {}) : pass.TakeFreeReward(level, true, {});
}

Task<ZR_Core::RewardApplyDesc> TakeTrophyReward(int32_t league, int32_t place, std::optional<int32_t> choice) {
    auto& leagues = PlayersLeague();
    const auto* const rewards = leagues.LeagueRewards.Find(league);
    // Places count from 0, unlike levels: the last of three rewards is 2. The order of the tests
    // matters, because FitsTo reads the entry that the first two have looked for.
    if (!rewards || place >= rewards->Count() || leagues.CanTakeReward(league, place) != LeagueError::NoError ||
        !FitsTo(*(*rewards)[place].Reward, choice))
        return ZR_Core::RewardApplyDesc();
    return choice ? leagues.TakeRewardWithChoice(league, place, *choice, {}) : leagues.TakeReward(league, place, {});
}

Task<> OpenNextLevel() {
    auto& pass = PlayersBattlePass();
    if (pass.CanOpenNextLevelByResources() != BattlePassError::NoError) return {};
    return pass.OpenNextLevelByResources({});
}

Task<> TakeLastSeasonsCache() {
    auto& pass = PlayersBattlePass();
    return pass.HasResourcesInStashFromPreviousSeason() ? pass.TakePrevSeasonCaches({}) : Task<>();
}

// ---- Emotes

Task<> BuyEmote(SmileyType emote) {
    auto& emotes = *PlayersVillage().SmileyController;
    return emotes.CanBuy(emote) == SmileyPurchaseError::NoError ? emotes.BuyAsync(emote, {}) : Task<>();
}

Task<> TakeEmoteIntoBattles(SmileyType emote, SmileyType inPlaceOf) {
    auto& emotes = *PlayersVillage().SmileyController;
    // An emote already in use is refused first, so it can't fill a second place or replace itself.
    if (emotes.UsedPlayerSmileys.Contains(emote) ||
        emotes.CanAddWithReplacementToSmileysUsedInBattle(emote, inPlaceOf) != SmileyReplacementError::NoError)
        return {};
    return emotes.AddWithReplacementToSmileysUsedInBattleAsync(emote, inPlaceOf, {});
}

}
