/*
 * Takes a dead human through the death animation and raises each follow-up once, when the
 * animation reaches its marker. OnActivate clears the flags, reads the markers and plays the death
 * task; Tick then drops the gold, enables the ragdoll and finally sets ReadyForDeregister.
 * OnDeactivate takes back the change to the avoidance priority.
 */
#include "game/battle/session/EngineCharacter.h"
#include "game/characters/CharacterHuman.h"

void CharacterModeControllerHumanDead::OnActivate() {
    INavMeshAgent& agent = *m_character->NavMeshAgent;
    agent.SetAvoidancePriority(agent.AvoidancePriority() + 1); // the living don't walk around the dead
    ReadyForDeregister = false;
    m_alreadyAnimStarted = m_alreadyAnimFinished = m_alreadyDroped = m_alreadyRagdollEnabled = false;
    m_deadTasksID = m_ls->GetPunchToHitInfo().GetDeadTaskId(PunchType::Default);
    const AnimMarkers& markers = m_locomotion->FindTask(m_deadTasksID)->GetMarkers();
    m_mrkDropGoldFrame = markers.GetMarkerFrame("mrk_gold_drop", 0);
    m_mrkEnableRagdollFrame = markers.GetMarkerFrame("mrk_ragdoll", 0.8f);
    PlayTask(m_deadTasksID);
}

void CharacterModeControllerHumanDead::OnDeactivate() {
    INavMeshAgent& agent = *m_character->NavMeshAgent;
    agent.SetAvoidancePriority(agent.AvoidancePriority() - 1);
}

void CharacterModeControllerHumanDead::Tick() {
    CharacterModeControllerHuman::Tick();
    // Until the death task is current, m_curTask can be an earlier task, whose time must not
    // trigger the markers.
    m_alreadyAnimStarted |= m_curID == m_deadTasksID;
    if (!m_alreadyAnimStarted) return;
    const float time = m_curTask->NormalizedTime();
    // The flag changes only once the time has come: for a marker at 0.8, ticks at 0.7, 0.85 and
    // 0.9 give false, true and false.
    const auto isDue = [](bool& wasDone, bool isTime) { return isTime && !std::exchange(wasDone, true); };
    if (isDue(m_alreadyDroped, time >= m_mrkDropGoldFrame)) EventDropGold.SafeInvoke(*m_character);
    if (isDue(m_alreadyRagdollEnabled, time >= m_mrkEnableRagdollFrame)) {
        EventEnableRagdoll.SafeInvoke(*m_character);
        m_character->CharacterController->SetEnabled(false);
        m_character->NavMeshAgent->SetEnabled(false);
        EventMrkLeftWeaponDrop.SafeInvoke(*m_character);
        EventMrkRightWeaponDrop.SafeInvoke(*m_character);
    }
    if (isDue(m_alreadyAnimFinished, m_curTask->IsFinished())) ReadyForDeregister = true;
}
