#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "game/balance/BalanceManager.h"
#include "tutorial/steps/Bases.h"
#include "village/session/TutorialController.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

/// Skips the tutorial screen unless the player gets an episode as the reward of the task that this lesson requires.
class ComicsRewardTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override {
        const int32_t task = PlayerTutorial().CurrentTutorialPackageDesc().RequiredTask;
        const auto& options = ZR_Core::Managers::BalanceManager::Instance().GetTaskDescByID(task)->RewardsWeight;
        const auto* const progress = PlayerTasks().GetProgressGeneralTask(task);
        const auto chosen = progress ? uint32_t(progress->WeightRewardIndex) : UINT32_MAX;
        return chosen >= options.size() || !Tasks::Task::IsComicsEpisodeInRewards(options[chosen].Rewards);
    }
    RECORD(ComicsRewardTutorialAction)
};
DESCRIBE(ComicsRewardTutorialAction, Base<InstantStep>)
