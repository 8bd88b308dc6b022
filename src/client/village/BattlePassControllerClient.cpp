/*
 * Keeps the client's copy of the battle pass and claims its rewards. Refresh replaces the whole
 * copy with the host's data, tells the screens and sets two timers, for the next level's unlocking
 * and for the season's end. The methods that spend or collect something send a request first and
 * change the copy only after the answer. The Take methods differ in how they build the activation,
 * and all end in TakeReward. Times are measured against GameTime.
 */
#include "client/village/BattlePassControllerClient.h"

#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "village/session/GameTime.h"

using namespace ZR_MultiplayerCore;
using BX::Network::CmdDesc;
using Duskel::Async::Task;
using ZR_Core::BattlePassLevelDesc;

const ZR_Core::BattlePassBalanceDesc& BattlePassControllerClient::BalanceDesc() {
    return *ZR_Core::Managers::BalanceManager::Instance().BattlePass;
}

// ---- Time

int32_t BattlePassControllerClient::SeasonNumber() const { return Session().SeasonController->SeasonNumber(); }
base::DateTime BattlePassControllerClient::FinishSeasonTime() const { return PlayerSeason().FinishSeasonTime; }
/// The season's end as players see it, a little before the real one. After it, they see when the next season starts.
base::DateTime BattlePassControllerClient::SafeFinishSeasonTime() const {
    const base::DateTime finish = FinishSeasonTime();
    // A default DateTime stands for an unknown end and is returned unshifted, so that callers can
    // still recognise it. Otherwise the margin is in seconds: with SafeEndSeason at 60, a season
    // that ends at 12:00:00 seems to end at 11:59:00.
    return finish == base::DateTime() ? finish // not known yet
                                      : finish.AddSeconds(-BalanceDesc().SafeEndSeason);
}
bool BattlePassControllerClient::IsSafeEndSeasonTime() const { return SafeFinishSeasonTime() < GameTime(); }
base::TimeSpan BattlePassControllerClient::TimeToSeasonEnd() const {
    // The target switches once the safe end has passed. With a real end at 12:00:00 and a margin
    // of 60 seconds, the result is one minute at 11:58:00 and 30 seconds at 11:59:30. After the
    // real end it is negative.
    return (IsSafeEndSeasonTime() ? FinishSeasonTime() : SafeFinishSeasonTime()) - GameTime();
}
base::TimeSpan BattlePassControllerClient::TimeToUnlockNextLevel() const { return NextLevelUnlockTime - GameTime(); }

// ---- Updates from the host

void BattlePassControllerClient::Refresh(const ZR_Core::BattlePassCommandDesc& desc) {
    // The old ID is kept for the comparison below, which has to wait until all fields are filled,
    // because listeners may read them. The first answer also counts as a new season, since
    // SeasonID goes from 0 to at least 1.
    const int32_t previousSeason = std::exchange(SeasonID, desc.SeasonID);
    m_isPremium = desc.IsPremium;
    LastUnlockedLevel = desc.LastUnlockedLevel;
    NextLevelUnlockTime = desc.NextLevelUnlockTime;
    LastOpenLevel = desc.LastOpenLevel;
    Medals = desc.Medals;
    Cache = desc.Cache;
    PrevSeasonCache = desc.PrevSeasonCache;
    Levels = desc.Levels;
    if (SeasonID != previousSeason) OnlineVillage::NotifyScreens(EventOnSeasonRefresh);
    OnlineVillage::NotifyScreens(EventOnRefresh);

    // Both waits below get the token issued here, not the one that the waits of an earlier Refresh
    // were given.
    m_token.RefreshToken();
    const Token token = m_token.Token();
    WaiterBehaviour::BeginWait(NextLevelUnlockTime, token, [this, token] { return Load(token); });
    // Before the safe end this sum is the safe end itself, and after it, the real end. The data
    // doesn't change at that moment. The screens are only told to read the times again, as
    // TimeToSeasonEnd now counts to another target.
    WaiterBehaviour::BeginWait(GameTime() + TimeToSeasonEnd(), token, [this]() -> Task<> {
        OnlineVillage::NotifyScreens(EventOnRefresh);
        return {};
    });
}

void BattlePassControllerClient::AddMedals(int32_t count, MedalsGainReason) {
    Medals += count;
    // The request is started but not awaited, so the caller goes on at once. It uses the current
    // token without renewing it, which leaves the timers from Refresh in place.
    Duskel::Async::Ignore(Get(m_token.Token()));
}

// ---- Levels

const VillageController& BattlePassControllerClient::Owner() const { return *Session().VillageController; }

Task<> BattlePassControllerClient::OpenNextLevelByResources(Token token) {
    // If the request throws, nothing below runs, so neither the resources nor the level change.
    const auto answer = co_await Session().RequestAsync(CmdDesc::Get<CmdBattlePassOpenNextLevelDesc>(), token);
    Session().VillageController->ChangeResourceCountClient(OpenLevelResourceType(), -OpenLevelCost(),
                                                           ResourceChangeReason::BattlePassOpenLevel);
    // The level is taken from the answer, not counted up here, so it matches the host's even if
    // medals have opened levels meanwhile.
    LastOpenLevel = answer->LastOpenLevel;
    OnlineVillage::NotifyScreens(EventOnRefresh);
}

Task<> BattlePassControllerClient::TakePrevSeasonCaches(Token token) {
    const auto answer = co_await Session().RequestAsync(CmdDesc::Get<CmdTakeBattlePassCacheDesc>(), token);
    Session().VillageController->ChangeResourceCount(answer->CacheResourceType, answer->CacheCount,
                                                     ResourceChangeReason::BattlePassTakeCache);
    // Zero makes HasResourcesInStashFromPreviousSeason false, and this has to happen before the
    // screens are notified.
    PrevSeasonCache = 0;
    OnlineVillage::NotifyScreens(EventOnRefresh);
}

// ---- Rewards

int32_t BattlePassControllerClient::UncollectedRewardsCount() const {
    int32_t count = 0;
    // An open level adds up to two. With LastOpenLevel at 3 and nothing taken, the count is 6 for
    // an owner of the premium pass and 3 for others.
    for (const BattlePassLevelDesc& level : Levels)
        if (level.Level <= LastOpenLevel) count += !level.FreeRewardTaken + (IsPremium() && !level.PremiumRewardTaken);
    return count;
}

// Returns a pointer to a member, so that the same choice serves for reading a flag here and for
// finding its address in TakeReward.
static auto TakenFlag(bool isPremium) {
    return isPremium ? &BattlePassLevelDesc::PremiumRewardTaken : &BattlePassLevelDesc::FreeRewardTaken;
}

bool BattlePassControllerClient::IsRewardTaken(int32_t level, bool isPremium) const {
    return Levels[level - 1].*TakenFlag(isPremium);
}

BXList<BattlePassControllerClient::ClaimableReward> BattlePassControllerClient::ClaimableRewards() const {
    BXList<ClaimableReward> claimable;
    // The list is ordered by level, with the free reward before the premium one. A level may lack
    // either reward, so the pointer is tested before it is dereferenced.
    for (const BattlePassLevelDesc& level : Levels)
        for (const bool isPremium : {false, true}) {
            const auto& reward = isPremium ? level.PremiumReward : level.FreeReward;
            if (reward && CanTakeReward(level.Level, isPremium) == BattlePassError::NoError)
                claimable.Add({level.Level, isPremium, *reward});
        }
    return claimable;
}

Task<RewardApplyDesc> BattlePassControllerClient::TakeFreeReward(int32_t level, bool applyInstantly, Token token) {
    // The reward is dereferenced before any request is made, so the level must exist and have a
    // free reward.
    return TakeReward(level, /*isPremiumReward*/ false, applyInstantly,
                      RewardActivateDesc(Levels[level - 1].FreeReward->Type()), std::move(token));
}
Task<RewardApplyDesc> BattlePassControllerClient::TakePremiumReward(int32_t level, bool applyInstantly, Token token) {
    return TakeReward(level, /*isPremiumReward*/ true, applyInstantly,
                      MakeActivation(*Levels[level - 1].PremiumReward, "TakePremiumReward"), std::move(token));
}
Task<RewardApplyDesc> BattlePassControllerClient::TakePremiumRewardWithChoice(int32_t level, bool applyInstantly,
                                                                              int32_t selectedIndex, Token token) {
    return TakeReward(
        level, /*isPremiumReward*/ true, applyInstantly,
        MakeChoiceActivation(*Levels[level - 1].PremiumReward, selectedIndex, "TakePremiumRewardWithChoice"),
        std::move(token));
}
Task<RewardApplyDesc> BattlePassControllerClient::TakeRewardWithChoice(int32_t level, bool isPremiumReward,
                                                                       bool applyInstantly, int32_t selectedIndex,
                                                                       Token token) {
    const auto& levelDesc = Levels[level - 1];
    const RewardDesc& reward = isPremiumReward ? *levelDesc.PremiumReward : *levelDesc.FreeReward;
    return TakeReward(level, isPremiumReward, applyInstantly,
                      MakeChoiceActivation(reward, selectedIndex, "TakeRewardWithChoice"), std::move(token));
}
Task<RewardApplyDesc> BattlePassControllerClient::TakeReward(int32_t level, bool isPremiumReward, bool applyInstantly,
                                                             RewardActivateDesc activation, Token token) {
    auto request = CmdDesc::Get<CmdTakeBattlePassRewardDesc>();
    request->Premium = isPremiumReward;
    request->Level = level;
    request->RewardActivateDesc = std::move(activation);
    // The flag is looked up when this function is called, not now, because Refresh can replace
    // Levels while the request is running and a pointer taken here would dangle. The season is
    // remembered too: if a claim for level 3 starts in season 4 and season 5 has arrived by then,
    // the result is null, and level 3 of the new season isn't marked as taken.
    const auto findTakenFlag = [=, this, season = SeasonID] {
        return season == SeasonID ? &(Levels[level - 1].*TakenFlag(isPremiumReward)) : nullptr;
    };
    return ClaimReward(std::move(request), findTakenFlag, applyInstantly, std::move(token));
}
