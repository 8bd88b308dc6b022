#pragma once

#include "core/events/Event.h"
#include "game/balance/BalanceRecords.h"
#include "game/data/balance/VillageBalance.h"
#include "game/data/records/Tasks.h"
#include "village/Forward.h"

namespace Tasks {
struct ITickableTask;
}
namespace ZR_Core {
struct PlayerBattleRewardDesc;
}

/// The tasks of a player: general tasks, which follow one another; daily tasks; and notifications, which give rewards
/// for new player levels.
///
/// Only the village host selects new general and daily tasks. It listens to EventDailyTasksUpdate and EventCreateTask,
/// applies them with UpdateAllDailyTasks and CreateTask, and sends them to the client, which applies them in the same
/// way.
class TaskController : public base::Object {
public:
    static constexpr int32_t DailyTaskCount = 5;
    using TasksById = BXDictionary<int32_t, base::Ref<Tasks::Task>>;

    TaskController();
    ~TaskController() override;

    ActionNative<Tasks::Task&> EventTaskAdded;
    ActionNative<Tasks::Task&> EventTaskRemoved; ///< raised before the task is deinitialised
    ActionNative<Tasks::Task&> EventTaskCompleted;
    ActionNative<Tasks::Task&> EventTaskCurentScoreChanged;
    ActionNative<Tasks::Task&, const BXList<RewardDesc>&> EventTaskRewardTaken; ///< with the rewards
    /// Raised when a completed task expires before the player has claimed its reward.
    ActionNative<Tasks::Task&> EventUnclaimedTaskExpired;
    ActionNative<int32_t> EventChangeTask; ///< how many can still be exchanged
    ActionNative<> EventUpdateAllDailyTasks;
    ActionNative<int32_t> EventRepeatableTaskUpdated;
    /// Raised when a battle is over. Tasks use this event instead of VillageController::EventBattleEnded: the client
    /// gives rewards only after the player has seen the results, and by then there may be new tasks for which the
    /// battle doesn't count.
    ActionNative<const ZR_Core::PlayerBattleRewardDesc&> EventBattleSettled;
    /// For the host: which tasks to remove, which to add, and whether the number of exchanges starts again.
    ActionNative<const BXList<int32_t>&, const BXList<TaskProgressDesc>&, bool> EventDailyTasksUpdate;
    ActionNative<const TaskProgressDesc&> EventCreateTask; ///< for the host

    void Init(VillageSessionBase& session, const PlayerTasksDesc& tasksDesc);
    void Tick();
    /// If true, a tick neither renews nor removes tasks. The host waits like this for battles that still count for
    /// them.
    bool IsPaused = false;
    void DeInit();
    PlayerTasksDesc Pack() const;

    // ---- Tasks

    const TasksById& GeneralTasks() const { return m_generalTasks; } ///< in the order in which they were added
    const TasksById& NotificationTask() const { return m_notificationTasks; }
    const TasksById& DailyTasks() const { return m_dailyTasks; }
    /// Logs a warning and returns null for an unknown task.
    base::Ref<Tasks::Task> GetTaskByID(int32_t taskId) const;
    /// The tutorial task to show next: one with an unclaimed reward, or else the first one. Null when the tutorial
    /// has no more tasks.
    base::Ref<Tasks::Task> FirstTutorialTask() const;
    /// Also finds tasks whose reward was claimed.
    const TaskProgressDesc* GetProgressGeneralTask(int32_t taskID) const;
    bool IsGeneralTaskRewardTaken(int32_t taskId) const { return m_takenGeneralTasks.ContainsKey(taskId); }
    bool IsNotificationTaskRewardTaken(int32_t taskId) const { return m_takenNotificationTasks.ContainsKey(taskId); }
    /// How often the task was repeated in the current period.
    int32_t GetTaskRepeatCount(int32_t taskID) const;
    /// True if the player has all available episodes. Tasks then give no more of them.
    bool HasEveryComicEpisode() const;

    /// Calls `add` for all tasks and for each new one, and `remove` for each one that is removed.
    void StartCollection(const Handler<Tasks::Task&>& add, const Handler<Tasks::Task&>& remove);
    void StopCollection(const Handler<Tasks::Task&>& add, const Handler<Tasks::Task&>& remove);

    // ---- Rewards

    bool CanTakeTaskReward(int32_t taskId, std::string& error) const;
    /// Does nothing if the reward was already claimed.
    void TakeTaskReward(int32_t taskId);
    void TakeTaskReward(Tasks::Task& task);
    void CompliteGeneralTask(int32_t id) {} ///< does nothing: tasks are completed by their score

    // ---- Updates from the host

    void CreateTask(const TaskProgressDesc& taskProgress);
    /// A general task that has failed is removed without a reward.
    void UpdateProgressTask(Tasks::Task& task, int64_t currentScore, bool failed);
    void UpdateAllDailyTasks(const BXList<int32_t>& tasksForDelete, const BXList<TaskProgressDesc>& tasksForAdd,
                             bool updateChangeCounter);
    /// Replaces a task that the player wanted to exchange.
    void ChangeDailyTask(int32_t idChange, const TaskProgressDesc& progressAdd);
    void AddDailyTask(const TaskProgressDesc& progressAdd);

    // ---- Daily tasks

    int32_t CurrentCountChangeDailyTask() const; ///< how many can still be exchanged today
    base::DateTime DailyTasksFinishTime() const;
    bool CanChangeDailyTask(int32_t taskId) const;

    // For the host.

    /// Replaces a task whose reward was claimed. Does nothing without the premium battle pass.
    void ChangeDailyTask(int32_t taskID);
    TaskProgressDesc CreateDailyTaskForChange(int32_t idChange) const;
    void RefreshAllDailyProgress();
    void RefreshRewardTakenDailyTasks();
    /// Adds the tasks of the new level.
    void OnLevelChanged();
    using Qualities = BXList<DailyTaskQualityType>;
    BXList<TaskProgressDesc> GenerateDailyTasks(const Qualities& taskQualityTypes,
                                                const Qualities& premiumTaskQualityTypes) const;
    /// Throws InvalidOperationException if all tasks of this quality are in use.
    int32_t GetRandomAvailableDailyTask(DailyTaskQualityType quality, const BXList<int32_t>& excludedTasks) const;
    static const DailyTaskQualityDesc& GetTaskQualityDesc(int32_t villageLevel, bool premium);
    TaskProgressDesc CreateProgress(const TaskDesc& desc, bool premium) const;

private:
    struct Repeatable {
        RepeatableGeneralTaskInfo Info;
        BalanceRecord<TaskDesc> Desc; // null if the balance no longer has it
        /// Also true before the start, since the clock may have been ahead when the period began.
        bool IsOver(base::DateTime now) const { return now < Info.Start || now >= Info.Finish; }
        void Restart(base::DateTime now);
    };
    struct TickingTask {
        base::Ref<Tasks::Task> Task; // null if it was completed or removed in the meantime
        Tasks::ITickableTask* Tickable;
    };

    TasksById& GetTasksOfType(ZR_Core::TaskType type);
    void Restore(const TaskProgressDesc& stored);
    void Add(const base::Ref<Tasks::Task>& task);
    void Remove(const base::Ref<Tasks::Task>& task);
    void Expire(const base::Ref<Tasks::Task>& task);
    void RemoveFromLists(const Tasks::Task& task);
    void StopTicking(const Tasks::Task& task);
    void OnTaskCompleted(Tasks::Task& task);
    void OnTaskScoreChanged(Tasks::Task& task) { EventTaskCurentScoreChanged.SafeInvoke(task); }
    void OnComicEpisodeOpened(int32_t episodeID);
    void OnTutorialPackageFinished(int32_t packageID) { CreateGeneralTasks(); }
    void ClaimHiddenRewards();
    void FinishTask(const base::Ref<Tasks::Task>& task);

    void CreateGeneralTasks(const Tasks::Task* completed = nullptr);
    void CreateNotificationTasks();
    bool TryOffer(const BalanceRecord<TaskDesc>& desc, int64_t score = 0);
    bool AreRequirementsMet(const TaskDesc& desc, const BXDictionary<int32_t, TaskProgressDesc>& takenTasks) const;
    bool CanRepeat(const TaskDesc& desc) const;
    void CountRepeat(const BalanceRecord<TaskDesc>& desc);
    void RemoveExpiredTasks();
    void RestartPeriods();
    void TickDailyTasks();
    void TickTasks();

    base::Ptr<VillageSessionBase> m_session;
    Subscriptions m_subscriptions;
    TasksById m_generalTasks;
    TasksById m_notificationTasks;
    TasksById m_dailyTasks;
    // Tasks with claimed rewards. They stay for good, or until their event is over.
    BXDictionary<int32_t, TaskProgressDesc> m_takenGeneralTasks;
    BXDictionary<int32_t, TaskProgressDesc> m_takenNotificationTasks;
    BXList<TaskProgressDesc> m_unknownTasks; // missing from the balance now, but may return
    BXDictionary<int32_t, Repeatable> m_repeatables;
    BXList<TickingTask> m_tickingTasks;
    bool m_isStarting = false;
    const Tasks::Task* m_initializingTask = nullptr; // its Init is running
    bool m_needsGeneralTasks = false;
    bool m_needsDailyTasks = false;
    int32_t m_villageLevel = 0; // the level that the daily tasks are for
};
