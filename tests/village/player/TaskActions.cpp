/*
 * Lets a simulated player claim rewards, train, join challenges and watch adverts by pairing
 * functions: the first of a pair lists what the village's controllers allow at this moment, the
 * second sends one chosen option to the context's Host. The listing functions take a const context
 * and leave the rules to the controllers. Try binds both functions of a pair as template
 * arguments, and the table of these pairs leaves the unnamed namespace only as a span.
 */
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/challenges/ChallengeController.h"
#include "village/player/PlayerActions.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/AdsController.h"

// Actions with tasks, challenges and adverts.

namespace {

// Searches three separate maps, because general, notification and daily tasks are stored apart,
// and returns the IDs in that order.
BXList<int32_t> CompletedTasks(const ActionContext& context) {
    const TaskController& tasks = *context.Session.TaskController;
    BXList<int32_t> completedTasks;
    // CanTakeTaskReward requires this text, but only its bool result is used.
    std::string error;
    // Pointers avoid copying the maps. The braced list needs one element type, so the three
    // accessors must return references to the same type of map.
    for (const auto* all : {&tasks.GeneralTasks(), &tasks.NotificationTask(), &tasks.DailyTasks()})
        for (const auto& [id, task] : *all)
            if (tasks.CanTakeTaskReward(id, error)) completedTasks.Add(id);
    return completedTasks;
}
void ClaimReward(ActionContext& context, int32_t task) { context.Host.ClaimTaskReward(task); }

BXList<int32_t> TasksToExchange(const ActionContext& context) {
    const TaskController& tasks = *context.Session.TaskController;
    return tasks.DailyTasks().Keys().FindAll([&](int32_t task) { return tasks.CanChangeDailyTask(task); });
}
void ExchangeTask(ActionContext& context, int32_t task) { context.Host.ExchangeDailyTask(task); }

// Training has no condition and nothing to choose, so the context stays unused.
BXList<SingleOption> TrainingOptions(const ActionContext&) { return SingleOptionIf(true); }
void Train(ActionContext& context, SingleOption) { context.Host.FinishTraining(); }

// CanJoin returns a result code, and anything but Success drops the challenge.
// TestHost::JoinChallenge pays without a check of its own, so the check belongs here.
BXList<int32_t> ChallengesToJoin(const ActionContext& context) {
    const ChallengeController& challenges = *context.Session.ChallengeController;
    return challenges.Challenges().Keys().FindAll(
        [&](int32_t id) { return challenges.CanJoin(id) == ChallengeJoiningResult::Success; });
}
void JoinChallenge(ActionContext& context, int32_t challenge) { context.Host.JoinChallenge(challenge); }

// ---- Adverts

/// Returns the adverts' numbers, which start at 1.
BXList<int32_t> AdvertsToWatch(const ActionContext& context) {
    const auto& streak = context.Session.AdsController->Desc().StreakAds;
    BXList<int32_t> numbers;
    // The index starts at 0 but the option at 1: if the middle one of three adverts is refused,
    // the result is 1 and 3.
    for (int32_t i = 0; i < streak.Count(); ++i)
        if (AdsController::ValidateAdToWatch(*streak[i]) == AdsController::WatchAdError::None) numbers.Add(i + 1);
    return numbers;
}
void WatchAdvert(ActionContext& context, int32_t number) { context.Host.WatchAdvert(number); }

// The answer depends on neither a building nor a smith, so a refusal empties both lists below.
bool CanSpeedUp(const ActionContext& context) {
    return context.Session.AdsController->ValidateSpeedUp() == AdsController::SpeedUpError::None;
}
BXList<base::Ref<VillageBuilding>> BuildingsToSpeedUp(const ActionContext& context) {
    return FindValues(context.Owner.VillageBuildingsController->Buildings(),
                      [&](const VillageBuilding& building) { return building.IsUpgrading() && CanSpeedUp(context); });
}
void SpeedUpUpgrade(ActionContext& context, const base::Ref<VillageBuilding>& building) {
    context.Host.SpeedUpUpgrade(*building);
}
BXList<int32_t> SmithsToSpeedUp(const ActionContext& context) {
    // The keys come from the same collection that is indexed here, so each lookup meets an
    // existing process.
    return context.Owner.Smithy().Processes().Keys().FindAll(
        [&](int32_t smith) { return CanSpeedUp(context) && context.Owner.Smithy().Processes()[smith]->IsRunning(); });
}
void SpeedUpForging(ActionContext& context, int32_t smith) { context.Host.SpeedUpForging(smith); }

// The option type must agree within a pair: CompletedTasks lists int32_t, and ClaimReward takes
// one.
constexpr PlayerAction TaskActionTable[] = {
    {"take a reward", Try<CompletedTasks, ClaimReward>},
    {"exchange a task", Try<TasksToExchange, ExchangeTask>},
    {"train", Try<TrainingOptions, Train>},
    {"join a challenge", Try<ChallengesToJoin, JoinChallenge>},
    {"watch an advert", Try<AdvertsToWatch, WatchAdvert>},
    {"watch an advert for a building", Try<BuildingsToSpeedUp, SpeedUpUpgrade>},
    {"watch an advert for a smith", Try<SmithsToSpeedUp, SpeedUpForging>},
};

}

// The table has static storage, so the span stays valid after the call.
std::span<const PlayerAction> TaskActions() { return TaskActionTable; }
