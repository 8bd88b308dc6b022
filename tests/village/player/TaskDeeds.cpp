/*
 * Turns the current state of tasks, challenges and adverts into deeds that a simulated player can
 * do. For each deed, one function asks the controllers which options are open, and a second passes
 * the picked option on to the Host of the Place. Listing works on a const Place, so changes go
 * through the Host alone. The pairs meet in a constexpr table, where Try takes both functions as
 * template arguments.
 */
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/contests/ChallengeController.h"
#include "village/player/Deeds.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/AdsController.h"

// Actions with tasks, challenges and adverts.

namespace {

// A task from any of the three maps ends up in one list of plain IDs, so TakeReward needn't know
// which map it came from.
BXList<int32_t> DoneTasks(const Place& place) {
    const TaskController& tasks = *place.Session.TaskController;
    BXList<int32_t> done;
    // One string serves all the calls; its content is never read, as the bool decides.
    std::string error;
    for (const auto* all : {&tasks.GeneralTasks(), &tasks.NotificationTask(), &tasks.DailyTasks()})
        for (const auto& [id, task] : *all)
            if (tasks.CanTakeTaskReward(id, error)) done.Add(id);
    return done;
}
void TakeReward(Place& place, int32_t task) { place.Host.TakeTaskReward(task); }

// Only daily tasks are candidates, and CanChangeDailyTask has the last word on each.
BXList<int32_t> TasksToExchange(const Place& place) {
    const TaskController& tasks = *place.Session.TaskController;
    return tasks.DailyTasks().Keys().FindAll([&](int32_t task) { return tasks.CanChangeDailyTask(task); });
}
void ExchangeTask(Place& place, int32_t task) { place.Host.ExchangeDailyTask(task); }

// The constant true means that training is on offer whatever the state of the village.
BXList<Once> Training(const Place&) { return OnlyIf(true); }
void Train(Place& place, Once) { place.Host.Train(); }

BXList<int32_t> ChallengesToJoin(const Place& place) {
    const ChallengeController& challenges = *place.Session.ChallengeController;
    // The comparison with Success leaves out a challenge whatever the reason for the refusal.
    return challenges.Challenges().Keys().FindAll(
        [&](int32_t id) { return challenges.CanJoin(id) == ChallengeJoiningResult::Success; });
}
void JoinChallenge(Place& place, int32_t challenge) { place.Host.JoinChallenge(challenge); }

// ---- Adverts

/// Adverts are numbered from 1.
BXList<int32_t> Adverts(const Place& place) {
    const auto& streak = place.Session.AdsController->Desc().StreakAds;
    BXList<int32_t> numbers;
    // Adding 1 turns the position into the advert's number, so position 0 becomes advert 1, which
    // is what WatchAdvert passes on.
    for (int32_t i = 0; i < streak.Count(); ++i)
        if (AdsController::ValidateAdToWatch(*streak[i]) == AdsController::WatchAdError::None) numbers.Add(i + 1);
    return numbers;
}
void WatchAdvert(Place& place, int32_t number) { place.Host.WatchAdvert(number); }

// Buildings and smiths share this one condition; while it fails, neither kind can be hastened.
bool CanHasten(const Place& place) {
    return place.Session.AdsController->ValidateSpeedUp() == AdsController::SpeedUpError::None;
}
BXList<base::Ref<VillageBuilding>> BuildingsToHasten(const Place& place) {
    // IsUpgrading comes first, so the advert check runs only for buildings with work in progress.
    return ValuesOf(place.Owner.VillageBuildingsController->Buildings(),
                    [&](const VillageBuilding& building) { return building.IsUpgrading() && CanHasten(place); });
}
void HastenBuilding(Place& place, const base::Ref<VillageBuilding>& building) { place.Host.HastenBuilding(*building); }
BXList<int32_t> SmithsToHasten(const Place& place) {
    return place.Owner.Smithy().Processes().Keys().FindAll(
        [&](int32_t smith) { return CanHasten(place) && place.Owner.Smithy().Processes()[smith]->IsRunning(); });
}
// The number is a key of Smithy().Processes(), as listed by SmithsToHasten.
void HastenSmith(Place& place, int32_t process) { place.Host.HastenSmith(process); }

constexpr Deed TaskTable[] = {
    {"take a reward", Try<DoneTasks, TakeReward>},
    {"exchange a task", Try<TasksToExchange, ExchangeTask>},
    {"train", Try<Training, Train>},
    {"join a challenge", Try<ChallengesToJoin, JoinChallenge>},
    {"watch an advert", Try<Adverts, WatchAdvert>},
    {"watch an advert for a building", Try<BuildingsToHasten, HastenBuilding>},
    {"watch an advert for a smith", Try<SmithsToHasten, HastenSmith>},
};

}

// Callers get a view of the static table, not a copy, so there is nothing to free.
std::span<const Deed> TaskDeeds() { return TaskTable; }
