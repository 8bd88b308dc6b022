/*
 * Keeps a player's season, battle pass and league records in step with the calendar.
 * HostSeason::Tick compares the stored season number with the one computed from game time, begins
 * or restores a season when they differ, and then unlocks the battle pass levels that are due.
 * ClaimAllRewards works on the current records, so it has to run before a tick that replaces them.
 * Each of the three controllers holds its state in a Desc, which Init loads and Pack writes back.
 * One further season is kept in m_previous, so that a corrected clock can bring it back.
 */
#include "servers/village/HostSeason.h"

#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "village/buildings/VillageController.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/Amounts.h"
#include "village/session/GameTime.h"
#include "village/session/VillageSessionBase.h"

namespace GameServers {

DESCRIBE(SeasonProgress, Season, BattlePass, League)

using base::DateTime;
using ZR_Core::Managers::BalanceManager;

namespace {
DateTime FirstStart() { return BalanceManager::Instance().SeasonBalanceDesc->FirstSeasonStartTime; }
/// Seasons are counted from 1.
DateTime StartOf(int32_t season) { return FirstStart().AddMonths(season - 1); }
// Counts the calendar months since the first start, and adds one if the season that starts in this
// month has begun. If the first season began on 15 March, 10 May is two months later, but the
// season of 15 May is still ahead, so the result is 2. On 20 May it is 3. Times before the first
// start count as season 1.
int32_t SeasonAt(DateTime time) {
    const DateTime first = FirstStart();
    const int32_t months = (time.Year() - first.Year()) * 12 + time.Month() - first.Month();
    return std::max(1, months + (StartOf(months + 1) > time ? 0 : 1));
}
const BattlePassBalanceDesc& Passes() { return *BalanceManager::Instance().BattlePass; }
}

// ---- Battle pass

const BattlePassSeasonBalanceDesc& HostBattlePass::Balance() const { return Passes().Seasons[Desc.SeasonID - 1]; }

int32_t HostBattlePass::BattleVictoryMedalCount() const { return Passes().BattleVictoryMedalCount; }

// With 12 passes, season 12 gives 12 and season 13 gives 1 again. IDs start at 1, which leaves 0
// for a record whose battle pass hasn't begun.
int32_t HostBattlePass::IdFor(int32_t season) { return (season - 1) % Passes().Seasons.Count() + 1; }

/// The stash of a season can only be claimed in the next one.
static void TransferStash(BattlePassDesc& last, BattlePassDesc& next) {
    // Without a battle pass there is no balance entry from which to read the resource type below.
    if (last.SeasonID == 0) return;
    // Empties the old stash while moving it, so that it can't be claimed from both records. A
    // value already in PrevSeasonCache is overwritten.
    next.PrevSeasonCache = std::exchange(last.Cache, 0);
    // The type comes from the old pass, since the new one may fill its stash with another
    // resource.
    next.PrevSeasonCacheResourceType = Passes().Seasons[last.SeasonID - 1].MaxResourcesInCache.Type;
}

// Replaces the whole record, and carries over only the stash. The exchange has set the new
// SeasonID by the time Balance() is called, so the loop counts the levels of the new pass.
void HostBattlePass::Begin(int32_t season) {
    BattlePassDesc last = std::exchange(
        Desc, {.SeasonID = IdFor(season), .MaxStartedSeasonID = std::min(season, Passes().Seasons.Count())});
    TransferStash(last, Desc);
    // Both lists need an entry for each level, as IsRewardTaken and ForClient index them without
    // checking their size.
    for (int32_t i = 0; i < Balance().Levels.Count(); ++i) {
        Desc.FreeLevelsRewardTaken.Add(false);
        Desc.PremiumLevelsRewardTaken.Add(false);
    }
}

// Recounts from the start of the season on each call, so days without a call are made up for. One
// level is available at once. If the season starts on a Friday and Mondays unlock 2 levels, the
// first Monday raises the count from 1 to 3.
void HostBattlePass::UnlockLevels(DateTime seasonStart, DateTime seasonEnd) {
    const DateTime now = GameTime();
    const int32_t levels = Balance().Levels.Count();
    int32_t unlocked = 1;
    DateTime next = seasonStart.AddDays(1);
    for (; next < seasonEnd && unlocked < levels; next = next.AddDays(1)) {
        const int32_t* newLevels = Passes().CountUnlockLevels.Find(next.DayOfWeek());
        // This check has to come before that of the date. Days without new levels are skipped even
        // in the future, so the loop stops at the day of the next unlock and not simply at
        // tomorrow.
        if (!newLevels || *newLevels == 0) continue;
        if (next > now) break;
        unlocked = std::min(levels, unlocked + *newLevels);
    }
    Desc.NextLevelUnlockTime = unlocked < levels ? next : seasonEnd;
    // Medals may have been waiting for these levels, so they are spent as soon as the count
    // changes.
    if (std::exchange(Desc.LastUnlockedLevel, unlocked) != unlocked) OpenLevels();
}

void HostBattlePass::AddMedals(int32_t count, MedalsGainReason) {
    Desc.Medals = SaturatingAdd(Desc.Medals, count);
    // OpenLevels needs a valid SeasonID to find the balance, so until a battle pass begins, medals
    // are only counted.
    if (Desc.SeasonID > 0) OpenLevels();
}

// Spends medals on one level after another, up to the last unlocked one. Medals beyond that stay
// in the record until UnlockLevels calls again.
void HostBattlePass::OpenLevels() {
    while (Desc.LastOpenLevel < Desc.LastUnlockedLevel && Desc.Medals >= Passes().OpenLevelMedalCost) {
        Desc.Medals -= Passes().OpenLevelMedalCost;
        ++Desc.LastOpenLevel;
    }
    if (Desc.LastOpenLevel < Balance().Levels.Count()) return;
    const int32_t cost = Passes().OpenLevelMedalCost;
    // At a cost of 10 medals and a gain of 5 for each payment, 37 medals add 15 to the stash and
    // leave 7. The product has 64 bits, so it can't overflow before it is capped.
    const int64_t stashGain = int64_t{Desc.Medals / cost} * Balance().CacheFromMedalCount;
    Desc.Medals %= cost;
    Desc.Cache = static_cast<int32_t>(std::min<int64_t>(Desc.Cache + stashGain, Balance().MaxResourcesInCache.Count));
}

const VillageController& HostBattlePass::Owner() const { return *m_session.VillageController; }
bool HostBattlePass::IsRewardTaken(int32_t level, bool isPremium) const {
    return (isPremium ? Desc.PremiumLevelsRewardTaken : Desc.FreeLevelsRewardTaken)[level - 1];
}
// Doesn't check whether the level is open or already claimed. Callers ask CanTakeReward first, as
// ClaimAllRewards does. Levels count from 1, the lists from 0.
RewardDesc HostBattlePass::TakeReward(int32_t level, bool isPremium) {
    (isPremium ? Desc.PremiumLevelsRewardTaken : Desc.FreeLevelsRewardTaken)[level - 1] = true;
    const BattlePassLevelBalanceDesc& rewards = Balance().Levels[level - 1];
    return RewardFacade::ReplaceIfOwned(m_session, isPremium ? rewards.PremiumReward : rewards.FreeReward);
}

std::string HostBattlePass::NameOf(int32_t level, bool isPremium) const {
    return base::Format("Season {0}, level {1}{2}", Desc.SeasonID, level, isPremium ? ", Jarl's way" : "");
}

BattlePassCommandDesc HostBattlePass::ForClient(int32_t season, DateTime seasonEnd) const {
    BattlePassCommandDesc pass{.SeasonNumber = season,
                               .SeasonID = Desc.SeasonID,
                               .FinishSeasonTime = seasonEnd,
                               .IsPremium = Desc.IsPremium,
                               .LastUnlockedLevel = Desc.LastUnlockedLevel,
                               .NextLevelUnlockTime = Desc.NextLevelUnlockTime,
                               .LastOpenLevel = Desc.LastOpenLevel,
                               .Medals = Desc.Medals,
                               .Cache = Desc.Cache,
                               .PrevSeasonCache = Desc.PrevSeasonCache};
    for (const BattlePassLevelBalanceDesc& level : Balance().Levels) {
        const int32_t index = pass.Levels.Count();
        const bool isFreeTaken = Desc.FreeLevelsRewardTaken[index];
        const bool isPremiumTaken = Desc.PremiumLevelsRewardTaken[index];
        // A claimed reward is shown as the balance lists it. ReplaceIfOwned would otherwise look
        // at a village that may own the reward just because it was claimed.
        pass.Levels.Add(
            {.Quality = level.Quality,
             .Level = index + 1,
             .FreeReward = isFreeTaken ? level.FreeReward : RewardFacade::ReplaceIfOwned(m_session, level.FreeReward),
             .FreeRewardTaken = isFreeTaken,
             .PremiumReward =
                 isPremiumTaken ? level.PremiumReward : RewardFacade::ReplaceIfOwned(m_session, level.PremiumReward),
             .PremiumRewardTaken = isPremiumTaken});
    }
    return pass;
}

// ---- League

void HostLeague::SetTrophies(int32_t trophies) {
    Desc.Trophies = trophies;
    Desc.MaxTrophies = std::max(Desc.MaxTrophies, trophies);
    // The player's record is updated before the event, so that subscribers who read it find the
    // new trophies.
    m_session.PlayerDesc.LeagueDesc = Desc;
    EventTrophiesChanged.SafeInvoke();
}
int64_t HostLeague::TotalBattles() const {
    return m_session.VillageController->PlayerStatisticDesc.GetStatisticValue(StatisticsActionType::TotalBattles);
}

// Returns null for an unknown league, an index out of range and an entry without rewards, so
// callers needn't check these first.
const RewardDesc* HostLeague::FindReward(int32_t number, int32_t index) const {
    const auto league = BalanceManager::Instance().GetLeagueSettings(number);
    if (!league || index < 0 || index >= league->RewardsPerValue.Count()) return nullptr;
    const LeagueIntermediateReward& rewards = league->RewardsPerValue[index];
    return rewards.Rewards.empty() ? nullptr : &rewards.GetReward(m_session.SeasonController->SeasonNumber() - 1);
}

// SetRewardTaken extends a league's list only as far as needed, so a missing list or one that is
// too short means that the reward is still available.
bool HostLeague::IsTaken(int32_t league, int32_t index) const {
    const BXList<bool>* takenRewards = Desc.LeagueRewards.Find(league);
    return takenRewards && index < takenRewards->Count() && (*takenRewards)[index];
}
LeagueControllerBase::RewardState HostLeague::GetRewardState(int32_t number, int32_t index) const {
    if (!FindReward(number, index)) throw base::ArgumentOutOfRangeException("index");
    const auto league = BalanceManager::Instance().GetLeagueSettings(number);
    return {league->RewardsPerValue[index].Count, IsTaken(number, index)};
}
void HostLeague::SetRewardTaken(int32_t league, int32_t index) {
    // Fills gaps with false: claiming index 2 in an empty list gives false, false, true.
    BXList<bool>& takenRewards = Desc.LeagueRewards.GetOrAdd(league);
    while (takenRewards.Count() <= index) takenRewards.Add(false);
    takenRewards[index] = true;
}

std::string HostLeague::NameOf(int32_t league, int32_t index) const {
    return base::Format("League {0} of season {1}, reward {2}", league, m_session.SeasonController->SeasonNumber(),
                        index + 1);
}

void HostLeague::BeginSeason() {
    // This drops the trophies and their maximum too. HostSeason::Begin sets them again through
    // SetTrophies.
    const LeagueDesc last = std::exchange(Desc, {});
    for (const auto& league : BalanceManager::Instance().LeagueDesc->NewPlayerBattles)
        if (const auto* takenRewards = last.LeagueRewards.Find(league.Number))
            Desc.LeagueRewards.Add(league.Number, *takenRewards);
}

LeagueCommandDesc HostLeague::ForClient() const {
    LeagueCommandDesc clientDesc{.Trophies = Desc.Trophies, .MaxTrophies = Desc.MaxTrophies};
    const auto add = [&](const ILeagueSettings& league) {
        LeagueRewardsCommandDesc& rewards = clientDesc.LeagueRewards.Add({.LeagueNumber = league.Number});
        for (int32_t i = 0; i < league.RewardsPerValue.Count(); ++i)
            if (const RewardDesc* reward = FindReward(league.Number, i))
                rewards.Rewards.Add(
                    {.Value = league.RewardsPerValue[i].Count, .Reward = *reward, .Taken = IsTaken(league.Number, i)});
    };
    for (const auto& league : BalanceManager::Instance().LeagueDesc->NewPlayerBattles) add(league);
    for (const auto& league : BalanceManager::Instance().LeagueDesc->LeaguesSettings) add(league);
    return clientDesc;
}

// ---- Season

RewardDesc MoneyReward(ResourceType type, int32_t count) {
    const auto money = base::Make<ChangeResourceCountRewardDesc>();
    money->ResourceType = type;
    money->ResourceCount = count;
    return {RewardType::ChangeResourceCount, money};
}

HostSeason::HostSeason(VillageSessionBase& session, SeasonProgress& previous)
    : BattlePass(base::Make<HostBattlePass>(session)), League(base::Make<HostLeague>(session)), m_previous(previous) {
    // The base class gets the same two objects, so it shares their state with BattlePass and
    // League.
    BattlePassController = BattlePass;
    LeagueController = League;
}

void HostSeason::Init(VillageSessionBase& session, const BattlePassDesc& battlePass, const LeagueDesc& league,
                      const SeasonDesc& season) {
    SeasonControllerBase::Init(session, battlePass, league, season);
    BattlePass->Desc = battlePass;
    League->Desc = league;
    Desc = season;
}

int32_t HostSeason::CurrentNumber() { return SeasonAt(GameTime()); }
// Follows the stored season and not the clock, so it lies in the past when a season is over but
// hasn't been replaced yet.
base::DateTime HostSeason::End() const { return StartOf(Desc.Number + 1); }

void HostSeason::Tick() {
    const int32_t season = CurrentNumber();
    // Begin leaves Desc.Number equal to season, so the start and end passed to UnlockLevels below
    // belong to the same season.
    if (Desc.Number != season || BattlePass->Desc.SeasonID == 0) Begin(season);
    UnlockPremiumForJarls();
    BattlePass->UnlockLevels(StartOf(season), End());
}

// Marks each reward as claimed while collecting it, so a second call returns only what was earned
// in between. Rewards of NewPlayerBattles are left out, as their flags live on in the next season.
std::vector<std::pair<std::string, RewardDesc>> HostSeason::ClaimAllRewards() {
    if (CurrentNumber() > Desc.Number)
        BattlePass->UnlockLevels(StartOf(Desc.Number), End()); // including those of its last days
    std::vector<std::pair<std::string, RewardDesc>> rewards;
    BattlePassDesc& pass = BattlePass->Desc;
    if (const int32_t stash = std::exchange(pass.PrevSeasonCache, 0))
        rewards.emplace_back(base::Format("Season {0}, stash of the previous season", pass.SeasonID),
                             MoneyReward(pass.PrevSeasonCacheResourceType, stash));
    for (int32_t level = 1; level <= BattlePass->Desc.LastOpenLevel; ++level)
        for (const bool isPremium : {false, true})
            if (BattlePass->CanTakeReward(level, isPremium) == BattlePassError::NoError)
                rewards.emplace_back(BattlePass->NameOf(level, isPremium), BattlePass->TakeReward(level, isPremium));
    for (const auto& league : BalanceManager::Instance().LeagueDesc->LeaguesSettings)
        for (int32_t i = 0; i < league.RewardsPerValue.Count(); ++i) {
            const RewardDesc* reward = League->FindReward(league.Number, i);
            if (!reward || League->CanTakeReward(league.Number, i) != LeagueError::NoError) continue;
            rewards.emplace_back(League->NameOf(league.Number, i), *reward);
            League->SetRewardTaken(league.Number, i);
        }
    return rewards;
}

/// If the clock was wrong, the player may return to a season that has already begun, and continues it.
void HostSeason::Begin(int32_t season) {
    // Copied first, because both branches below overwrite the current records.
    SeasonProgress ending{Desc, BattlePass->Desc, League->Desc};
    // Suppose that the clock jumps from season 5 to 7 and is then corrected. Season 5 is restored,
    // and 7 is kept in m_previous. When season 6 begins, 7 must stay there, so 6 starts without
    // storing 5. When 7 really begins, it is restored, and takes over the stash of 6.
    const bool keepsFutureSeason = m_previous.Season.Number > season && ending.Season.Number < season;
    int32_t trophies = ending.League.Trophies;
    if (m_previous.Season.Number == season && m_previous.BattlePass.SeasonID != 0) {
        Desc = m_previous.Season;
        BattlePass->Desc = m_previous.BattlePass;
        League->Desc = m_previous.League;
        if (season > ending.Season.Number) TransferStash(ending.BattlePass, BattlePass->Desc);
        // The player keeps the higher count of the two seasons.
        trophies = std::max(trophies, m_previous.League.Trophies);
    } else {
        const bool isFirstSeason = ending.BattlePass.SeasonID == 0;
        // Trophies are reduced only when time moves forward from a season that was played, not
        // when the clock goes back.
        if (season > ending.Season.Number && !isFirstSeason)
            trophies = LeagueControllerBase::TrophiesAfterSeason(trophies);
        // RankAtEnd is called before the assignment, so Desc still holds the ending season at that
        // time.
        Desc = {.Number = season,
                .NewSeasonViewed = isFirstSeason, // it had begun before the player joined
                .PreviousPlaceInLegendaryLeagueAtSeasonEnd = isFirstSeason ? 0 : RankAtEnd()};
        BattlePass->Begin(season);
        ending.BattlePass.Cache = 0; // it was moved to the new season
        League->BeginSeason();
    }
    if (!keepsFutureSeason) m_previous = ending;
    // Comes last, since both branches have replaced the league record. It also copies the record
    // to the player's and notifies subscribers.
    League->SetTrophies(trophies);
}

void HostSeason::Pack(VillageDesc& desc) const {
    desc.SeasonDesc = Desc;
    desc.BattlePassDesc = BattlePass->Desc;
    desc.LeagueDesc = League->Desc;
}

void HostSeason::FillAnswer(ZR_MultiplayerCore::CmdGetSeasonAnswerDesc& answer) const {
    answer.SeasonNumber = Desc.Number;
    answer.FinishSeasonTime = End();
    answer.NewSeasonViewed = Desc.NewSeasonViewed;
    answer.PreviousSeasonPlace = Desc.PreviousPlaceInLegendaryLeagueAtSeasonEnd;
    answer.BattlePassCommandDesc = BattlePass->ForClient(Desc.Number, End());
    answer.LeagueCommandDesc = League->ForClient();
}

}
