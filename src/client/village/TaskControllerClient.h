#pragma once

#include "client/village/Forward.h"
#include "core/events/Event.h"

/// Draws the player's attention to tasks whose reward can be claimed. The profile remembers whether the player has
/// looked at them yet.
class TaskControllerClient : public base::Object {
public:
    void Init(VillageSessionClient& session);
    void DeInit();

    ActionNative<bool> EventDailyTaskAttentionChanged, EventGeneralTaskAttentionChanged;
    // Called when the player has looked at the tasks.
    void DailyTaskAttentionWatched() { SetDailyTaskEnabled(false); }
    void GeneralTaskAttentionWatched() { SetGeneralTaskEnabled(false); }
    // Show or hide the mark that draws attention to the tasks.
    void SetDailyTaskEnabled(bool isEnabled);
    void SetGeneralTaskEnabled(bool isEnabled);

    bool IsChangingDailyTask = false; ///< the host hasn't answered the exchange of a task yet

private:
    void OnTaskCompleted(Tasks::Task& task);
    void UpdateAttention(const Tasks::Task* removed = nullptr);

    base::Ptr<OnlineVillage> m_session;
    Subscriptions m_subscriptions;
};

struct TaskExtensions {
    /// True if a task needs social networks and there are none.
    static bool IsHidden(const Tasks::Task& task);
};
