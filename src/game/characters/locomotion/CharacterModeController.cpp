/*
 * Gives mode controllers a copy of the dispatcher's tasks and passes their requests to play a task
 * back to it. The copy changes only in Update and DeInit, so it can lag behind the dispatcher in
 * between.
 */
#include "game/characters/locomotion/CharacterModeController.h"

#include "game/characters/locomotion/CharacterLocomotion.h"

void DispatcherTasks::Update(const CharacterTaskDispatcher& dispatcher) {
    const bool isTransiting = dispatcher.StateIsTransiting();
    m_prevTask = dispatcher.GetPrevTask();
    m_curTask = dispatcher.GetCurrentTask();
    m_nextTask = dispatcher.GetNextTask();
    // Outside a transit, null and -1 replace the values of the previous one.
    m_transitTask = isTransiting ? dispatcher.GetTransitTask() : nullptr;
    m_prevID = dispatcher.GetPrevTaskID();
    m_curID = dispatcher.GetCurrentTaskID();
    m_nextID = dispatcher.GetNextTaskID();
    m_fromID = isTransiting ? dispatcher.GetTransitTaskFromID() : -1;
    m_toID = isTransiting ? dispatcher.GetTransitTaskToID() : -1;
}

void CharacterModeController::Init(CharacterLocomotion& locomotion) {
    m_locomotion = &locomotion;
    m_dispatcher = &locomotion.TaskDispatcher();
}
// Resets only the copied tasks; the pointers to the locomotion and the dispatcher remain.
void CharacterModeController::DeInit() { static_cast<DispatcherTasks&>(*this) = {}; }

bool CharacterModeController::IsActive() const { return m_locomotion->GetActiveMode() == m_type; }

bool CharacterModeController::Play(int32_t taskId, bool queued) {
    const auto task = m_locomotion->FindTask(taskId);
    return task && m_dispatcher->PlayTask(*task, queued);
}

ModeControllerSyncData CharacterModeController::ToSyncData() {
    ModeControllerSyncData data;
    data.CurTaskID = m_curID;
    // Without a current task, the snapshot holds time 0.
    data.CurTaskTime = m_curTask ? m_curTask->NormalizedTime() : 0;
    return data;
}
