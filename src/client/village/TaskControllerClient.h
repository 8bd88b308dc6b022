#pragma once

#include "client/village/Forward.h"
#include "core/events/Event.h"
#include "game/data/records/Rewards.h"

/// Draws the player's attention to his tasks, when he can take the reward of one. His profile keeps that he hasn't
/// looked yet.
class TaskControllerClient : public base::Object {
public:
    void Init(VillageSessionClient& session);
    void DeInit();

    ActionNative<bool> EventDailyTaskAttentionChanged, EventGeneralTaskAttentionChanged;
    // The player has looked at his tasks.
    void DailyTaskAttentionWatched() { SetDailyTaskEnabled(false); }
    void GeneralTaskAttentionWatched() { SetGeneralTaskEnabled(false); }
    void SetDailyTaskEnabled(bool isEnabled);
    void SetGeneralTaskEnabled(bool isEnabled);

    bool IsChangingDailyTask = false; ///< the host hasn't answered yet

private:
    void OnTaskCompleted(Tasks::Task& task);
    void OnTaskRewardTaken(Tasks::Task& task, const BXList<ZR_Core::RewardDesc>&);
    void ForgetFormerDailyTasks();

    base::Ptr<OnlineVillage> m_session;
    Subscriptions m_subscriptions;
};

struct TaskExtensions {
    /// True for a task that needs social networks where there are none.
    static bool IsHidden(const Tasks::Task& task);
};
