#include "client/village/BattlePassControllerClient.h"

#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "village/session/GameTime.h"

using namespace ZR_MultiplayerCore;
using BX::Network::CmdDesc;
using Duskel::Async::Task;
using ZR_Core::BattlePassLevelDesc;
using Controller = BattlePassControllerClient;

const ZR_Core::BattlePassBalanceDesc& Controller::BalanceDesc() {
    return *ZR_Core::Managers::BalanceManager::Instance().BattlePass;
}

// ---- Time

int32_t Controller::SeasonNumber() const { return Session().SeasonController->SeasonNumber(); }
base::DateTime Controller::FinishSeasonTime() const { return Session().SeasonController->FinishSeasonTime; }
base::DateTime Controller::SafeFinishSeasonTime() const {
    const base::DateTime finish = FinishSeasonTime();
    return finish == base::DateTime() ? finish // it isn't known yet
                                      : finish.AddSeconds(-BalanceDesc().SafeEndSeason);
}
bool Controller::IsSafeEndSeasonTime() const { return SafeFinishSeasonTime() < GameTime(); }
base::TimeSpan Controller::TimeToSeasonEnd() const {
    return (IsSafeEndSeasonTime() ? FinishSeasonTime() : SafeFinishSeasonTime()) - GameTime();
}
base::TimeSpan Controller::TimeToUnlockNextLevel() const { return NextLevelUnlockTime - GameTime(); }

// ---- What the host tells

void Controller::Refresh(const ZR_Core::BattlePassCommandDesc& desc) {
    const int32_t formerSeason = std::exchange(SeasonID, desc.SeasonID);
    m_isPremium = desc.IsPremium;
    LastUnlockedLevel = desc.LastUnlockedLevel;
    NextLevelUnlockTime = desc.NextLevelUnlockTime;
    LastOpenLevel = desc.LastOpenLevel;
    Medals = desc.Medals;
    Cache = desc.Cache;
    PrevSeasonCache = desc.PrevSeasonCache;
    Levels = desc.Levels;
    if (SeasonID != formerSeason) VillageSessionClient::Show(EventOnSeasonRefresh);
    VillageSessionClient::Show(EventOnRefresh);

    m_token.RefreshToken();
    const Token token = m_token.Token();
    WaiterBehaviour::BeginWait(TimeToUnlockNextLevel(), token, [this, token] { return Load(token); });
    WaiterBehaviour::BeginWait(TimeToSeasonEnd(), token, [this]() -> Task<> {
        VillageSessionClient::Show(EventOnRefresh);
        return {};
    });
}

void Controller::AddMedals(int32_t count, MedalsGainReason) {
    Medals += count;
    Duskel::Async::Ignore(Get(m_token.Token()));
}

// ---- Levels

BattlePassError Controller::CanOpenNextLevelByResources() const {
    if (!Session().VillageController->HasResourceCount(OpenLevelResourceType(), OpenLevelCost()))
        return BattlePassError::NotEnoughResources;
    return LastOpenLevel < LastUnlockedLevel ? BattlePassError::NoError : BattlePassError::LevelLocked;
}

Task<> Controller::OpenNextLevelByResources(Token token) {
    const auto answer = co_await Session().RequestAsync(CmdDesc::Get<CmdBattlePassOpenNextLevelDesc>(), token);
    Session().VillageController->ChangeResourceCountClient(OpenLevelResourceType(), -OpenLevelCost(),
                                                           ResourceChangeReason::BattlePassOpenLevel);
    LastOpenLevel = answer->LastOpenLevel;
    VillageSessionClient::Show(EventOnRefresh);
}

Task<> Controller::TakePrevSeasonCaches(Token token) {
    const auto answer = co_await Session().RequestAsync(CmdDesc::Get<CmdTakeBattlePassCacheDesc>(), token);
    Session().VillageController->ChangeResourceCount(answer->CacheResourceType, answer->CacheCount,
                                                     ResourceChangeReason::BattlePassTakeCache);
    PrevSeasonCache = 0;
}

// ---- Rewards

int32_t Controller::UncollectedRewardsCount() const {
    int32_t count = 0;
    for (const BattlePassLevelDesc& level : Levels)
        if (level.Level <= LastOpenLevel) count += !level.FreeRewardTaken + (IsPremium() && !level.PremiumRewardTaken);
    return count;
}

static auto MarkOf(bool isPremium) {
    return isPremium ? &BattlePassLevelDesc::PremiumRewardTaken : &BattlePassLevelDesc::FreeRewardTaken;
}

BattlePassError Controller::CanTakeReward(int32_t level, bool isPremium) const {
    if (isPremium && !IsPremium()) return BattlePassError::NoPremium;
    if (LastOpenLevel < level) return BattlePassError::LevelClosed;
    if (LastUnlockedLevel < level) return BattlePassError::LevelLocked;
    return Levels[level - 1].*MarkOf(isPremium) ? BattlePassError::AlreadyRewardTaken : BattlePassError::NoError;
}

Task<RewardApplyDesc> Controller::TakeFreeReward(int32_t level, bool applyInstantly, Token token) {
    return TakeReward(level, false, applyInstantly, RewardActivateDesc(Levels[level - 1].FreeReward->Type()),
                      std::move(token));
}
Task<RewardApplyDesc> Controller::TakePremiumReward(int32_t level, bool applyInstantly, Token token) {
    return TakeReward(level, true, applyInstantly, Activate(*Levels[level - 1].PremiumReward, "TakePremiumReward"),
                      std::move(token));
}
Task<RewardApplyDesc> Controller::TakePremiumRewardWithChoice(int32_t level, bool applyInstantly, int32_t selectedIndex,
                                                              Token token) {
    return TakeReward(level, true, applyInstantly,
                      ActivateChoice(*Levels[level - 1].PremiumReward, selectedIndex, "TakePremiumRewardWithChoice"),
                      std::move(token));
}
Task<RewardApplyDesc> Controller::TakeRewardWithChoice(int32_t level, bool isPremiumReward, bool applyInstantly,
                                                       int32_t selectedIndex, Token token) {
    const auto& levelDesc = Levels[level - 1];
    const RewardDesc& reward = isPremiumReward ? *levelDesc.PremiumReward : *levelDesc.FreeReward;
    return TakeReward(level, isPremiumReward, applyInstantly,
                      ActivateChoice(reward, selectedIndex, "TakeRewardWithChoice"), std::move(token));
}
Task<RewardApplyDesc> Controller::TakeReward(int32_t level, bool isPremiumReward, bool applyInstantly,
                                             RewardActivateDesc activation, Token token) {
    auto question = CmdDesc::Get<CmdTakeBattlePassRewardDesc>();
    question->Premium = isPremiumReward;
    question->Level = level;
    question->RewardActivateDesc = std::move(activation);
    return Take(
        std::move(question), [=, this]() -> bool& { return Levels[level - 1].*MarkOf(isPremiumReward); },
        applyInstantly, std::move(token));
}
