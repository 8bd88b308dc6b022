#pragma once

#include "core/events/Event.h"
#include "core/utils/ITickable.h"
#include "game/balance/BalanceRecords.h"
#include "game/data/balance/TaskSettings.h"
#include "village/Forward.h"

namespace Tasks {

/// Something that the player is to do, what he has done of it, and what he gets. Each type follows the village in its
/// own way between Init and DeInit, and sets the score; tasks/TaskKinds.h says where they are listed.
class Task : public base::Object {
public:
    Task(TaskProgressDesc progress, BalanceRecord<TaskDesc> desc);

    /// Throws NotImplementedException for a type without a task, Exception when the balance has lost it.
    static base::Ref<Task> CreateTask(const TaskProgressDesc& progress);
    static base::Ref<Task> CreateTask(const TaskProgressDesc& progress, const BalanceRecord<TaskDesc>& desc);
    /// What a new task of the type begins with. Some of it may be drawn.
    static base::Ref<TaskProgressSettings> GenerateProgressDesc(TaskType type, const VillageSessionBase& session);

    ActionNative<Task&> EventTaskCompleted;
    ActionNative<Task&> EventCurentScoreChanged;

    const BalanceRecord<TaskDesc> Desc;
    TaskProgressDesc Progress;
    const BXList<RewardDesc>& Rewards() const { return m_rewards; }

    int32_t ID() const { return Desc->ID; }
    ZR_Core::TaskType TaskType() const { return Desc->TaskType(); }
    bool IsTutorial() const;
    bool IsRewardTaken() const { return Progress.RewardTaken; }

    virtual int32_t GoalScore() const { return Desc->GoalScore; }
    int64_t CurrentScore() const { return Progress.CurrentScore; }
    bool IsCompleted() const { return CurrentScore() >= GoalScore(); }
    /// Any score counts, also a lower one. Who reaches the goal again completes the task again.
    void SetCurrentScore(int64_t score);
    void AddScore(int64_t count) {
        if (count != 0) SetCurrentScore(CurrentScore() + count);
    }
    /// Never lowers it.
    void RaiseScoreTo(int64_t score) {
        if (score > CurrentScore()) SetCurrentScore(score);
    }

    // A derived class begins with the base's Init, and ends with its DeInit.

    virtual void Init(VillageSessionBase& session, TaskController& taskController);
    virtual void DeInit();
    /// When the feast of a task is, or the next one. Other tasks have all the time.
    static BX::Core::DateTimePeriod TimeOf(const TaskDesc& desc, base::DateTime now);
    static bool IsInItsTime(const TaskDesc& desc, base::DateTime now);
    /// Notes to which feast it belongs, unless that is known.
    static void JoinFeast(TaskProgressDesc& progress, const TaskDesc& desc, base::DateTime now);
    /// What was begun or done at one feast is nothing to the next.
    static bool IsOfThisFeast(const TaskProgressDesc& progress, const TaskDesc& desc, base::DateTime now);

    /// Chooses rewards without comics, where there are any.
    void SetRewardWithoutComics();
    static bool IsComicsEpisodeInRewards(const BXList<RewardDesc>& rewards);
    static bool IsMaterialReward(RewardType type);
    static bool IsRuneReward(RewardType type);
    static bool IsCardReward(RewardType type);
    /// One of the rewards that a task may have.
    static int32_t DrawReward(const TaskDesc& desc, bool withoutComics);
    /// The same for each player at each time: client and host draw on their own, and come to one result.
    static int32_t DrawRewardAlike(const TaskDesc& desc, bool withoutComics, int32_t accountID);

    // ---- What a task of any type begins with

    /// What the balance says beside the goal. T is that of the type: game/data/balance/TaskSettings.h.
    template <class T> const T& Settings() const { return static_cast<const T&>(*Desc->AdditionalSettings); }
    template <class T> T& ProgressSettings() { return static_cast<T&>(*Progress.AdditionalSettings); }
    template <class T> const T& ProgressSettings() const { return static_cast<const T&>(*Progress.AdditionalSettings); }

    // Between Init and DeInit.

    VillageSessionBase& Session() const { return *m_session; }
    ::VillageController& VillageController() const;
    ::TaskController& TaskController() const { return *m_taskController; }
    /// Until DeInit.
    template <class Event, class Handler> void Follow(Event& event, Handler handler) {
        m_followed->Add(event, std::move(handler));
    }

private:
    template <class CanAdd> void UpdateReward(CanAdd canAdd);
    const BXList<RewardDesc>* ChosenRewards() const;

    base::Ptr<VillageSessionBase> m_session;
    base::Ptr<::TaskController> m_taskController;
    BXList<RewardDesc> m_rewards;
    std::optional<Subscriptions> m_followed;
};

// What some tasks are besides. The controller asks with a cast.

/// Counts from what the player has when the task is handed out.
struct ITaskWithInitialScore {
    virtual ~ITaskWithInitialScore() = default;
    virtual void SetInitialScore(::VillageController& villageController) = 0;
};

/// Ticks until it is completed.
struct ITickableTask : BX::Core::ITickable {};

/// Judged by the village host, which hears of the score here: the task, its new score, whether it has failed.
struct IUpdatableProgressTask {
    virtual ~IUpdatableProgressTask() = default;
    ActionNative<Task&, int64_t, bool> EventUpdateProgress;
};

}
