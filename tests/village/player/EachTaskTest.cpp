#include "core/utils/RandomUtils.h"
#include "village/player/SimulatedVillage.h"
#include "village/session/InvitedSocialFriendsControllerBase.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

namespace {

using ZR_Core::TaskType;
using ZR_Core::Managers::BalanceManager;

using Records = std::map<TaskType, BalanceRecord<TaskDesc>>;

/// Returns the easiest task of each type in the balance, since the others only need more of the same. Leaves out the
/// tasks for Yule and for the best players of a season.
Records FindEasiestTasks() {
    Records easiest;
    const auto add = [&](const auto& records) {
        for (const auto& [id, desc] : records) {
            auto& easiestDesc = easiest[desc->TaskType()];
            if (!easiestDesc || desc->GoalScore < easiestDesc->GoalScore) easiestDesc = desc;
        }
    };
    const auto& balance = BalanceManager::Instance();
    add(balance.GeneralTaskDescs);
    for (const auto& [quality, records] : balance.DailyTaskDescs) add(records);
    easiest.erase(TaskType::GeneralTaskChallengeSeasonTopN);
    easiest.erase(TaskType::TimeLimitedYule);
    return easiest;
}

/// The simulated time begins around the start of the balance's timed events. The player gets enough money.
TEST(EachTask, CanBeCompleted) {
    BX::Core::RandomUtils::Seed(1);
    const TestVillage idleVillage; // installs the test's clock before MakeNewPlayer reads the date
    idleVillage.Environment->Clock.Advance(base::DateTime(2025, 1, 1) - idleVillage.Environment->UtcNow());
    SimulatedVillage simulation(SimulatedVillage::MakeNewPlayer());
    TestVillage& village = simulation.Village;

    std::vector<base::Ref<Tasks::Task>> tasks;
    for (const auto& [type, record] : FindEasiestTasks()) {
        const auto task =
            Tasks::Task::CreateTask(village.TaskController->CreateProgress(*record, /*premium*/ false), record);
        if (auto* const counting = dynamic_cast<Tasks::ITaskWithInitialScore*>(task.Get()))
            counting->SetInitialScore(simulation.Owner);
        if (auto* const progressTask = dynamic_cast<Tasks::IUpdatableProgressTask*>(task.Get()))
            progressTask->EventUpdateProgress +=
                [](Tasks::Task& updatedTask, int64_t score, bool) { updatedTask.SetCurrentScore(score); };
        task->Init(village, *village.TaskController);
        tasks.push_back(task);
    }

    // Other services report these.
    simulation.Owner.ConfirmEmail();
    village.AccountDesc.VKID = "7";
    village.SocialNetworkConnected();
    village.InvitedSocialFriendsController->SetInvitesCount(1);

    const auto endIfCompleted = [](const auto& task) {
        if (auto* const ticking = dynamic_cast<Tasks::ITickableTask*>(task.Get())) ticking->Tick();
        if (task->IsCompleted()) task->DeInit();
        return task->IsCompleted();
    };
    simulation.OnAction = [&] { std::erase_if(tasks, endIfCompleted); };
    for (int32_t day = 1; day <= 60 && !tasks.empty(); ++day) {
        simulation.Owner.ChangeResourceCount(ResourceType::Silver, 100'000, {});
        simulation.Owner.ChangeResourceCount(ResourceType::Premium, 10'000, {});
        simulation.PlayDay();
    }
    for (const auto& task : tasks) {
        ADD_FAILURE() << base::EnumText(task->TaskType()) << ": " << task->CurrentScore() << " of "
                      << task->GoalScore();
        task->DeInit();
    }
}

}
