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

/// The tasks of a player: general ones, which come one after the other, those of the day, and notifications.
///
/// New tasks are drawn by the village host alone: it listens to EventDailyTasksUpdate and EventCreateTask, applies what
/// they bring with UpdateAllDailyTasks and CreateTask, and sends it to the client, which does the same.
class TaskController : public base::Object {
public:
    static constexpr int32_t DailyTaskCount = 5;
    using TasksById = BXDictionary<int32_t, base::Ref<Tasks::Task>>;

    TaskController();
    ~TaskController() override;

    ActionNative<Tasks::Task&> EventTaskAdded;
    ActionNative<Tasks::Task&> EventTaskRemoved; ///< it is still as it was
    ActionNative<Tasks::Task&> EventTaskCompleted;
    ActionNative<Tasks::Task&> EventTaskCurentScoreChanged;
    ActionNative<Tasks::Task&, const BXList<RewardDesc>&> EventTaskRewardTaken; ///< and what he got
    ActionNative<Tasks::Task&> EventTaskLeft; ///< he has completed it, and hasn't taken its reward until its time ended
    ActionNative<int32_t> EventChangeTask;    ///< how many he may still exchange
    ActionNative<> EventUpdateAllDailyTasks;
    ActionNative<int32_t> EventRepeatableTaskUpdated;
    /// A battle is over. The client pays for it when the player has seen the results, and new tasks may have come by
    /// then for which it doesn't count; so tasks follow this, and not VillageController::EventBattleEnded.
    ActionNative<const ZR_Core::PlayerBattleRewardDesc&> EventBattleBooked;
    /// Tells the host which go, which come, and whether the player may exchange as many as before.
    ActionNative<const BXList<int32_t>&, const BXList<TaskProgressDesc>&, bool> EventDailyTasksUpdate;
    ActionNative<const TaskProgressDesc&> EventCreateTask; ///< for the host

    void Init(VillageSessionBase& session, const PlayerTasksDesc& tasksDesc);
    void Tick();
    void DeInit();
    PlayerTasksDesc Pack() const;

    // ---- What there is to do

    const TasksById& GeneralTasks() const { return m_generalTasks; } ///< in the order in which they came
    const TasksById& NotificationTask() const { return m_notificationTasks; }
    const TasksById& DailyTasks() const { return m_dailyTasks; }
    /// None is logged.
    base::Ref<Tasks::Task> GetTaskByID(int32_t taskId) const;
    /// What the village leads to: one whose reward waits, or else the next. None when nothing is left of the tutorial.
    base::Ref<Tasks::Task> FirstTutorialTask() const;
    /// Also when the reward has been taken; null for a task that the player never had.
    const TaskProgressDesc* GetProgressGeneralTask(int32_t taskID) const;
    bool IsGeneralTaskRewardTaken(int32_t taskId) const { return m_takenGeneralTasks.ContainsKey(taskId); }
    bool IsNotificationTaskRewardTaken(int32_t taskId) const { return m_takenNotificationTasks.ContainsKey(taskId); }
    /// In the present period. The host can give a task before this side has counted it.
    int32_t GetTaskRepeatCount(int32_t taskID) const;
    /// The player has every episode that he may have. No task gives him one then.
    bool HasEveryComicEpisode() const;

    /// Calls `add` for all, and then for each that comes; `remove` for each that goes.
    void StartCollection(const Handler<Tasks::Task&>& add, const Handler<Tasks::Task&>& remove);
    void StopCollection(const Handler<Tasks::Task&>& add, const Handler<Tasks::Task&>& remove);

    // ---- Rewards

    bool CanTakeTaskReward(int32_t taskId, std::string& error) const;
    /// Does nothing when it has been taken.
    void TakeTaskReward(int32_t taskId);
    void TakeTaskReward(Tasks::Task& task);
    void CompliteGeneralTask(int32_t id) {} ///< only its score completes a task

    // ---- What the host has decided

    void CreateTask(const TaskProgressDesc& taskProgress);
    /// A general task that has failed goes without a reward.
    void UpdateProgressTask(Tasks::Task& task, int64_t currentScore, bool failed);
    void UpdateAllDailyTasks(const BXList<int32_t>& tasksForDelete, const BXList<TaskProgressDesc>& tasksForAdd,
                             bool updateChangeCounter);
    /// One goes for another.
    void ChangeDailyTask(int32_t idChange, const TaskProgressDesc& progressAdd);
    void AddDailyTask(const TaskProgressDesc& progressAdd);

    // ---- The tasks of a day

    int32_t CurrentCountChangeDailyTask() const; ///< that may still be exchanged today
    base::DateTime DailyTasksFinishTime() const;
    bool CanChangeDailyTask(int32_t taskId) const;

    // What the host does.

    /// Another in place of one that is done, for owners of the battle pass.
    void ChangeDailyTask(int32_t taskID);
    TaskProgressDesc CreateDailyTaskForChange(int32_t idChange) const;
    void RefreshAllDailyProgress();
    void RefreshRewardTakenDailyTasks();
    /// Adds those that the new level brings.
    void OnLevelChanged();
    using Qualities = BXList<DailyTaskQualityType>;
    BXList<TaskProgressDesc> GenerateDailyTasks(const Qualities& taskQualityTypes,
                                                const Qualities& premiumTaskQualityTypes) const;
    /// Throws InvalidOperationException when all are taken.
    int32_t GetRandomAvailableDailyTask(DailyTaskQualityType quality, const BXList<int32_t>& excludedTasks) const;
    static const DailyTaskQualityDesc& GetTaskQualityDesc(int32_t villageLevel, bool premium);
    TaskProgressDesc CreateProgress(const TaskDesc& desc, bool premium) const;

private:
    struct Repeatable {
        RepeatableGeneralTaskInfo Info;
        BalanceRecord<TaskDesc> Desc; // none when the balance has lost it
        bool IsOver(base::DateTime now) const { return now < Info.Start || now >= Info.Finish; }
        void Restart(base::DateTime now);
    };
    struct Ticking {
        base::Ref<Tasks::Task> Task; // none for one that has gone meanwhile
        Tasks::ITickableTask* Tickable;
    };

    // Tasks of all kinds.
    TasksById& TasksLike(ZR_Core::TaskType type);
    void Restore(const TaskProgressDesc& stored);
    void Add(const base::Ref<Tasks::Task>& task);
    void Remove(const base::Ref<Tasks::Task>& task);
    void End(const base::Ref<Tasks::Task>& task);
    void Forget(const Tasks::Task& task);
    void StopTicking(const Tasks::Task& task);
    void OnTaskCompleted(Tasks::Task& task);
    void OnTaskScoreChanged(Tasks::Task& task) { EventTaskCurentScoreChanged.SafeInvoke(task); }
    void OnComicEpisodeOpened(int32_t episodeID);
    void OnTutorialPackageFinished(int32_t packageID) { CreateGeneralTasks(); }
    void TakeHiddenRewards();
    void Retire(const base::Ref<Tasks::Task>& task);

    // What comes next.
    void CreateGeneralTasks(const Tasks::Task* done = nullptr);
    void CreateNotificationTasks();
    bool Offer(const BalanceRecord<TaskDesc>& desc, int64_t score = 0);
    bool IsDue(const TaskDesc& desc, const BXDictionary<int32_t, TaskProgressDesc>& taken) const;
    bool CanRepeat(const TaskDesc& desc) const;
    void CountRepeat(const BalanceRecord<TaskDesc>& desc);
    void RemoveOldTasks();
    void RenewPeriods();
    void TickDailyTasks();
    void TickTasks();

    base::Ptr<VillageSessionBase> m_session;
    Subscriptions m_subscriptions;
    TasksById m_generalTasks;
    TasksById m_notificationTasks;
    TasksById m_dailyTasks;
    // Tasks whose rewards have been taken: for ever, or until their feast is over.
    BXDictionary<int32_t, TaskProgressDesc> m_takenGeneralTasks;
    BXDictionary<int32_t, TaskProgressDesc> m_takenNotificationTasks;
    BXList<TaskProgressDesc> m_lostTasks; // the balance has no such tasks now, but may have them again
    BXDictionary<int32_t, Repeatable> m_repeatables;
    BXList<Ticking> m_ticking;
    bool m_isStarting = false;
    const Tasks::Task* m_beginning = nullptr; // inside its Init
    bool m_needsGeneralTasks = false;
    bool m_needsDailyTasks = false;
    int32_t m_villageLevel = 0; // for which there are daily tasks
};
