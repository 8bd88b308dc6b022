#include "village/tasks/TaskController.h"

#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"
#include "logging/Logger.h"
#include "village/buildings/VillageController.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/Calendar.h"
#include "village/session/DeepCopy.h"
#include "village/session/GameTime.h"
#include "village/session/SeasonControllers.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageSessionBase.h"
#include "village/tasks/Task.h"

using Aldermoor::Logging::AotLog;
using Tasks::Task;
using ZR_Core::Managers::BalanceManager;

TaskController::TaskController() = default;
TaskController::~TaskController() = default;

// ---- From login to logout

void TaskController::Init(VillageSessionBase& session, const PlayerTasksDesc& tasksDesc) {
    m_session = &session;
    m_subscriptions.Add(session.VillageController->EventComicEpisodeOpened,
                        Method<&TaskController::OnComicEpisodeOpened>(this));
    m_subscriptions.Add(session.TutorialController->EventPackageFinished,
                        Method<&TaskController::OnTutorialPackageFinished>(this));
    for (const auto& [id, info] : tasksDesc.RepeatableGeneralTaskInfo) {
        const auto* desc = BalanceManager::Instance().GeneralTaskDescs.Find(id);
        m_repeatables.Add(id, {info, desc ? *desc : nullptr});
    }
    m_isStarting = true;
    for (const TaskProgressDesc& progress : tasksDesc.TasksProgress) Restore(progress);
    m_isStarting = false;
    m_needsGeneralTasks = true;
    CreateNotificationTasks();
    m_needsDailyTasks = m_dailyTasks.empty();
    m_villageLevel = session.VillageController->Level();
    ClaimHiddenRewards();
}

void TaskController::Restore(const TaskProgressDesc& stored) {
    TaskProgressDesc progress = DeepCopy(stored);
    const ZR_Core::TaskType type = progress.TaskType();
    if (const auto* desc = BalanceManager::Instance().GeneralTaskDescs.Find(progress.DescID))
        Task::JoinTimedEvent(progress, **desc, GameTime()); // older villages don't store the event
    if (progress.RewardTaken && IsGeneralTask(type)) {
        m_takenGeneralTasks.Add(progress.DescID, progress);
    } else if (progress.RewardTaken && IsNotificationTask(type)) {
        m_takenNotificationTasks.Add(progress.DescID, progress);
    } else if (IsGeneralTask(type) || IsNotificationTask(type) || IsDailyTask(type)) {
        base::Ref<Task> task;
        try {
            task = Task::CreateTask(progress);
            Add(task);
        } catch (const base::Exception&) { // something is missing from the balance
            AotLog::Warning(std::current_exception(),
                            "The task {ID} can't be loaded. It is kept in case a later balance supports it.",
                            progress.DescID);
            if (task) RemoveFromLists(*task);
            m_unknownTasks.Add(progress);
        }
    }
}

void TaskController::DeInit() {
    for (TasksById* tasks : {&m_generalTasks, &m_notificationTasks, &m_dailyTasks}) {
        const auto removed = tasks->Values();
        for (size_t i = removed.size(); i-- > 0;) Remove(removed[i]);
    }
    m_takenGeneralTasks.Clear();
    m_takenNotificationTasks.Clear();
    m_unknownTasks.Clear();
    m_repeatables.Clear();
    m_tickingTasks.Clear();
    m_subscriptions.Clear();
    m_session = nullptr;
}

PlayerTasksDesc TaskController::Pack() const {
    PlayerTasksDesc desc;
    desc.AccountID = m_session->VillageController->AccountID;
    const auto addAll = [&](const TasksById& tasks) {
        for (const auto& [id, task] : tasks) desc.TasksProgress.Add(DeepCopy(task->Progress));
    };
    addAll(m_generalTasks);
    addAll(m_notificationTasks);
    desc.TasksProgress.AddRange(m_takenGeneralTasks.Values());
    desc.TasksProgress.AddRange(m_takenNotificationTasks.Values());
    addAll(m_dailyTasks);
    desc.TasksProgress.AddRange(m_unknownTasks);
    for (const auto& [id, repeatable] : m_repeatables) desc.RepeatableGeneralTaskInfo.Add(id, repeatable.Info);
    return desc;
}

void TaskController::Tick() {
    if (IsPaused) return;
    TickDailyTasks();
    RemoveExpiredTasks();
    if (std::exchange(m_needsGeneralTasks, false)) CreateGeneralTasks();
    RestartPeriods();
    TickTasks();
}

/// A tick can add or remove tasks. New tasks tick from the next frame on.
void TaskController::TickTasks() {
    const size_t count = m_tickingTasks.size();
    for (size_t i = 0; i < count && i < m_tickingTasks.size(); ++i)
        if (const TickingTask ticking = m_tickingTasks[i]; ticking.Task) ticking.Tickable->Tick();
    m_tickingTasks.RemoveAll([](const TickingTask& ticking) { return !ticking.Task; });
}

void TaskController::StopTicking(const Task& task) {
    for (TickingTask& ticking : m_tickingTasks)
        if (ticking.Task == &task) ticking.Task = nullptr;
}

// ---- Tasks

TaskController::TasksById& TaskController::GetTasksOfType(ZR_Core::TaskType type) {
    return IsDailyTask(type) ? m_dailyTasks : IsNotificationTask(type) ? m_notificationTasks : m_generalTasks;
}

void TaskController::Add(const base::Ref<Task>& task) {
    GetTasksOfType(task->TaskType()).Add(task->ID(), task);
    m_initializingTask = task.Get();
    task->EventTaskCompleted += Method<&TaskController::OnTaskCompleted>(this);
    task->EventCurentScoreChanged += Method<&TaskController::OnTaskScoreChanged>(this);
    if (auto* tickable = dynamic_cast<Tasks::ITickableTask*>(task.Get()); tickable && !task->IsCompleted())
        m_tickingTasks.Add({task, tickable});
    task->Init(*m_session, *this);
    EventTaskAdded.SafeInvoke(*task);
    m_initializingTask = nullptr;
    ClaimHiddenRewards();
}

void TaskController::Remove(const base::Ref<Task>& task) {
    const base::Ref<Task> kept = task; // `task` may be the entry of the list from which it is removed
    EventTaskRemoved.SafeInvoke(*kept);
    kept->DeInit();
    kept->EventTaskCompleted -= Method<&TaskController::OnTaskCompleted>(this);
    kept->EventCurentScoreChanged -= Method<&TaskController::OnTaskScoreChanged>(this);
    RemoveFromLists(*kept);
}

/// Removes a task whose time is over.
void TaskController::Expire(const base::Ref<Task>& task) {
    const base::Ref<Task> kept = task;
    if (kept->IsCompleted() && !kept->IsRewardTaken()) EventUnclaimedTaskExpired.SafeInvoke(*kept);
    Remove(kept);
}

void TaskController::RemoveFromLists(const Task& task) {
    TasksById& tasks = GetTasksOfType(task.TaskType());
    if (const auto* found = tasks.Find(task.ID()); found && *found == &task) tasks.Remove(task.ID());
    StopTicking(task);
}

void TaskController::OnTaskCompleted(Task& task) {
    const base::Ref<Task> kept(&task);
    StopTicking(task);
    if (task.TaskType() == ZR_Core::TaskType::GeneralTaskComeIntoGame) m_needsGeneralTasks = true;
    EventTaskCompleted.SafeInvoke(task);
    ClaimHiddenRewards(); // after the event, because this may remove the task
}

base::Ref<Task> TaskController::GetTaskByID(int32_t taskId) const {
    for (const TasksById* tasks : {&m_generalTasks, &m_notificationTasks, &m_dailyTasks})
        if (const auto* task = tasks->Find(taskId)) return *task;
    BX::Core::Logger::LogWarning(
        base::Format("No task with id ={0} for taken reward! m_currentGeneralTasks.Count = {1} "
                     "m_rewardTakenGeneralTasks.Contains = {2}",
                     taskId, m_generalTasks.size(), IsGeneralTaskRewardTaken(taskId)));
    return nullptr;
}

base::Ref<Task> TaskController::FirstTutorialTask() const {
    base::Ref<Task> first;
    for (const auto& [id, task] : m_generalTasks) {
        if (!task->IsTutorial()) continue;
        if (task->IsCompleted() && !task->IsRewardTaken()) return task;
        if (!first) first = task;
    }
    return first;
}

const TaskProgressDesc* TaskController::GetProgressGeneralTask(int32_t taskID) const {
    if (const auto* taken = m_takenGeneralTasks.Find(taskID)) return taken;
    const auto* task = m_generalTasks.Find(taskID);
    return task ? &(*task)->Progress : nullptr;
}

int32_t TaskController::GetTaskRepeatCount(int32_t taskID) const {
    const auto* repeatable = m_repeatables.Find(taskID);
    return repeatable ? repeatable->Info.RepeatCount : 0;
}

bool TaskController::HasEveryComicEpisode() const {
    const auto available = BalanceManager::Instance().GetComicsEpisodesAvailableToBuy(
        [this](PremiumCharacterType type) { return m_session->IsCharacterAllowedToBuy(type); });
    return m_session->VillageController->OpenedComicEpisodesCount() == static_cast<int32_t>(available.size());
}

void TaskController::OnComicEpisodeOpened(int32_t) {
    if (!HasEveryComicEpisode()) return;
    for (const TasksById* tasks : {&m_generalTasks, &m_notificationTasks, &m_dailyTasks})
        for (const auto& [id, task] : *tasks) task->SetRewardWithoutComics();
}

void TaskController::StartCollection(const Handler<Task&>& add, const Handler<Task&>& remove) {
    for (const TasksById* tasks : {&m_generalTasks, &m_notificationTasks, &m_dailyTasks})
        for (const auto& task : tasks->Values()) add.SafeInvoke(*task);
    EventTaskAdded += add;
    EventTaskRemoved += remove;
}
void TaskController::StopCollection(const Handler<Task&>& add, const Handler<Task&>& remove) {
    for (const TasksById* tasks : {&m_dailyTasks, &m_notificationTasks, &m_generalTasks})
        for (const auto& task : tasks->Values()) remove.SafeInvoke(*task);
    EventTaskAdded -= add;
    EventTaskRemoved -= remove;
}

// ---- Rewards

bool TaskController::CanTakeTaskReward(int32_t taskId, std::string& error) const {
    const auto task = GetTaskByID(taskId);
    if (!task)
        error = "Can't find task.";
    else if (!task->IsCompleted())
        error = "Task is not completed.";
    else if (task->IsRewardTaken())
        error = "Task reward is already taken.";
    else if (task->Progress.Premium && !m_session->BattlePassController().IsPremium())
        error = "Premium battle pass required.";
    else
        error.clear();
    return error.empty();
}

void TaskController::TakeTaskReward(int32_t taskId) {
    BX::Core::Logger::Log("Take reward for task with id =" + base::ToText(taskId) + " for taken reward! ");
    if (const auto task = GetTaskByID(taskId)) TakeTaskReward(*task);
}

void TaskController::TakeTaskReward(Task& task) {
    if (std::exchange(task.Progress.RewardTaken, true)) return;
    const base::Ref<Task> kept(&task);
    BXList<RewardDesc> applied;
    for (const RewardDesc& reward : BXList(task.Rewards()))
        if (RewardFacade::TryApplyReward(*m_session, reward, ResourceChangeReason::Task, base::ToText(task.ID())))
            applied.Add(reward);
    EventTaskRewardTaken.SafeInvoke(task, applied);
    if (IsDailyTask(task.TaskType()))
        ChangeDailyTask(task.ID());
    else
        FinishTask(kept);
}

/// The task is finished for good, unless it repeats.
void TaskController::FinishTask(const base::Ref<Task>& task) {
    if (IsNotificationTask(task->TaskType())) {
        m_takenNotificationTasks.Set(task->ID(), task->Progress);
        Remove(task);
        CreateNotificationTasks();
    } else {
        if (!static_cast<const GeneralTaskSettings&>(*task->Desc->AdditionalSettings).Repeat)
            m_takenGeneralTasks.Set(task->ID(), task->Progress);
        Remove(task);
        CreateGeneralTasks(task.Get());
    }
}

/// Players can't claim the rewards of hidden tasks, because they don't see these tasks.
void TaskController::ClaimHiddenRewards() {
    if (m_isStarting) return;
    const auto hasHiddenReward = [this](const auto& entry) {
        const Task& task = *entry.Value;
        return &task != m_initializingTask && task.IsCompleted() && !task.IsRewardTaken() &&
               static_cast<const GeneralTaskSettings&>(*task.Desc->AdditionalSettings).IsHidden;
    };
    while (const base::Ref<Task> task = m_generalTasks.FindValue(hasHiddenReward)) TakeTaskReward(*task);
}

// ---- Updates from the host

void TaskController::CreateTask(const TaskProgressDesc& taskProgress) {
    if (!IsGeneralTask(taskProgress.TaskType())) return;
    // The client may still have the same task of the last event, after a login or if its clock is behind.
    if (const auto* const last = m_generalTasks.Find(taskProgress.DescID)) Expire(*last);
    const auto task = Task::CreateTask(taskProgress);
    // Only the host listens to EventCreateTask, and TryOffer has already counted the task there.
    if (!EventCreateTask && IsRepeatableGeneralTask(taskProgress.TaskType())) CountRepeat(task->Desc);
    Add(task);
}

void TaskController::UpdateProgressTask(Task& task, int64_t currentScore, bool failed) {
    const base::Ref<Task> kept(&task);
    task.SetCurrentScore(currentScore);
    if (!failed) return;
    if (!m_generalTasks.ContainsKey(task.ID()))
        throw base::NotImplementedException(
            "UpdateProgressTask(failed) now supported only general task now. please implement");
    task.Progress.RewardTaken = true;
    FinishTask(kept);
}

void TaskController::AddDailyTask(const TaskProgressDesc& progressAdd) {
    const auto task = Task::CreateTask(progressAdd);
    if (auto* counting = dynamic_cast<Tasks::ITaskWithInitialScore*>(task.Get()))
        counting->SetInitialScore(*m_session->VillageController);
    Add(task);
}

void TaskController::UpdateAllDailyTasks(const BXList<int32_t>& tasksForDelete,
                                         const BXList<TaskProgressDesc>& tasksForAdd, bool updateChangeCounter) {
    const GeneralSettingsDesc& settings = Rules();
    VillageController& village = *m_session->VillageController;
    village.DailyTasksFinishTime = NextTimeOfDay(GameTime(), settings.DailyTaskTimeToExecute);
    if (updateChangeCounter) village.CountChangeDailyTask = settings.CountChangeDailyTask;
    for (const int32_t id : tasksForDelete)
        if (const auto* task = m_dailyTasks.Find(id)) Expire(*task);
    for (const TaskProgressDesc& progress : tasksForAdd) AddDailyTask(progress);
    EventUpdateAllDailyTasks.SafeInvoke();
}

void TaskController::ChangeDailyTask(int32_t idChange, const TaskProgressDesc& progressAdd) {
    int32_t& remainingChanges = m_session->VillageController->CountChangeDailyTask;
    if (remainingChanges > 0) remainingChanges--;
    EventChangeTask.SafeInvoke(remainingChanges);
    if (const auto* task = m_dailyTasks.Find(idChange)) Remove(*task);
    AddDailyTask(progressAdd);
}
