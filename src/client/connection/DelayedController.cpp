#include "client/connection/DelayedController.h"

#include "app/singletons/RoutineRunner.h"
#include "engine/routine/Time.h"

void DelayedController::ScheduleAction(Handler<> action, float time, ActionType type) {
    m_taskList.Add({std::move(action), time, type});
}

void DelayedController::ScheduleNotRepeatedAction(Handler<> action, float time, ActionType type) {
    const auto existing = std::ranges::find(m_notRepeatedList, action, &ScheduledCall::Action);
    if (existing == m_notRepeatedList.end())
        m_notRepeatedList.Add({std::move(action), time, type});
    else
        existing->Timer = time;
}

void DelayedController::Cancel(ScheduledCalls& calls, const Handler<>& action) {
    calls.RemoveAll([&](const ScheduledCall& call) { return call.Action == action; });
}
void DelayedController::Cancel(ScheduledCalls& calls, ActionType type) {
    calls.RemoveAll([&](const ScheduledCall& call) { return type == ActionType::All || call.Type == type; });
}
void DelayedController::CancelAction(const Handler<>& action) { Cancel(m_taskList, action); }
void DelayedController::CancelActionsByType(ActionType type) { Cancel(m_taskList, type); }
void DelayedController::CancelNotRepeatedAction(const Handler<>& action) { Cancel(m_notRepeatedList, action); }
void DelayedController::CancelNotRepeatedActionsByType(ActionType type) { Cancel(m_notRepeatedList, type); }

void DelayedController::Tick() {
    Tick(m_taskList);
    Tick(m_notRepeatedList);
}

/// An action may schedule and cancel others, so no reference into the list is kept while it runs.
void DelayedController::Tick(ScheduledCalls& calls) {
    for (int32_t i = 0; i < calls.Count();) {
        if (calls[i].Timer >= 0) {
            calls[i++].Timer -= engine::Time::FrameTime();
            continue;
        }
        const Handler<> action = calls[i].Action;
        calls.RemoveAt(i);
        action.SafeInvoke();
    }
}

static engine::Routine<> SendRequest(Handler<const engine::WebRequest&> action, std::string url) {
    const auto request = base::Make<engine::WebRequest>(base::HttpRequest::Get(std::move(url)));
    co_await request;
    action.SafeInvoke(*request);
}

void DelayedController::ScheduleRequest(Handler<const engine::WebRequest&> action, std::string url) {
    BX::Core::Engine::RoutineRunner::Instance().StartRoutine(SendRequest(std::move(action), std::move(url)));
}
