/*
 * Binds the named human tasks to the IDs of a loaded character and sorts IDs into categories. Init
 * looks up each name and stores its ID; the category methods then compare a given ID with the
 * stored ones or search the sets of the combo and hit descriptions. Init also adds to those sets,
 * so it has to run before the categories are asked.
 */
#include "game/characters/animation/CharacterTaskIDsHuman.h"

#include "game/characters/CharacterHuman.h"

void CharacterTaskIDsHuman::Init(CharacterLocomotionHuman& locomotion) {
    m_locomotion = &locomotion.GetDesc();
    m_combo = &locomotion.Character->ComboController().GetDesc();
    m_punchToHitInfo = &locomotion.State->GetPunchToHitInfo();
    // The pairs hold references to the members, so the loop below writes the IDs straight into
    // them.
    const std::pair<int32_t&, const char*> names[] = {
        {Stand, "Idle"},
        {FunnyStand, "Idle Active"},
        {Move, "Move"},
        {MoveHi, "Move Hi"},
        {FunnyRunToEnemy, "Move Active"},
        {MoveStart, "Move Start"},
        {MoveStopL, "Move Stop L"},
        {MoveStopR, "Move Stop R"},
        {StrafeLeft, "Strafe Left"},
        {StrafeLeftStart, "Strafe Left Start"},
        {StrafeLeftStopL, "Strafe Left L Stop"},
        {StrafeLeftStopR, "Strafe Left R Stop"},
        {StrafeRight, "Strafe Right"},
        {StrafeRightStart, "Strafe Right Start"},
        {StrafeRightStopL, "Strafe Right L Stop"},
        {StrafeRightStopR, "Strafe Right R Stop"},
        {Block, "Idle Block"},
        // Picking things up and lighting fires look the same.
        {PickUpFire, "Torch Pick Up"},
        {PickUpKey, "Torch Pick Up"},
        {PickUpGrail, "Torch Pick Up"},
        {PickUpLoot, "Torch Pick Up"},
        {BurnFire, "Torch Pick Up"},
        {RobbingStart, "Robbery Come In 1"},
        {RobbingEndStandart, "Robbery Come Out 1"},
        {RobbingEndLancelot, "Robbery Come Out 2"},
        {RobbingEndAlternative, "Robbery Come Out 3"},
        {Throw, "Throw"},
        {SuperAbility, "Ability 1"},
        {Ability, "Ability 2"},
        {Falling, "HIT Drop"},
        {Stunning, "Idle Stunning"},
        {StartStunning, "Start Stunning"},
        {Victory, "Victory"},
    };
    // GetTaskID reads m_locomotion, which is why that pointer is set first.
    for (const auto& [id, name] : names) id = GetTaskID(name);
    // These insertions change the descriptions themselves, not copies. They make IsHit true for
    // Stunning and IsAttack true for Throw. A negative ID means no task and must stay out of the
    // sets.
    if (Stunning >= 0) m_punchToHitInfo->GetHitTasks().insert(Stunning);
    if (Throw >= 0) m_combo->GetAttackTasks().insert(Throw);
}

int32_t CharacterTaskIDsHuman::GetTaskID(std::string_view name) const { return m_locomotion->GetTaskIDByName(name); }

bool CharacterTaskIDsHuman::IsAttack(int32_t id) const { return m_combo->GetAttackTasks().contains(id); }

namespace {
/// Returns false for -1, which means no task.
bool IsOneOf(int32_t id, std::initializer_list<int32_t> ids) {
    // Members without a task hold -1, so without the first test an ID of -1 would match them.
    return id >= 0 && std::ranges::find(ids, id) != ids.end();
}
}

bool CharacterTaskIDsHuman::IsMove(int32_t id) const {
    return IsOneOf(
        id, {Move, MoveHi, MoveStart, FunnyRunToEnemy, StrafeLeft, StrafeLeftStart, StrafeRight, StrafeRightStart});
}
// The stop tasks count as standing, while the start tasks belong to IsMove.
bool CharacterTaskIDsHuman::IsStand(int32_t id) const {
    return IsOneOf(id, {Stand, MoveStopL, MoveStopR, FunnyStand, Block, StrafeLeftStopL, StrafeLeftStopR,
                        StrafeRightStopL, StrafeRightStopR});
}
bool CharacterTaskIDsHuman::IsRobbingEnd(int32_t id) const {
    return IsOneOf(id, {RobbingEndStandart, RobbingEndAlternative, RobbingEndLancelot});
}
// Init gives all five the same task name, so the ID alone doesn't tell which of these actions is
// running.
bool CharacterTaskIDsHuman::IsInteract(int32_t id) const {
    return IsOneOf(id, {PickUpFire, PickUpKey, BurnFire, PickUpGrail, PickUpLoot});
}
