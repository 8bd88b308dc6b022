#include "village/session/OwnCopy.h"
#include "village/tasks/Task.h"

namespace Tasks {
namespace {

struct Kind {
    ZR_Core::TaskType Type;
    base::Ref<Task> (*Make)(const TaskProgressDesc& progress, const BalanceRecord<TaskDesc>& desc);
};
template <class T> base::Ref<Task> Make(const TaskProgressDesc& progress, const BalanceRecord<TaskDesc>& desc) {
    return base::Make<T>(progress, desc);
}

using enum ZR_Core::TaskType;
/// What each type does. Its settings stand in game/data/balance/TaskSettings.cpp.
constexpr Kind Kinds[] = {
    {None, Make<Task>},
    {GeneralTaskPlayBattles, Make<Task>},
    {GeneralTaskHireCharaters, Make<Task>},
    {GeneralTaskUpgradeCharaters, Make<Task>},
    {GeneralTaskUpgradeBuilding, Make<Task>},
    {GeneralTaskWinBattles, Make<Task>},
    {GeneralTaskDestroyDrakkars, Make<Task>},
    {GeneralTaskUpgradePlayer, Make<Task>},
    {GeneralTaskSmithing, Make<Task>},
    {GeneralTaskTiedMail, Make<Task>},
    {GeneralTaskPlayTrainingBattles, Make<Task>},
    {GeneralTaskConnectSocialNetwork, Make<Task>},
    {GeneralTaskTakeTrophies, Make<Task>},
    {GeneralTaskComeIntoGame, Make<Task>},
    {GeneralTaskWinMoreBattles, Make<Task>},
    {GeneralTaskInviteSocialFriends, Make<Task>},
    {GeneralTaskChangeName, Make<Task>},
    {GeneralTaskChallengeSeasonTopN, Make<Task>},
    {GeneralTaskPlayMoreBattles, Make<Task>},
    {GeneralTaskHireCharacterType, Make<Task>},
    {RepeatableTaskAdvertisementView, Make<Task>},
    {TimeLimitedCompliteOther, Make<Task>},
    {TimeLimitedDestroyDrakkars, Make<Task>},
    {TimeLimitedKillsCharactersWithTorch, Make<Task>},
    {TimeLimitedKillsPlayers, Make<Task>},
    {TimeLimitedWinWithOneCharacter, Make<Task>},
    {TimeLimitedSuperWin, Make<Task>},
    {TimeLimitedYule, Make<Task>},
    {DailyTaskPlayBattles, Make<Task>},
    {DailyTaskWinBattles, Make<Task>},
    {DailyTaskWinsBattlesConsecutive, Make<Task>},
    {DailyTaskWinBattlesWithoutScoringAPoint, Make<Task>},
    {DailyTaskKills, Make<Task>},
    {DailyTaskAssistKills, Make<Task>},
    {DailyTaskTakeDamage, Make<Task>},
    {DailyTaskDestroyDrakkars, Make<Task>},
    {DailyTaskRobBuilding, Make<Task>},
    {DailyTaskTakeResources, Make<Task>},
    {DailyTaskTakeMaterials, Make<Task>},
    {DailyTaskTakeRunes, Make<Task>},
    {DailyTaskUseGlyphs, Make<Task>},
    {DailyTaskUseAbilities, Make<Task>},
    {DailyTaskTakeValor, Make<Task>},
    {DailyTaskMetersMoved, Make<Task>},
    {DailyTaskKilledLancelots, Make<Task>},
    {DailyTaskLootGoldBags, Make<Task>},
    {DailyTaskLootSilverBags, Make<Task>},
    {DailyTaskDestroyGates, Make<Task>},
    {DailyTaskFireplacesIgnited, Make<Task>},
    {DailyTaskKillsCharactersWithTorch, Make<Task>},
    {DailyTaskKillsWithoutAsist, Make<Task>},
    {DailyTaskFirstInTeam, Make<Task>},
    {DailyTaskKillsByOneCharacters, Make<Task>},
    {DailyTaskKillsPerMinute, Make<Task>},
    {DailyTaskBuildingsRobbedByOneCharacters, Make<Task>},
    {DailyTaskBuildingsRobbedPerMinute, Make<Task>},
    {DailyTaskDeathsPerBattle, Make<Task>},
    {DailyTaskUpgradeCharacters, Make<Task>},
    {DailyTaskUseSpecificGlyphs, Make<Task>},
    {DailyTaskMetascore, Make<Task>},
    {NotificationTaskUpgradePlayer, Make<Task>},
};

}

base::Ref<Task> Task::CreateTask(const TaskProgressDesc& progress, const BalanceRecord<TaskDesc>& desc) {
    const auto* kind = std::ranges::find(Kinds, desc->TaskType(), &Kind::Type);
    if (kind == std::end(Kinds))
        throw base::NotImplementedException("Unknown TaskType " + base::EnumText(desc->TaskType()));
    return kind->Make(OwnCopy(progress), desc);
}

}
