/*
 * Answers what a human is doing now and what comes next, from two sources that change at different
 * moments. The attack, hit and death flags and the markers are set when a task starts or is
 * queued, while the other queries compare the IDs copied at the dispatcher's last change with the
 * groups in TaskIDs. A caller that mixes both kinds within one callback therefore depends on the
 * order of the dispatcher's events. The immunity and shock periods are merely stored here and
 * travel in snapshots.
 */
#include "game/characters/CharacterHuman.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "game/characters/locomotion/CharacterLocomotion.h"

void CharacterLocomotionStateHuman::Init(CharacterLocomotionHuman& locomotion) {
    m_locomotion = &locomotion;
    // Needs locomotion.Character to be set already, since the view type selects the reactions.
    m_punchToHitInfo = &CharacterLocomotionManager::Instance().GetPunchToHitInfo(locomotion.Character->ViewType);
}

// The copy stays as it is until the next call, even if the dispatcher moves on.
void CharacterLocomotionStateHuman::UpdateTaskIDs() { m_ids.Update(m_locomotion->TaskDispatcher()); }

/// The part of an attack during which the character still turns towards its enemy. For abilities, it lasts until the
/// hit, because players have to wait half a minute for the next ability.
static float TurnEnd(const AnimMarkers& markers, bool isAbility) {
    constexpr float StrikeTurnEnd = 0.2f;
    if (!isAbility) return StrikeTurnEnd;
    // The later of the two strikes decides, and 0.2 is the lower limit. Markers at 0.35 and 0.5
    // give 0.5; markers at 0.1 and 0.15 give 0.2.
    return std::max({StrikeTurnEnd, markers.GetMarkerFrameTry("mrk_attack_right_start"),
                     markers.GetMarkerFrameTry("mrk_attack_left_start")});
}

void CharacterLocomotionStateHuman::OnTaskStarted(CharacterTask& task) {
    const CharacterTaskIDsHuman& ids = *m_locomotion->TaskIDs;
    const AnimMarkers& markers = task.GetMarkers();
    m_isAttackTask = ids.IsAttack(task.GetID());
    m_isHitTask = ids.IsHit(task.GetID());
    m_isDeadTask = ids.IsDead(task.GetID());
    // What was queued before no longer counts once a task starts. The flags stay false until
    // OnTaskQueued sets them again.
    m_isAttackTaskNext = m_isHitTaskNext = false;

    // Other tasks get -1 for both fall markers, which makes IsDustFallDown false for them even if
    // their animation contains such markers.
    const bool mayFall = m_isHitTask || m_isDeadTask;
    m_mrkDustFallDown = mayFall ? markers.GetMarkerFrameTry("mrk_dust_fall_down") : -1;
    m_mrkDustFallDownFront = mayFall ? markers.GetMarkerFrameTry("mrk_dust_fall_down_front") : -1;
    // Has to follow both assignments above, because it reads them. A marker at 0.6 gives false, so
    // the fall is still to be reported.
    m_dustFallDownIsFell = GetActiveDustFallDownMarker() < 0; // also true if there is no fall to report

    // A task that counts as both a hit and a death is treated as a death and gets no period
    // without hits.
    const bool isHit = m_isHitTask && !m_isDeadTask;
    m_mrkNohitStart = isHit ? markers.GetMarkerFrameTry("mrk_nohit_start") : 0;
    m_mrkNohitEnd = isHit ? markers.GetMarkerFrameTry("mrk_nohit_end") : 0;

    // The 0.7 is the fallback for an attack animation that lacks the marker, as are turnEnd and
    // 0.8 below.
    m_mrkCanBreakCombo = m_isAttackTask ? markers.GetMarkerFrame("mrk_canbreak_combo", 0.7f) : 0;
    // IsAbility would only be true for the task "Ability 2".
    const float turnEnd = TurnEnd(markers, task.GetName().starts_with("Ability"));
    // Outside attacks both rotation markers are -1, not 0 like the combo marker, so code that
    // tests them must not treat the two values alike.
    m_mrkCanRotateBefore = m_isAttackTask ? markers.GetMarkerFrame("mrk_can_rotate_before", turnEnd) : -1;
    m_mrkCanRotateAfter = m_isAttackTask ? markers.GetMarkerFrame("mrk_can_rotate_after", 0.8f) : -1;
}

void CharacterLocomotionStateHuman::OnTaskQueued(CharacterTask& task) {
    // Each call overwrites both flags, so they describe the task queued last.
    m_isAttackTaskNext = m_locomotion->TaskIDs->IsAttack(task.GetID());
    m_isHitTaskNext = m_locomotion->TaskIDs->IsHit(task.GetID());
}

float CharacterLocomotionStateHuman::GetActiveDustFallDownMarker() const {
    // The general marker wins if both exist: 0.6 and 0.5 give 0.6, while -1 and 0.5 give 0.5. A
    // marker at 0 is valid, hence the comparison with >=.
    return m_mrkDustFallDown >= 0 ? m_mrkDustFallDown : m_mrkDustFallDownFront;
}

LocomotionStateSyncData CharacterLocomotionStateHuman::ToSyncData() const {
    // The values are matched by position. Four of them are floats, so a different order here or in
    // the struct would compile and silently swap the periods.
    return {m_hitImmuneStartBlock, m_hitImmuneTimeStart, m_hitImmuneTimeEnd, m_shockTimeStart, m_shockTimeEnd};
}
void CharacterLocomotionStateHuman::ApplySyncData(const LocomotionStateSyncData& data) {
    m_hitImmuneStartBlock = data.HitImmuneStartBlock;
    m_hitImmuneTimeStart = data.HitImmuneTimeStart;
    m_hitImmuneTimeEnd = data.HitImmuneTimeEnd;
    m_shockTimeStart = data.ShockTimeStart;
    m_shockTimeEnd = data.ShockTimeEnd;
}

bool CharacterLocomotionStateHuman::IsStand() const { return m_locomotion->TaskIDs->IsStand(m_ids.m_curID); }
bool CharacterLocomotionStateHuman::IsFalling() const { return m_locomotion->TaskIDs->IsFalling(m_ids.m_curID); }
bool CharacterLocomotionStateHuman::IsMove() const { return m_locomotion->TaskIDs->IsMove(m_ids.m_curID); }
bool CharacterLocomotionStateHuman::IsMoveNext() const { return m_locomotion->TaskIDs->IsMove(m_ids.m_nextID); }
bool CharacterLocomotionStateHuman::IsAbility() const { return m_locomotion->TaskIDs->IsAbility(m_ids.m_curID); }
bool CharacterLocomotionStateHuman::IsAbilityNext() const { return m_locomotion->TaskIDs->IsAbility(m_ids.m_nextID); }
bool CharacterLocomotionStateHuman::IsStun() const { return m_locomotion->TaskIDs->IsStun(m_ids.m_curID); }
// Takes an ID so that IsThrow() and IsThrowNext() share the special case for the Strider.
bool CharacterLocomotionStateHuman::IsThrow(int32_t taskId) const {
    const CharacterTaskIDsHuman& ids = *m_locomotion->TaskIDs;
    const bool isStrider = m_locomotion->Character->ViewType == CharacterViewType::Strider;
    return ids.IsThrow(taskId) || (isStrider && ids.IsAbility(taskId)); // its "Ability 2" is a throw
}
bool CharacterLocomotionStateHuman::IsBlocking() const { return m_locomotion->TaskIDs->IsBlocking(m_ids.m_curID); }
bool CharacterLocomotionStateHuman::IsInteract() const { return m_locomotion->TaskIDs->IsInteract(m_ids.m_curID); }
bool CharacterLocomotionStateHuman::IsInteractNext() const { return m_locomotion->TaskIDs->IsInteract(m_ids.m_nextID); }
bool CharacterLocomotionStateHuman::IsRobbing() const { return IsRobbingStart() || IsRobbingEnd(); }
bool CharacterLocomotionStateHuman::IsRobbingStart() const {
    return m_locomotion->TaskIDs->IsRobbingStart(m_ids.m_curID);
}
bool CharacterLocomotionStateHuman::IsRobbingEnd() const { return m_locomotion->TaskIDs->IsRobbingEnd(m_ids.m_curID); }
bool CharacterLocomotionStateHuman::IsFunnyStand() const { return m_locomotion->TaskIDs->IsFunnyStand(m_ids.m_curID); }
bool CharacterLocomotionStateHuman::IsFunnyRunToEnemy() const {
    return m_locomotion->TaskIDs->IsFunnyRunToEnemy(m_ids.m_curID);
}
// Stays true after the fall has been reported; it ends when OnTaskEnd clears the markers or a task
// without them starts.
bool CharacterLocomotionStateHuman::IsDustFallDown() const { return GetActiveDustFallDownMarker() >= 0; }
