#pragma once

#include "app/singletons/SingletonTickable.h"
#include "core/collections/BXList.h"
#include "engine/web/WebRequest.h"

/// Runs actions some time later, once each. They can be taken back one by one or by their type, and go by the time of
/// the game. A restart of the game drops them.
class DelayedController final : public BX::Core::Engine::SingletonTickable<DelayedController>,
                                public BX::Core::ITickable {
public:
    INNER_ENUM(ActionType, int32_t, All = -1, // only for taking back
               Simple, Wave, Bunners, Host, HUDPvP)

    /// The time is in seconds.
    void ScheduleAction(Handler<> act, float time, ActionType type);
    void CancelAction(const Handler<>& act);
    void CancelActionsByType(ActionType type);

    // Actions that are there only once: scheduling one again begins its time anew.

    void ScheduleNotRepeatedAction(Handler<> act, float time, ActionType type);
    void CancelNotRepeatedAction(const Handler<>& act);
    void CancelNotRepeatedActionsByType(ActionType type);

    /// Asks a web server, and calls back with the finished request, whatever came of it.
    void ScheduleRequest(Handler<const engine::WebRequest&> act, std::string url);

    void Tick() override;

private:
    struct Plan {
        Handler<> Action;
        float Timer;
        ActionType Type;
    };
    using Plans = BXList<Plan>;
    static void Tick(Plans& plans);
    static void Cancel(Plans& plans, const Handler<>& act);
    static void Cancel(Plans& plans, ActionType type);

    Plans m_taskList, m_notRepeatedList;
};
