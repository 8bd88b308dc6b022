#pragma once

#include "core/math/SmallVectors.h"
#include "game/battle/combat/CharacterConfiguration.h"

#include <array>

/// The input of a character, no matter who controls it: one number per action. Held actions stay until they are
/// cleared; all others last one tick.
class CharacterStateControllerHuman : public base::Object {
public:
    using Action = CharacterAction;

    ActionNative<> EventTick;
    /// The current movement, whether the player's stick caused it, and whether it ends a run to the target.
    ActionNative<CharacterHuman&, Vector2f, bool, bool> EventSignificantChangeMove;

    bool IsRunToTarget = false;
    /// True while the character walks to a point before doing anything else, like guards who come out of a house.
    bool IsMoveToPoint() const { return m_isMoveToPoint; }
    const base::Ref<TargetTerrain>& TargetMovePoint() const { return m_targetMovePoint; }

    void Init(CharacterHuman& character) { m_character = &character; }
    void DeInit() { m_character = nullptr; }
    void Tick();

    void SetState(Action action, float value);
    void SetState(Action action, bool value) { SetState(action, value ? 1.0f : 0.0f); }
    float State(Action action) const;
    float StateMoveX() const { return State(Action::MoveX); }
    float StateMoveY() const { return State(Action::MoveY); }
    float StateBlock() const { return State(Action::Block); }
    float StateThrowingManual() const { return State(Action::ThrowingManual); }
    float StateThrowingAutomatic() const { return State(Action::ThrowingAutomatic); }
    float StateInteract() const { return State(Action::Interact); }
    float StateDropFire() const { return State(Action::DropFire); }
    float StateSuperAbility() const { return State(Action::SuperAbility); }
    float StateSuperAbilityEnd() const { return State(Action::SuperAbilityEnd); }
    float StateAbility() const { return State(Action::Ability); }
    float StateAbilityEnd() const { return State(Action::AbilityEnd); }
    float StateRobbingStart() const { return State(Action::RobbingStart); }
    float StateRobbingEnd() const { return State(Action::RobbingEnd); }
    float StateFunnyStand() const { return State(Action::FunnyStand); }
    float StateFunnyRunToEnemy() const { return State(Action::FunnyRunToEnemy); }
    float StateStrafe() const { return State(Action::Strafe); }
    // Action::Number if no such action is pressed.
    Action GetPressedAbility() const;
    Action GetPressedAttack() const; ///< or ability
    BXList<uint8_t> GetActiveStates() const;
    void ResetStates();     ///< clears all actions except held ones
    void ResetLoopStates(); ///< clears only held actions

    static bool IsLoopAction(Action action);      ///< held actions
    static bool IsMoveBrakeAction(Action action); ///< actions that interrupt a movement
    static bool IsAttackAction(Action action) { return action == Action::Attack1 || action == Action::Attack2; }
    static bool IsAbilityAction(Action action);
    /// Returns Action::Number and logs an assertion for an unknown name.
    static Action GetActionByName(std::string_view name);
    /// Returns how many actions there are.
    static int32_t GetActionNumber() { return static_cast<int32_t>(Action::Number); }

    /// Takes effect at the next tick. `hostTime` is greater than 0 for a move that a battle host has sent.
    void SetNextMove(float moveX, float moveY, bool moveByStick, bool needResetRunToTarget, float hostTime);
    bool HasNextMove() const { return m_hasNextMove; }
    void SetMoveToPoint(bool isMove, base::Ref<TargetTerrain> targetPoint);
    void SetReachMoveToPoint();

private:
    Action FirstPressed(std::initializer_list<Action> actions) const;
    void ApplyNextMove();

    std::array<float, static_cast<size_t>(Action::Number)> m_states{};
    Vector2f m_nextMove;
    bool m_nextMoveByStick = false;
    bool m_nextMoveNeedResetRunToTarget = false;
    bool m_hasNextMove = false;
    float m_lastHostTime = 0;
    float m_lastSentMoveX = 0;
    float m_lastSentMoveY = 0;
    bool m_isMoveToPoint = false;
    base::Ref<TargetTerrain> m_targetMovePoint;
    base::Ptr<CharacterHuman> m_character;
};
