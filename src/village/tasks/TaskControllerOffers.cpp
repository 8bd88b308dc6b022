#include "game/balance/BalanceManager.h"
#include "game/data/util/ZRRandomUtils.h"
#include "village/buildings/VillageController.h"
#include "village/challenges/ChallengePeriods.h"
#include "village/heroes/Arsenal.h"
#include "village/session/GameTime.h"
#include "village/session/SeasonControllers.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageSessionBase.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

#include <set>

// Selects new tasks.

using BX::Core::RandomUtils;
using Tasks::Task;
using ZR_Core::Managers::BalanceManager;

namespace {

template <class T> const T& SettingsOf(const TaskDesc& desc) { return static_cast<const T&>(*desc.AdditionalSettings); }

}

TaskProgressDesc TaskController::CreateProgress(const TaskDesc& desc, bool premium) const {
    TaskProgressDesc progress;
    progress.DescID = desc.ID;
    progress.SetTaskType(desc.TaskType());
    progress.CurrentScore = 0;
    progress.Premium = premium;
    progress.WeightRewardIndex = Task::DrawReward(desc, HasEveryComicEpisode());
    progress.AdditionalSettings = Task::GenerateProgressDesc(desc.TaskType(), *m_session);
    Task::JoinTimedEvent(progress, desc, GameTime());
    return progress;
}

/// True if the required tutorials are finished, and the rewards of one group of required tasks are claimed. A task to
/// log in on a certain day only has to be completed: the next one may be for a day before the reward is claimed.
bool TaskController::AreRequirementsMet(const TaskDesc& desc,
                                        const BXDictionary<int32_t, TaskProgressDesc>& takenTasks) const {
    const auto& tutorials = m_session->TutorialController->TutorialData();
    const auto isFinished = [&](int32_t package) {
        const TutorialDataDesc* data = tutorials.Find(package); // null if the package is new to the player
        return data && data->CurrentScreenID == -1;
    };
    const auto isLoginCompleted = [&](int32_t id) {
        const auto* task = m_generalTasks.Find(id);
        return task && (*task)->TaskType() == ZR_Core::TaskType::GeneralTaskComeIntoGame && (*task)->IsCompleted();
    };
    const auto isDone = [&](int32_t task) { return takenTasks.ContainsKey(task) || isLoginCompleted(task); };
    return std::ranges::all_of(desc.RequiredTutorials, isFinished) &&
           (desc.RequiredTasks.empty() || desc.RequiredTasks.Exists([&](const BXList<int32_t>& group) {
               return std::ranges::all_of(group, isDone);
           }));
}

// ---- General tasks

/// Returns all tasks that precede those that the player has had. Some of them may be new in the balance, and players
/// don't go back for them.
static std::set<int32_t> PassedTasks(const TaskController& controller) {
    const auto& descs = BalanceManager::Instance().GeneralTaskDescs;
    BXList<int32_t> toVisit = descs.Keys().FindAll([&](int32_t id) {
        return controller.GeneralTasks().ContainsKey(id) || controller.IsGeneralTaskRewardTaken(id);
    });
    std::set<int32_t> passed;
    while (!toVisit.empty()) {
        const TaskDesc& desc = *descs[toVisit.Last()];
        toVisit.RemoveAt(toVisit.Count() - 1);
        if (desc.RequiredTasks.Count() != 1) continue; // it has no required tasks, or several alternatives
        for (const int32_t required : desc.RequiredTasks[0])
            if (passed.insert(required).second && descs.ContainsKey(required)) toVisit.Add(required);
    }
    return passed;
}

/// If `completed` is repeatable, the part of the score beyond its goal counts for its repetition.
void TaskController::CreateGeneralTasks(const Task* completed) {
    const auto passedTasks = PassedTasks(*this);
    const int64_t surplus = completed ? std::max<int64_t>(completed->CurrentScore() - completed->GoalScore(), 0) : 0;
    for (const auto& [id, desc] : BalanceManager::Instance().GeneralTaskDescs)
        if (!passedTasks.contains(id)) TryOffer(desc, completed && completed->ID() == id ? surplus : 0);
}

/// Returns false if the player can't have the task now. Only the host, which listens to EventCreateTask, creates it.
bool TaskController::TryOffer(const BalanceRecord<TaskDesc>& desc, int64_t score) {
    if (m_generalTasks.ContainsKey(desc->ID) || IsGeneralTaskRewardTaken(desc->ID) ||
        !AreRequirementsMet(*desc, m_takenGeneralTasks) || !Task::IsActive(*desc, GameTime()))
        return false;
    const bool isRepeatable = IsRepeatableGeneralTask(desc->TaskType());
    if (isRepeatable && !CanRepeat(*desc)) return false;
    if (!EventCreateTask) return true; // the client counts the repeat when the task arrives from the host
    if (isRepeatable) CountRepeat(desc);
    TaskProgressDesc progress = CreateProgress(*desc, /*premium*/ false);
    progress.CurrentScore = score;
    EventCreateTask.SafeInvoke(progress);
    return true;
}

/// Removes tasks whose event is over, even if the next event has already started.
void TaskController::RemoveExpiredTasks() {
    const base::DateTime now = GameTime();
    BXList<base::Ref<Task>> expiredTasks;
    for (const auto& [id, task] : m_generalTasks)
        if (!Task::IsOfCurrentEvent(task->Progress, *task->Desc, now)) expiredTasks.Add(task);
    for (const base::Ref<Task>& task : expiredTasks) {
        Expire(task);
        m_needsGeneralTasks = true;
    }
    const auto isFromPastEvent = [&](const auto& entry) {
        const auto* desc = IsTimeLimitedGeneralTask(entry.Value.TaskType())
                               ? BalanceManager::Instance().GeneralTaskDescs.Find(entry.Key)
                               : nullptr;
        return desc && !Task::IsOfCurrentEvent(entry.Value, **desc, now);
    };
    // A removal may invalidate the iterator, so each search starts from the beginning.
    for (auto entry = m_takenGeneralTasks.begin();
         (entry = std::ranges::find_if(m_takenGeneralTasks, isFromPastEvent)) != m_takenGeneralTasks.end();) {
        m_takenGeneralTasks.Remove(entry->Key);
        m_needsGeneralTasks = true;
    }
}

// ---- Repeatable tasks: a limited number in a period, which starts with the first task

void TaskController::Repeatable::Restart(base::DateTime now) {
    Info = {.Start = now, .Finish = AddPeriod(now, SettingsOf<RepeatableTaskSettings>(*Desc).Period, 1)};
}

/// The first task of a period isn't counted as a repeat.
bool TaskController::CanRepeat(const TaskDesc& desc) const {
    const int32_t maximum = SettingsOf<RepeatableTaskSettings>(desc).MaxCount;
    const auto* repeatable = m_repeatables.Find(desc.ID);
    return maximum > 0 && (!repeatable || repeatable->IsOver(GameTime()) || repeatable->Info.RepeatCount + 1 < maximum);
}

void TaskController::CountRepeat(const BalanceRecord<TaskDesc>& desc) {
    const base::DateTime now = GameTime();
    auto* repeatable = m_repeatables.Find(desc->ID);
    if (!repeatable) return m_repeatables.Add(desc->ID, {{}, desc}).Restart(now);
    if (repeatable->IsOver(now))
        repeatable->Restart(now);
    else
        repeatable->Info.RepeatCount++;
    EventRepeatableTaskUpdated.SafeInvoke(desc->ID);
}

/// When a period is over, the host gives the player the task again, which starts the next period. If the player can't
/// have the task now, the period starts without it. Otherwise, the client waits for the host's task.
void TaskController::RestartPeriods() {
    const base::DateTime now = GameTime();
    // The client doesn't listen to EventCreateTask. There, TryOffer only checks whether the player can have the task.
    const auto mustRestart = [&](const auto& entry) {
        return entry.Value.Desc && entry.Value.IsOver(now) && (EventCreateTask || !TryOffer(entry.Value.Desc));
    };
    while (const auto desc = m_repeatables.FindValue(mustRestart).Desc) {
        if (TryOffer(desc)) continue;
        m_repeatables[desc->ID].Restart(now);
        EventRepeatableTaskUpdated.SafeInvoke(desc->ID);
    }
}

// ---- Notifications. Client and host create them independently, so the results have to be the same.

void TaskController::CreateNotificationTasks() {
    for (const auto& [id, desc] : BalanceManager::Instance().NotificationTaskDescs) {
        if (m_notificationTasks.ContainsKey(id) || IsNotificationTaskRewardTaken(id) ||
            !AreRequirementsMet(*desc, m_takenNotificationTasks))
            continue;
        TaskProgressDesc progress = CreateProgress(*desc, /*premium*/ false);
        progress.WeightRewardIndex =
            Task::DrawDeterministicReward(*desc, HasEveryComicEpisode(), m_session->VillageController->AccountID);
        Add(Task::CreateTask(progress, desc));
    }
}

// ---- Daily tasks. Only the host selects them, because only it subscribes to EventDailyTasksUpdate.

int32_t TaskController::CurrentCountChangeDailyTask() const {
    return m_session->VillageController->CountChangeDailyTask;
}
base::DateTime TaskController::DailyTasksFinishTime() const {
    return m_session->VillageController->DailyTasksFinishTime;
}

bool TaskController::CanChangeDailyTask(int32_t taskId) const {
    const auto* task = m_dailyTasks.Find(taskId);
    return task && !(*task)->IsCompleted() &&
           (CurrentCountChangeDailyTask() > 0 || m_session->CanInfinitelyChangeTasks());
}

void TaskController::TickDailyTasks() {
    const bool isOver = !m_dailyTasks.empty() && DailyTasksFinishTime() < GameTime();
    const bool isNeeded = std::exchange(m_needsDailyTasks, false);
    if (isOver || isNeeded) {
        // With the premium battle pass, each task is replaced when its reward is claimed, instead of all tasks each
        // day. A new day only lets the player exchange tasks again.
        if (m_session->BattlePassController().IsPremium())
            EventDailyTasksUpdate.SafeInvoke({}, {}, /*updateChangeCounter*/ true);
        else
            RefreshAllDailyProgress();
    }
    const int32_t level = m_session->VillageController->Level();
    if (m_villageLevel >= level) return;
    OnLevelChanged();
    m_villageLevel = level;
}

const DailyTaskQualityDesc& TaskController::GetTaskQualityDesc(int32_t villageLevel, bool premium) {
    const GeneralSettingsDesc& settings = Rules();
    const auto& rows = premium ? settings.PremiumBattlePassTaskQuality : settings.DailyTaskQuality;
    for (size_t i = 0; i + 1 < rows.size(); ++i)
        if (rows[i + 1].VillageLevel > villageLevel) return rows[i];
    return rows.Last();
}

void TaskController::RefreshAllDailyProgress() {
    if (!EventDailyTasksUpdate) return;
    const int32_t level = m_session->VillageController->Level();
    const auto tasks = GenerateDailyTasks(GetTaskQualityDesc(level, /*premium*/ false).QualityTypes,
                                          GetTaskQualityDesc(level, /*premium*/ true).QualityTypes);
    EventDailyTasksUpdate.SafeInvoke(m_dailyTasks.Keys(), tasks, true);
}

void TaskController::RefreshRewardTakenDailyTasks() {
    if (!EventDailyTasksUpdate) return;
    BXList<int32_t> replacedTasks;
    Qualities normal, premium;
    for (const auto& [id, task] : m_dailyTasks) {
        if (!task->IsRewardTaken()) continue;
        replacedTasks.Add(id);
        (task->Progress.Premium ? premium : normal).Add(SettingsOf<DailyTaskSettings>(*task->Desc).Quality);
    }
    EventDailyTasksUpdate.SafeInvoke(replacedTasks, GenerateDailyTasks(normal, premium), false);
}

void TaskController::OnLevelChanged() {
    if (!EventDailyTasksUpdate) return;
    const auto getAddedQualities = [this](bool premium) {
        const auto& previous = GetTaskQualityDesc(m_villageLevel, premium).QualityTypes;
        const auto& current = GetTaskQualityDesc(m_session->VillageController->Level(), premium).QualityTypes;
        return current.size() > previous.size() ? current.GetRange(previous.size(), current.size() - previous.size())
                                                : Qualities();
    };
    const Qualities normal = getAddedQualities(false), premium = getAddedQualities(true);
    if (normal.empty() && premium.empty()) return;
    EventDailyTasksUpdate.SafeInvoke({}, GenerateDailyTasks(normal, premium), false);
}

void TaskController::ChangeDailyTask(int32_t taskID) {
    if (!EventDailyTasksUpdate || !m_session->BattlePassController().IsPremium()) return;
    EventDailyTasksUpdate.SafeInvoke({taskID}, {CreateDailyTaskForChange(taskID)}, false);
}

TaskProgressDesc TaskController::CreateDailyTaskForChange(int32_t idChange) const {
    const Task& task = *m_dailyTasks[idChange];
    const DailyTaskQualityType quality = SettingsOf<DailyTaskSettings>(*task.Desc).Quality;
    const int32_t id = GetRandomAvailableDailyTask(quality, {idChange});
    return CreateProgress(*BalanceManager::Instance().DailyTaskDescs[quality][id], task.Progress.Premium);
}

BXList<TaskProgressDesc> TaskController::GenerateDailyTasks(const Qualities& taskQualityTypes,
                                                            const Qualities& premiumTaskQualityTypes) const {
    BXList<TaskProgressDesc> tasks;
    BXList<int32_t> drawn;
    const auto draw = [&](const Qualities& qualities, bool premium) {
        for (const DailyTaskQualityType quality : qualities) {
            drawn.Add(GetRandomAvailableDailyTask(quality, drawn));
            tasks.Add(CreateProgress(*BalanceManager::Instance().DailyTaskDescs[quality][drawn.Last()], premium));
        }
    };
    draw(taskQualityTypes, false);
    draw(premiumTaskQualityTypes, true);
    return tasks;
}

int32_t TaskController::GetRandomAvailableDailyTask(DailyTaskQualityType quality,
                                                    const BXList<int32_t>& excludedTasks) const {
    // Tasks about making heroes stronger are only for players with at most two heroes of the maximum level.
    const bool canTrainHeroes = m_session->VillageController->Arsenal().CharactersCountWithMaxLevel() <= 2;
    const auto isSuitable = [&](const TaskDesc& desc) {
        const ZR_Core::TaskType type = desc.TaskType();
        const bool isAboutTraining =
            type == ZR_Core::TaskType::DailyTaskMetascore || type == ZR_Core::TaskType::DailyTaskUpgradeCharacters;
        return AreRequirementsMet(desc, m_takenGeneralTasks) && (canTrainHeroes || !isAboutTraining) &&
               SettingsOf<DailyTaskSettings>(desc).AvailableAtLevel <= m_session->VillageController->Level();
    };
    BXList<int32_t> unusedTasks, suitableTasks;
    for (const auto& [id, desc] : BalanceManager::Instance().DailyTaskDescs[quality]) {
        if (excludedTasks.Contains(id) || m_dailyTasks.ContainsKey(id)) continue;
        unusedTasks.Add(id);
        if (isSuitable(*desc)) suitableTasks.Add(id);
    }
    if (unusedTasks.empty())
        throw base::InvalidOperationException(base::Format(
            "Failed to generate random daily quest for quality: {0} All dailies already active!", quality));
    return RandomUtils::GetRandomElement(suitableTasks.empty() ? unusedTasks : suitableTasks);
}
