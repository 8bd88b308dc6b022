#pragma once

#include "app/singletons/SingletonTickable.h"
#include "core/collections/BXList.h"
#include "engine/web/WebRequest.h"

/// Runs actions once, after a delay in game time. They can be cancelled individually or by type. Restarting the game
/// removes them.
class DelayedController final : public BX::Core::Engine::SingletonTickable<DelayedController>,
                                public BX::Core::ITickable {
public:
    /// The purpose of an action. "Bunners" are banners.
    INNER_ENUM(ActionType, int32_t, All = -1, // only for cancelling
               Simple, Wave, Bunners, Host, HUDPvP)

    /// The time is in seconds.
    void ScheduleAction(Handler<> action, float time, ActionType type);
    void CancelAction(const Handler<>& action);
    void CancelActionsByType(ActionType type);

    // Actions that can only be scheduled once at a time: scheduling one again restarts its delay.

    void ScheduleNotRepeatedAction(Handler<> action, float time, ActionType type);
    void CancelNotRepeatedAction(const Handler<>& action);
    void CancelNotRepeatedActionsByType(ActionType type);

    /// Sends a request to a web server. The callback receives the finished request, whether it succeeded or not.
    void ScheduleRequest(Handler<const engine::WebRequest&> action, std::string url);

    void Tick() override;

private:
    struct ScheduledCall {
        Handler<> Action;
        float Timer;
        ActionType Type;
    };
    using ScheduledCalls = BXList<ScheduledCall>;
    static void Tick(ScheduledCalls& calls);
    static void Cancel(ScheduledCalls& calls, const Handler<>& action);
    static void Cancel(ScheduledCalls& calls, ActionType type);

    ScheduledCalls m_taskList, m_notRepeatedList;
};
