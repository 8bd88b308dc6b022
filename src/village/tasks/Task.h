#pragma once

#include "core/events/Event.h"
#include "core/utils/ITickable.h"
#include "game/balance/BalanceRecords.h"
#include "game/data/balance/TaskSettings.h"
#include "village/Forward.h"

namespace Tasks {

/// A task with its goal, the player's progress and the rewards. Between Init and DeInit, each type of task listens to
/// the village in its own way and updates the score. TaskKinds.h says where the types are listed.
class Task : public base::Object {
public:
    Task(TaskProgressDesc progress, BalanceRecord<TaskDesc> desc);

    /// Throws NotImplementedException for an unsupported type, and Exception if the balance no longer has the task.
    static base::Ref<Task> CreateTask(const TaskProgressDesc& progress);
    static base::Ref<Task> CreateTask(const TaskProgressDesc& progress, const BalanceRecord<TaskDesc>& desc);
    /// The initial progress of a new task of this type. Some of it may be random.
    static base::Ref<TaskProgressSettings> GenerateProgressDesc(TaskType type, const VillageSessionBase& session);

    ActionNative<Task&> EventTaskCompleted;
    ActionNative<Task&> EventCurentScoreChanged;

    const BalanceRecord<TaskDesc> Desc;
    TaskProgressDesc Progress;
    const BXList<RewardDesc>& Rewards() const { return m_rewards; }

    int32_t ID() const { return Desc->ID; }
    ZR_Core::TaskType TaskType() const { return Desc->TaskType(); }
    /// True for important general tasks, which are listed above the others.
    bool IsTutorial() const;
    bool IsRewardTaken() const { return Progress.RewardTaken; }

    virtual int32_t GoalScore() const { return Desc->GoalScore; }
    int64_t CurrentScore() const { return Progress.CurrentScore; }
    bool IsCompleted() const { return CurrentScore() >= GoalScore(); }
    /// Accepts any score, including a lower one. Reaching the goal again completes the task again.
    void SetCurrentScore(int64_t score);
    void AddScore(int64_t count) {
        if (count != 0) SetCurrentScore(CurrentScore() + count);
    }
    /// Never lowers it.
    void RaiseScoreTo(int64_t score) {
        if (score > CurrentScore()) SetCurrentScore(score);
    }

    // Overrides of Init must call the base implementation first, and overrides of DeInit must call it last.

    virtual void Init(VillageSessionBase& session, TaskController& taskController);
    virtual void DeInit();
    /// The current or next period of a task for a special event. Other tasks are always available.
    static BX::Core::DateTimePeriod GetActivePeriod(const TaskDesc& desc, base::DateTime now);
    static bool IsActive(const TaskDesc& desc, base::DateTime now);
    /// Stores which event the progress belongs to, unless that is already stored.
    static void JoinTimedEvent(TaskProgressDesc& progress, const TaskDesc& desc, base::DateTime now);
    /// False for progress from an event that is over. Such progress doesn't count for the next event.
    static bool IsOfCurrentEvent(const TaskProgressDesc& progress, const TaskDesc& desc, base::DateTime now);

    /// Chooses rewards without comics, if possible.
    void SetRewardWithoutComics();
    static bool IsComicsEpisodeInRewards(const BXList<RewardDesc>& rewards);
    static bool IsMaterialReward(RewardType type);
    static bool IsRuneReward(RewardType type);
    static bool IsCardReward(RewardType type);
    /// Picks one of the task's possible rewards and returns its index in `RewardsWeight`.
    static int32_t DrawReward(const TaskDesc& desc, bool withoutComics);
    /// Always returns the same reward for a player, so that client and host can draw it independently.
    static int32_t DrawDeterministicReward(const TaskDesc& desc, bool withoutComics, int32_t accountID);

    // ---- For the types of tasks

    /// The settings from the balance, besides the goal. T depends on the type: see game/data/balance/TaskSettings.h.
    template <class T> const T& Settings() const { return static_cast<const T&>(*Desc->AdditionalSettings); }
    template <class T> T& ProgressSettings() { return static_cast<T&>(*Progress.AdditionalSettings); }
    template <class T> const T& ProgressSettings() const { return static_cast<const T&>(*Progress.AdditionalSettings); }

    // Valid between Init and DeInit.

    VillageSessionBase& Session() const { return *m_session; }
    ::VillageController& VillageController() const;
    ::TaskController& TaskController() const { return *m_taskController; }
    /// Subscribes until DeInit.
    template <class Event, class Handler> void SubscribeTo(Event& event, Handler handler) {
        m_subscriptions->Add(event, std::move(handler));
    }

private:
    template <class CanAdd> void UpdateReward(CanAdd canAdd);
    const BXList<RewardDesc>* ChosenRewards() const;

    base::Ptr<VillageSessionBase> m_session;
    base::Ptr<::TaskController> m_taskController;
    BXList<RewardDesc> m_rewards;
    std::optional<Subscriptions> m_subscriptions;
};

// Optional interfaces of tasks. The controller checks for them with a cast.

/// A task that counts from the value that the player has when the task is assigned.
struct ITaskWithInitialScore {
    virtual ~ITaskWithInitialScore() = default;
    virtual void SetInitialScore(::VillageController& villageController) = 0;
};

/// A task that ticks until it is completed.
struct ITickableTask : BX::Core::ITickable {};

/// A task whose progress the village host decides. The host listens to this event: the task, its new score, and whether
/// it has failed.
struct IUpdatableProgressTask {
    virtual ~IUpdatableProgressTask() = default;
    ActionNative<Task&, int64_t, bool> EventUpdateProgress;
};

}
