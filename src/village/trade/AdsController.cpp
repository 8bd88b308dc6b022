/*
 * Keeps the player's adverts inside the session's player record and works on them there, so Init
 * has to run before anything that reads or changes them. An advert moves through three flags:
 * available, viewed, then reward collected. The validators report which step is blocked, the watch
 * and collect methods set the flags without checking them, and the events then tell listeners to
 * refresh. Adverts are held by reference in lists, so whole sets are deep-copied whenever they
 * cross the border of this class. The last part spends the daily and between-battle counters for
 * extra league rewards and speed-ups.
 */
#include "village/trade/AdsController.h"

#include "game/balance/BalanceManager.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/items/InventoryJunk.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/VillageSessionBase.h"

using ZR_Core::Managers::BalanceManager;

/// The copies share the rewards, which are constants.
static AdsDesc DeepCopy(const AdsDesc& desc) {
    AdsDesc copy = desc;
    // Copying the record copies only the references in its two lists, so each advert is replaced
    // by a new object. Without this, marking an advert as viewed in one record would also mark it
    // in the other. The offered advert is a direct member and is already separate after the plain
    // copy.
    for (auto& ad : copy.StreakAds) ad = base::Make<AdDesc>(*ad);
    for (auto& ad : copy.IapAds) ad = base::Make<IapAdDesc>(*ad);
    return copy;
}

void AdsController::Init(VillageSessionBase& session) {
    m_session = &session;
    Ads() = DeepCopy(Ads()); // until now, the host's message shared the adverts
}
// The packed record gets adverts of its own, so that watching or collecting later doesn't change
// what was packed.
void AdsController::Pack(AdsDesc& desc) const { desc = DeepCopy(Desc()); }

// Const, yet gives write access: the record belongs to the session, and this object only points to
// it.
AdsDesc& AdsController::Ads() const { return m_session->PlayerDesc.AdsDesc; }
const AdsDesc& AdsController::Desc() const { return Ads(); }
const AdsBalanceDesc& AdsController::BalanceDesc() { return *BalanceManager::Instance().Ads; }

void AdsController::SetDesc(const AdsDesc& desc) {
    // The old advert objects are dropped from the lists here, so pointers from GetIapOfType
    // shouldn't be kept across this call.
    Ads() = DeepCopy(desc);
    ForceUpdate();
}

void AdsController::ForceUpdate() {
    EventOnAdOfferUpdated.SafeInvoke(Desc().OfferAd);
    EventOnAdStreakUpdated.SafeInvoke();
    EventOnAdIapUpdated.SafeInvoke();
}

// ---- Adverts of any type

AdsController::WatchAdError AdsController::ValidateAdToWatch(const AdDesc& ad) {
    // The first obstacle wins: an advert that is both unavailable and viewed gives NotAvailable.
    if (!ad.Available) return WatchAdError::NotAvailable;
    if (ad.Viewed) return WatchAdError::AlreadyViewed;
    // Also refuses an advert whose reward was collected without a view.
    return ad.RewardCollected ? WatchAdError::AlreadyCollected : WatchAdError::None;
}

AdsController::CollectAdRewardError AdsController::ValidateAdToCollectReward(const AdDesc& ad) {
    if (!ad.Available) return CollectAdRewardError::NotAvailable;
    if (!ad.Viewed) return CollectAdRewardError::NotViewed;
    return ad.RewardCollected ? CollectAdRewardError::AlreadyCollected : CollectAdRewardError::None;
}

void AdsController::CollectAdReward(AdDesc& ad, ResourceChangeReason reason) {
    // Marked before the rewards are given, so handlers that run meanwhile already see it as
    // collected. It also means that the advert isn't touched after the loop, when a handler may
    // have replaced it.
    ad.RewardCollected = true;
    // A copy of the list, so that event handlers may replace the adverts.
    for (const RewardDesc& reward : BXList(ad.Rewards)) RewardFacade::TryApplyReward(*m_session, reward, reason);
}

// ---- The streak

AdDesc& AdsController::StreakAd(int32_t index) const {
    // Position 1 is element 0 of the list. With an empty list every index throws.
    if (index < 1 || index > Ads().StreakAds.Count()) throw base::ArgumentOutOfRangeException("index");
    return *Ads().StreakAds[index - 1];
}

void AdsController::WatchAdStreak(int32_t index) {
    WatchAd(StreakAd(index));
    // Watching, not collecting, unlocks the next advert. In a streak of five, watching number 2
    // makes number 3 available, and watching number 5 unlocks nothing.
    if (index < Ads().StreakAds.Count()) StreakAd(index + 1).Available = true;
    EventOnAdStreakUpdated.SafeInvoke();
}
void AdsController::CollectAdStreakReward(int32_t index) {
    CollectAdReward(StreakAd(index), ResourceChangeReason::AdStreak);
    EventOnAdStreakUpdated.SafeInvoke();
}

// ---- The offered advert

void AdsController::ViewOffer() { Ads().OfferViewed = true; }

std::optional<AdOffer> AdsController::GetAdOffer() const {
    const int64_t battles =
        m_session->VillageController->PlayerStatisticDesc.GetStatisticValue(StatisticsActionType::TotalBattles);
    // A player with exactly the minimum number of battles already gets the offer.
    if (battles < BalanceDesc().MinBattlesToShowOfferAd || Desc().OfferAd.RewardCollected) return {};
    // The second value is the time of the last update plus the balance's hours: an update at 10:00
    // with 4 hours gives 14:00.
    return AdOffer{Desc().OfferAd, Desc().LastOfferAdRewardUpdate.AddHours(BalanceDesc().OfferAdUpdateTime)};
}

void AdsController::WatchAdOffer() {
    WatchAd(Ads().OfferAd);
    EventOnAdOfferUpdated.SafeInvoke(Desc().OfferAd);
}
void AdsController::CollectAdOfferReward() {
    CollectAdReward(Ads().OfferAd, ResourceChangeReason::AdOffer);
    EventOnAdOfferUpdated.SafeInvoke(Desc().OfferAd);
}

// ---- Adverts of the store

void AdsController::ViewIap() {
    Ads().IapViewed = true;
    EventOnAdIapUpdated.SafeInvoke();
}

// Returns the first match in list order, or null. The list keeps ownership. Its elements are
// references, so even a const record yields an advert that can be changed, which WatchAdIap and
// CollectAdIapReward rely on.
template <class Match> static IapAdDesc* FirstIap(const AdsDesc& ads, Match match) {
    const auto* found = ads.IapAds.Find([&](const auto& ad) { return match(*ad); });
    return found ? found->Get() : nullptr;
}
static IapAdDesc* FirstIap(const AdsDesc& ads, IapAdType type) {
    return FirstIap(ads, [&](const IapAdDesc& ad) { return ad.Type == type; });
}

const IapAdDesc* AdsController::GetIapOfType(IapAdType type) const { return FirstIap(Desc(), type); }
const IapAdDesc* AdsController::GetNotCollectedIapOfType(IapAdType type) const {
    // Passes over collected adverts, so it can find a later one than GetIapOfType. If the first
    // Gold advert is collected and the second isn't, this returns the second.
    return FirstIap(Desc(), [&](const IapAdDesc& ad) { return ad.Type == type && !ad.RewardCollected; });
}
bool AdsController::HasIapOfType(IapAdType type) const {
    const IapAdDesc* ad = GetIapOfType(type);
    return ad && !ad->RewardCollected;
}

void AdsController::WatchAdIap(IapAdType type) {
    IapAdDesc* ad = FirstIap(Desc(), type);
    // Without such an advert nothing changes, so no event is raised either.
    if (!ad) return;
    WatchAd(*ad);
    EventOnAdIapUpdated.SafeInvoke();
}
void AdsController::CollectAdIapReward(IapAdType type) {
    IapAdDesc* ad = FirstIap(Desc(), type);
    if (!ad) return;
    CollectAdReward(*ad, ResourceChangeReason::AdIap);
    EventOnAdIapUpdated.SafeInvoke();
}

// ---- Additional league rewards, and speed-ups

void AdsController::TakeExtraLeagueReward(const LeagueRewardDesc& reward) {
    VillageController& village = *m_session->VillageController;
    village.ChangeResourceCount(ResourceType::Silver, reward.ExtraSilver, ResourceChangeReason::AdExtraLeagueReward);
    for (const MaterialDesc& material : reward.Materials)
        if (material.ExtraCount != 0)
            village.InventoryJunk->AddMaterials(material.Type, material.Quality, material.ExtraCount);
    for (const RuneDesc& rune : reward.Runes)
        if (rune.ExtraCount != 0) village.InventoryJunk->AddRunes(rune.Type, rune.ExtraCount.value_or(0));
    // Uses up one of the day's rewards. When the count goes from 1 to 0, CanTakeExtraLeagueReward
    // becomes false.
    Ads().DailyExtraLeagueRewards--;
}

AdsController::SpeedUpError AdsController::ValidateSpeedUp() const {
    // The daily limit is tested first, so OutOfDailyAds is the answer when both counters are 0.
    if (Desc().DailySpeedUpsCount == 0) return SpeedUpError::OutOfDailyAds;
    return Desc().InterBattleSpeedUsCount == 0 ? SpeedUpError::OutOfInterBattleAds : SpeedUpError::None;
}

void AdsController::ApplyProcessSpeedUp(VillageBuildingType buildingType, int32_t processId) {
    // Throws before anything is counted, so a wrong building costs no speed-up.
    if (buildingType != VillageBuildingType::Smithy) throw base::ArgumentOutOfRangeException("buildingType");
    m_session->VillageController->Smithy().ReduseProcessTime(processId,
                                                             BalanceDesc().SpeedUpProcess.EquipmentCraftBonus);
    CountSpeedUp();
}
void AdsController::ApplyUpgradeSpeedUp(VillageBuildingType buildingType) {
    auto& building = m_session->VillageController->VillageBuildingsController->GetBuilding(buildingType);
    if (building.IsUpgrading()) building.ReduceUpgradeTime(BalanceDesc().SpeedUpProcess.UpgradeBonus);
    CountSpeedUp();
}
// Each speed-up uses both allowances, so the smaller one decides. With 5 left for the day and 2
// between battles, two speed-ups leave 3 and 0, and ValidateSpeedUp then gives
// OutOfInterBattleAds.
void AdsController::CountSpeedUp() {
    Ads().InterBattleSpeedUsCount--;
    Ads().DailySpeedUpsCount--;
}
