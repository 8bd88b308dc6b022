/*
 * Holds the IDs of the human tasks and answers which category an ID belongs to. Some categories
 * are plain comparisons with the stored IDs; attacks, hits, deaths and blocked hits are looked up
 * in sets owned by the combo and hit descriptions. Init fills the IDs and the three pointers, so
 * it comes before any of the queries.
 */
#pragma once

#include "game/characters/animation/HitReactions.h"

/// The tasks that all humans have, by name, and the categories of tasks.
class CharacterTaskIDsHuman : public base::Object {
public:
    // -1 means that there is no such task; it is also the value before Init.
    int32_t Stand = -1, FunnyStand = -1, Move = -1, MoveHi = -1, FunnyRunToEnemy = -1, MoveStart = -1, MoveStopL = -1,
            MoveStopR = -1, StrafeLeft = -1, StrafeLeftStart = -1, StrafeLeftStopL = -1, StrafeLeftStopR = -1,
            StrafeRight = -1, StrafeRightStart = -1, StrafeRightStopL = -1, StrafeRightStopR = -1, Block = -1,
            PickUpFire = -1, PickUpKey = -1, PickUpGrail = -1, PickUpLoot = -1, BurnFire = -1, RobbingStart = -1,
            RobbingEndStandart = -1, RobbingEndLancelot = -1, RobbingEndAlternative = -1, Throw = -1, SuperAbility = -1,
            Ability = -1, Falling = -1, Stunning = -1, StartStunning = -1, Victory = -1;

    void Init(CharacterLocomotionHuman& locomotion);
    // Only GetTaskID needs this pointer. The categories keep working afterwards, since they use
    // the stored IDs and the other two pointers.
    void DeInit() { m_locomotion = nullptr; }
    int32_t GetTaskID(std::string_view name) const;

    bool IsAttack(int32_t id) const;
    bool IsHit(int32_t id) const { return m_punchToHitInfo->GetHitTasks().contains(id); }
    bool IsDead(int32_t id) const { return m_punchToHitInfo->GetDeadTasks().contains(id); }
    /// Also true for the reactions to blocked hits.
    bool IsBlocking(int32_t id) const { return id == Block || m_punchToHitInfo->GetHitBlockTasks().contains(id); }
    // Narrower than IsBlocking: the reactions to blocked hits don't count.
    bool IsBlock(int32_t id) const { return id == Block; }
    bool IsMove(int32_t id) const;
    bool IsStand(int32_t id) const;
    bool IsFalling(int32_t id) const { return id == Falling; }
    bool IsThrow(int32_t id) const { return id == Throw; }
    bool IsRobbingStart(int32_t id) const { return id == RobbingStart; }
    bool IsRobbingEnd(int32_t id) const;
    bool IsInteract(int32_t id) const;
    bool IsSuperAbility(int32_t id) const { return id == SuperAbility; }
    bool IsAbility(int32_t id) const { return id == Ability; }
    bool IsFunnyStand(int32_t id) const { return id == FunnyStand; }
    bool IsFunnyRunToEnemy(int32_t id) const { return id == FunnyRunToEnemy; }
    // Covers the stun and its opening task, whereas Init explicitly adds only Stunning to the hit
    // tasks.
    bool IsStun(int32_t id) const { return id == Stunning || id == StartStunning; }

private:
    base::Ptr<const CharacterLocomotionDesc> m_locomotion;
    base::Ptr<CharacterComboControllerDesc> m_combo;
    base::Ptr<PunchToHitInfo> m_punchToHitInfo;
};
