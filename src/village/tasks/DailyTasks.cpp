#include "game/balance/BalanceManager.h"
#include "game/effects/formulas/Metascore.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/VillageMetascore.h"
#include "village/items/InventoryEquip.h"
#include "village/session/VillageSessionBase.h"
#include "village/tasks/TaskController.h"
#include "village/tasks/TaskKinds.h"

// Daily tasks.

namespace Tasks {
namespace {

// ---- Statistics over all battles

/// Counts only what happens after the player has got the task.
class StatisticDailyTask final : public Task, public ITaskWithInitialScore {
public:
    using Value = int64_t (*)(const PlayerStatisticDesc& statistic, const Task& task);
    StatisticDailyTask(TaskProgressDesc progress, const BalanceRecord<TaskDesc>& desc, Value value)
        : Task(std::move(progress), desc), m_value(value) {}

    void SetInitialScore(::VillageController& villageController) override {
        StartValue() = m_value(villageController.PlayerStatisticDesc, *this);
    }
    void Init(VillageSessionBase& session, ::TaskController& taskController) override {
        Task::Init(session, taskController);
        SubscribeTo(VillageController().EventStatisticChanged,
                    [this](const PlayerStatisticDesc& statistic) { Update(statistic); });
        Update(VillageController().PlayerStatisticDesc);
    }

private:
    bool CountsStreak() const { return TaskType() == ZR_Core::TaskType::DailyTaskWinsBattlesConsecutive; }
    int64_t& StartValue() { return ProgressSettings<DailyTaskProgress>().LastStatisticScore; }
    void Update(const PlayerStatisticDesc& statistic) {
        if (CountsStreak() && IsCompleted()) return; // a later defeat doesn't take the reward away
        const int64_t value = m_value(statistic, *this);
        if (CountsStreak() && value < StartValue()) StartValue() = 0; // the winning streak has ended and starts again
        SetCurrentScore(value - StartValue());
    }

    const Value m_value;
};

template <StatisticsActionType Counter> int64_t Total(const PlayerStatisticDesc& statistic, const Task&) {
    return statistic.GetStatisticValue(Counter);
}
int64_t RobbedResources(const PlayerStatisticDesc& statistic, const Task& task) {
    const bool isGold = task.Settings<TakeResourcesTaskSettings>().ResourceType == ResourceType::Premium;
    return statistic.GetStatisticValue(isGold ? StatisticsActionType::TotalRobbedGold
                                              : StatisticsActionType::TotalRobbedSilver);
}
int64_t UsedSpecificGlyphs(const PlayerStatisticDesc& statistic, const Task& task) {
    const int32_t* used = statistic.StatisticsDesc.TotalUsedGlyphsByEffect.Find(
        task.ProgressSettings<SpecificGlyphsTaskProgress>().GlyphType);
    return used ? *used : 0;
}
template <StatisticDailyTask::Value Value> constexpr auto Counts = MakeTask<StatisticDailyTask, Value>;

// ---- The best single battle

template <int32_t BattleStatisticsDesc::*Count> void DoInOneBattle(Task& task) {
    task.SubscribeTo(task.TaskController().EventBattleSettled, [&task](const PlayerBattleRewardDesc& battle) {
        task.RaiseScoreTo(battle.BattleStatistics.*Count);
    });
}
/// The goal is the highest number of deaths that the player may have.
void WinWithFewDeaths(Task& task) {
    task.SubscribeTo(task.TaskController().EventBattleSettled, [&task](const PlayerBattleRewardDesc& battle) {
        if (battle.IsWon && battle.BattleStatistics.Deaths <= task.GoalScore()) task.RaiseScoreTo(task.GoalScore());
    });
}

// ---- Heroes and equipment

void TrainHeroes(Task& task) {
    const auto follow = [&task](CharacterDesc& hero, const auto&...) {
        task.SubscribeTo(hero.EventLevelIncreased, [&task](int32_t levels) { task.AddScore(levels); });
    };
    Arsenal& arsenal = task.VillageController().Arsenal();
    const auto followAll = [follow](const Arsenal::Heroes& heroes) {
        for (const auto& [id, hero] : heroes) follow(*hero);
    };
    followAll(arsenal.Characters());
    task.SubscribeTo(arsenal.EventCharacterAdded, follow);
    task.SubscribeTo(arsenal.EventEndBattleCharactersSync, followAll); // all heroes have new records
}

/// Counts how much stronger the player gets. The goal depends on the level that the smithy had at the start.
class MetascoreDailyTask final : public Task, public ITaskWithInitialScore {
public:
    using Task::Task;

    int32_t GoalScore() const override {
        return ProgressSettings<MetascoreTaskProgress>().SmithyLevel * Task::GoalScore();
    }
    void SetInitialScore(::VillageController& villageController) override {
        ProgressSettings<MetascoreTaskProgress>().LastStatisticScore = MetascoreOf(villageController);
    }
    void Init(VillageSessionBase& session, ::TaskController& taskController) override {
        Task::Init(session, taskController);
        const auto update = [this](const auto&...) { Update(); };
        InventoryEquip& items = *VillageController().InventoryEquip;
        SubscribeTo(items.EventItemEquipped, update);
        SubscribeTo(items.EventItemUnequipped, update);
        SubscribeTo(items.EventItemAdded, update);
        SubscribeTo(items.EventItemDestroyed, update);
        SubscribeTo(items.EventItemChanged, update);
        Arsenal& arsenal = VillageController().Arsenal();
        SubscribeTo(arsenal.EventCharactersChanged, update);
        SubscribeTo(arsenal.EventCharacterLevelIncreased, update);
    }

private:
    /// The metascore of all heroes with their equipment, and of all other items. Heroes on trial don't count.
    static int64_t MetascoreOf(const ::VillageController& village) {
        const auto isHired = [](const auto& hero) { return !hero->IsTrial(); };
        int64_t sum = ::MetascoreOf(village, village.Arsenal().Characters().Values().FindAll(isHired));
        const auto& recipes = ZR_Core::Managers::BalanceManager::Instance().AllRecipes;
        for (const auto& [id, item] : village.InventoryEquip->Inventory())
            if (const auto* recipe = recipes.Find(item->BalanceID)) // some cards give items without a recipe
                sum += CharacterMetascoreCalculator::GetRecipeMetascore(**recipe, item->MainMaterial);
        return sum;
    }
    /// Ignores decreases of the metascore.
    void Update() {
        const int64_t current = MetascoreOf(VillageController());
        const int64_t previous = std::exchange(ProgressSettings<MetascoreTaskProgress>().LastStatisticScore, current);
        AddScore(std::max<int64_t>(current - previous, 0));
    }
};

using enum ZR_Core::TaskType;
using enum StatisticsActionType;
using Battle = BattleStatisticsDesc;
constexpr TaskTypeInfo DailyTypeInfos[] = {
    {DailyTaskPlayBattles, Counts<Total<TotalBattles>>},
    {DailyTaskWinBattles, Counts<Total<TotalBattleWins>>},
    {DailyTaskWinsBattlesConsecutive, Counts<Total<TotalBattleWinsInARow>>},
    {DailyTaskWinBattlesWithoutScoringAPoint, Counts<Total<TotalBattleWinsToNil>>}, // without losing a ship
    {DailyTaskKills, Counts<Total<TotalKills>>},
    {DailyTaskAssistKills, Counts<Total<TotalHelpKills>>},
    {DailyTaskTakeDamage, Counts<Total<TotalMakeDamage>>}, // damage that the player deals
    {DailyTaskDestroyDrakkars, Counts<Total<TotalDrakarsBurns>>},
    {DailyTaskRobBuilding, Counts<Total<TotalRobbedBuildings>>},
    {DailyTaskTakeResources, Counts<RobbedResources>},
    {DailyTaskTakeMaterials, Counts<Total<TotalRobbedMaterials>>},
    {DailyTaskTakeRunes, Counts<Total<TotalRobbedRunes>>},
    {DailyTaskUseGlyphs, Counts<Total<TotalUsedGlyphs>>},
    {DailyTaskUseAbilities, Counts<Total<TotalUsedAbilities>>},
    {DailyTaskTakeValor, Counts<Total<TotalValorReceived>>},
    {DailyTaskMetersMoved, Counts<Total<TotalMetersMoved>>},
    {DailyTaskKilledLancelots, Counts<Total<TotalKilledLancelots>>}, // the knights among the NPCs
    {DailyTaskLootGoldBags, Counts<Total<TotalLootGoldBags>>},
    {DailyTaskLootSilverBags, Counts<Total<TotalLootSilverBags>>},
    {DailyTaskDestroyGates, Counts<Total<TotalDestroyGates>>},
    {DailyTaskFireplacesIgnited, Counts<Total<TotalFireplacesIgnited>>},
    {DailyTaskKillsCharactersWithTorch, Counts<Total<TotalKillsCharactersWithTorch>>},
    {DailyTaskKillsWithoutAsist, Counts<Total<TotalKillsWithoutAsist>>},
    {DailyTaskFirstInTeam, Counts<Total<TotalFirstInTeam>>},
    {DailyTaskKillsByOneCharacters, Tracks<DoInOneBattle<&Battle::KillsByOneCharacters>>},
    {DailyTaskKillsPerMinute, Tracks<DoInOneBattle<&Battle::KillsPerMinute>>},
    {DailyTaskBuildingsRobbedByOneCharacters, Tracks<DoInOneBattle<&Battle::BuildingsByOneCharacters>>},
    {DailyTaskBuildingsRobbedPerMinute, Tracks<DoInOneBattle<&Battle::BuildingsPerMinute>>},
    {DailyTaskDeathsPerBattle, Tracks<WinWithFewDeaths>},
    {DailyTaskUpgradeCharacters, Tracks<TrainHeroes>},
    {DailyTaskUseSpecificGlyphs, Counts<UsedSpecificGlyphs>},
    {DailyTaskMetascore, MakeTask<MetascoreDailyTask>},
};

}

std::span<const TaskTypeInfo> DailyTaskTypeInfos() { return DailyTypeInfos; }

}
