/*
 * Gives the player rewards from battles, daily visits, bonuses and adverts, and reports them to
 * the host. Apart from the daily reward, which waits for the host's answer before it is applied,
 * the local village is changed without waiting. The advert functions share one pattern: find the
 * advert, test it with CanWatch or CanCollect, send the command, then make the same change in
 * AdsController. Watching and collecting are separate steps, each with its own validation.
 */
#include "client/village/actions/RewardActions.h"

#include "client/village/PlayersVillage.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/balance/BalanceManager.h"
#include "logging/Logger.h"
#include "protocol/metagame/AdvertCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SeasonCommands.h"
#include "ui/manager/UIServices.h"
#include "village/rewards/RewardFacade.h"
#include "village/trade/AdsController.h"

namespace PlayerActions {

using namespace ZR_MultiplayerCore;

// ---- Battles

void ClaimBattleReward(const PlayerBattleRewardDesc& reward) {
    // Nothing is sent to the host from here. The reward is only applied to the local village,
    // without a battle ID.
    Village().ApplyBattleReward(reward, /*battleId*/ {}, /*updateVidezevud*/ false);
}

void ClaimLeagueReward(const LeagueRewardDesc& reward, bool isAdvertViewed) {
    // The flag is narrowed once, and both the message and the code below use the result. If the
    // advert was watched but the controller allows no extra reward, the host is told `false` and
    // the player gets just the ordinary reward.
    isAdvertViewed = isAdvertViewed && VillageSession().AdsController->CanTakeExtraLeagueReward();
    VillageSession().SendAction<CmdProcessExtraLeagueRewardDesc>([&](auto& message) {
        message.AdViewed = isAdvertViewed;
        message.LeagueReward = reward;
    });
    Village().ApplyLeagueReward(reward, /*battleId*/ {});
    PlayerEvents().EventVictoryRewardClaimed.SafeInvoke();
    if (!isAdvertViewed) return;
    VillageSession().AdsController->TakeExtraLeagueReward(reward);
    VillageSession().AdvertisementViewed(0); // counts for tasks; all adverts have type 0
}

// ---- Daily rewards

/// The host sends heroes separately, unless the player gets money instead.
static bool IsAppliedFromAnswer(const RewardApplyDesc& reward) {
    // Anything that isn't a hero gives a null pointer and is applied from the answer. A hero
    // qualifies only if both flags are set, meaning that a replacement in resources exists and is
    // used. With one flag missing, the result is false.
    const auto* const hero = dynamic_cast<const CharacterRewardApplyDesc*>(reward.ApplyDesc.Get());
    return !hero || (hero->IsResourceEquivalent && hero->UseResourceEquivalent);
}

Task<bool> ClaimDailyReward() {
    // Keeps the session alive across the wait. `daily` refers to data inside it and is used again
    // after the answer.
    const base::Ref session(&VillageSession());
    DailyRewardsDesc& daily = session->PlayerDesc.DailyRewardsDesc;
    if (!session->CanClaimDailyReward()) co_return false;
    const auto request = BX::Network::CmdDesc::Get<CmdTakeDailyRewardDesc>();
    // Days count from 1 and RewardsTaken from 0: after 4 rewards, the request is for day 5.
    request->Day = daily.RewardsTaken + 1;
    // The type has to be set before the cast below, which inspects ActivateDesc to see whether
    // this day's reward is a hero.
    request->RewardActivateDesc.SetType(Balance().GetDailyRewardDesc(request->Day)->Desc.Type());
    if (auto* const hero = dynamic_cast<CharacterRewardActivateDesc*>(request->RewardActivateDesc.ActivateDesc.Get()))
        hero->Reason = Analytics::AddCharacterReason::DailyReward;
    const auto answer = co_await session->RequestAsync(request, session->CancellationTokenSource.Token());
    if (IsAppliedFromAnswer(answer->RewardApplyDesc)) RewardFacade::ApplyReward(*session, answer->RewardApplyDesc);
    // Counted only after the answer, so a request that ends in an exception leaves the same day to
    // be claimed. A hero who arrives separately counts too, although nothing was applied here.
    ++daily.RewardsTaken;
    co_return true;
}

// ---- Bonuses. One that the player can't have is lost.

static bool Accept(int32_t bonusID) {
    const bool isAccepted = VillageSession().AcceptBonus(bonusID);
    if (!isAccepted) BX::Core::Logger::LogWarning(base::Format("Bonus {0} can't be applied.", bonusID));
    return isAccepted;
}

void AcceptBonuses() {
    auto& bonuses = VillageSession().ReceivedBonuses;
    // The host receives the IDs of all waiting bonuses, including those that Accept then turns
    // down. The collection is cleared only after the loop, which still reads from it.
    VillageSession().SendAction<CmdAcceptBonusesDesc>([&](auto& message) { message.Bonuses = bonuses.Keys(); });
    for (const BonusTransmitterDesc& bonus : bonuses.Values())
        if (Accept(bonus.ID)) VillageSession().VillageCompleteProcessClient->ShowBonusTaken(bonus);
    bonuses.Clear();
}

bool AcceptBonus(int32_t bonusID) {
    auto& bonuses = VillageSession().ReceivedBonuses;
    // An ID that is unknown or was accepted earlier sends nothing, so repeating the call for the
    // same bonus has no effect.
    if (!bonuses.ContainsKey(bonusID)) return false;
    VillageSession().SendAction<CmdAcceptBonusesDesc>([&](auto& message) { message.Bonuses.Add(bonusID); });
    const bool isAccepted = Accept(bonusID);
    // Removed even if it was turned down. The caller learns the outcome from the result, and
    // unlike AcceptBonuses, this function doesn't show the bonus itself.
    bonuses.Remove(bonusID);
    return isAccepted;
}

// ---- Adverts. Their rewards need the host. If it is disconnected, nothing changes, and a message tells the player.
// While the adverts are synchronised, nothing changes either, because the host may already have others.

static bool CheckHostConnection() {
    if (VillageSession().IsConnected()) return true;
    CallIfRegistered(&ZR_Client::UI::IAdErrorNotice::ShowAdError);
    return false;
}
static bool CanWatch(const AdDesc* advert) {
    // CheckHostConnection comes last because it can show a message. The player sees the connection
    // error only when nothing else prevents watching. A null advert is simply refused, so callers
    // can pass on a failed lookup.
    return advert && AdsController::ValidateAdToWatch(*advert) == AdsController::WatchAdError::None &&
           !VillageSession().IsSyncingAdverts() && CheckHostConnection();
}
static bool CanCollect(const AdDesc* advert) {
    return advert && AdsController::ValidateAdToCollectReward(*advert) == AdsController::CollectAdRewardError::None &&
           !VillageSession().IsSyncingAdverts() && CheckHostConnection();
}

static AdDesc* FindStreakAdvert(int32_t number) {
    const auto& adverts = VillageSession().AdsController->Desc().StreakAds;
    // Numbers start at 1. With three adverts, 3 gives adverts[2], while 0 and 4 give null, which
    // CanWatch and CanCollect refuse.
    return number >= 1 && number <= adverts.Count() ? adverts[number - 1].Get() : nullptr;
}

void WatchAdvert(int32_t number) {
    if (!CanWatch(FindStreakAdvert(number))) return;
    // The host gets the number counted from 1, just as the caller passed it.
    VillageSession().SendAction<CmdWatchAdStreakDesc>([&](auto& message) { message.Index = number; });
    VillageSession().AdsController->WatchAdStreak(number);
    VillageSession().AdvertisementViewed(0); // counts for tasks; all adverts have type 0
}

void CollectAdvertReward(int32_t number) {
    if (!CanCollect(FindStreakAdvert(number))) return;
    VillageSession().SendAction<CmdCollectAdStreakRewardDesc>([&](auto& message) { message.Index = number; });
    VillageSession().AdsController->CollectAdStreakReward(number);
}

static const AdDesc* OfferedAdvert() {
    const AdsController& adverts = *VillageSession().AdsController;
    // Null without a current offer. Otherwise the pointer leads into the controller's own data, so
    // it is meant for immediate use.
    return adverts.GetAdOffer() ? &adverts.Desc().OfferAd : nullptr;
}

void ViewOfferedAdvert() {
    AdsController& adverts = *VillageSession().AdsController;
    // Viewing needs no connection check, as it brings no reward. OfferViewed keeps a second look
    // at the same offer from being reported again.
    if (!OfferedAdvert() || adverts.Desc().OfferViewed) return;
    VillageSession().SendAction<CmdViewOfferDesc>();
    adverts.ViewOffer();
}

void WatchOfferedAdvert() {
    if (!CanWatch(OfferedAdvert())) return;
    VillageSession().SendAction<CmdWatchAdOfferDesc>();
    VillageSession().AdsController->WatchAdOffer();
    VillageSession().AdvertisementViewed(0); // counts for tasks; all adverts have type 0
}

void CollectOfferedAdvertReward() {
    if (!CanCollect(OfferedAdvert())) return;
    VillageSession().SendAction<CmdCollectAdOfferRewardDesc>();
    VillageSession().AdsController->CollectAdOfferReward();
}

// The result tells the store whether the view was counted. False means that nothing was sent or
// changed.
bool WatchStoreAdvert(IapAdType type) {
    AdsController& adverts = *VillageSession().AdsController;
    if (!CanWatch(adverts.GetIapOfType(type))) return false;
    VillageSession().SendAction<CmdWatchAdIapDesc>([&](auto& message) { message.Type = type; });
    adverts.WatchAdIap(type);
    VillageSession().AdvertisementViewed(0); // counts for tasks; all adverts have type 0
    return true;
}

bool CollectStoreAdvertReward(IapAdType type) {
    AdsController& adverts = *VillageSession().AdsController;
    if (!CanCollect(adverts.GetIapOfType(type))) return false;
    VillageSession().SendAction<CmdCollectAdIapRewardDesc>([&](auto& message) { message.Type = type; });
    adverts.CollectAdIapReward(type);
    return true;
}

void ViewStoreAdverts() {
    using enum IapAdType;
    AdsController& adverts = *VillageSession().AdsController;
    const auto isNew = [&](IapAdType type) { return adverts.HasNotViewIapOfType(type); };
    // One message covers the three types. If only Silver is new, it is sent once, and ViewIap then
    // updates the controller. If none is new, opening the store sends nothing.
    if (std::ranges::none_of(std::array{Gold, Silver, Pack}, isNew)) return;
    VillageSession().SendAction<CmdViewIapDesc>();
    adverts.ViewIap();
}

}
