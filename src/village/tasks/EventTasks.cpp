#include "game/data/records/ChallengeRecords.h"
#include "village/buildings/VillageController.h"
#include "village/challenges/ChallengeController.h"
#include "village/session/VillageSessionBase.h"
#include "village/tasks/TaskController.h"
#include "village/tasks/TaskKinds.h"

// Tasks for special events and adverts, and notification tasks, which announce the player's new level.

namespace Tasks {
namespace {

// ---- Battles with one kind of hero

/// Returns the hero's count in a battle, or 0.
int32_t CountOf(const BXDictionary<CharacterViewType, int32_t>& counts, CharacterViewType hero) {
    const int32_t* count = counts.Find(hero);
    return count ? *count : 0;
}

/// `Count` returns how much a battle adds.
template <int32_t (*Count)(const PlayerBattleRewardDesc& battle, CharacterViewType hero)>
void CountInBattles(Task& task) {
    task.SubscribeTo(task.TaskController().EventBattleSettled, [&task](const PlayerBattleRewardDesc& battle) {
        task.AddScore(Count(battle, task.Settings<TimeLimitedBattleTaskSettings>().CharacterType));
    });
}
template <auto Counts> int32_t HeroStatistic(const PlayerBattleRewardDesc& battle, CharacterViewType hero) {
    return CountOf(battle.BattleStatistics.*Counts, hero);
}
int32_t WonWithOneHero(const PlayerBattleRewardDesc& battle, CharacterViewType hero) {
    const auto& used = battle.BattleStatistics.UsedCharacters;
    return battle.IsWon && used.Count() == 1 && used[0] == hero;
}
/// Lancelots are the knights among the NPCs.
int32_t WonSuperVictory(const PlayerBattleRewardDesc& battle, CharacterViewType hero) {
    const BattleStatisticsDesc& statistics = battle.BattleStatistics;
    return battle.IsWon && CountOf(statistics.GrailCollectedByCharacters, hero) == 1 &&
           CountOf(statistics.KillsLancelotsByCharacters, hero) == 3;
}

// ---- Others

/// Counts the others when they are completed. Their rewards may be claimed later, even during the next event.
void CompleteOthers(Task& task) {
    task.SubscribeTo(task.TaskController().EventTaskCompleted, [&task](const Task& other) {
        task.AddScore(task.Settings<CompleteOthersTaskSettings>().TasksIDs.Contains(other.ID()));
    });
}

/// Counts each of the event's challenges when the player has reached its highest guaranteed reward.
void CompleteYuleChallenges(Task& task) {
    task.SubscribeTo(task.Session().ChallengeController->EventChallengeResultUpdated,
                     [&task](const ChallengeDesc& challenge, const PersonalChallengeResultDesc& result) {
                         const SpecificChallengeType type = challenge.SpecificChallengeType();
                         auto& completed = task.ProgressSettings<YuleTaskProgress>().CompletedChallenges;
                         if (type == SpecificChallengeType::Default || completed.Contains(type)) return;
                         for (const auto& [score, rewards] : challenge.BalanceDesc().GuaranteedReward)
                             if (result.TotalScore < score) return;
                         completed.Add(type);
                         task.AddScore(1);
                     });
}

void WatchAdverts(Task& task) {
    task.SubscribeTo(task.Session().EventAdvertisementViewed, [&task](int32_t type) {
        task.AddScore(type == task.Settings<AdvertisementTaskSettings>().AdvertisementType);
    });
}

using enum ZR_Core::TaskType;
using Battle = BattleStatisticsDesc;
constexpr TaskTypeInfo EventTypeInfos[] = {
    {RepeatableTaskAdvertisementView, Tracks<WatchAdverts>},
    {TimeLimitedCompliteOther, Tracks<CompleteOthers>},
    {TimeLimitedDestroyDrakkars, Tracks<CountInBattles<HeroStatistic<&Battle::DrakarsBurnByCharacters>>>},
    {TimeLimitedKillsCharactersWithTorch,
     Tracks<CountInBattles<HeroStatistic<&Battle::KillsCharactersWithTorchByCharacters>>>},
    {TimeLimitedKillsPlayers, Tracks<CountInBattles<HeroStatistic<&Battle::KillsPlayersByCharacters>>>},
    {TimeLimitedWinWithOneCharacter, Tracks<CountInBattles<WonWithOneHero>>},
    {TimeLimitedSuperWin, Tracks<CountInBattles<WonSuperVictory>>},
    {TimeLimitedYule, Tracks<CompleteYuleChallenges>},
    {NotificationTaskUpgradePlayer, Tracks<TrackPlayerLevel>},
};

}

std::span<const TaskTypeInfo> EventTaskTypeInfos() { return EventTypeInfos; }

}
