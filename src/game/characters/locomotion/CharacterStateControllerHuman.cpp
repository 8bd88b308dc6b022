/*
 * Keeps one number per action as a character's input and turns requested moves into movement
 * input. SetNextMove only stores a move; Tick raises its event and then applies what is pending.
 * Applying a move can end a run to the target, and listeners hear of it only when the movement has
 * changed enough. Walking to a point is a separate mode that switches off the navigation agent
 * while it lasts.
 */
#include "game/characters/locomotion/CharacterStateControllerHuman.h"

#include "core/diagnostics/Assert.h"
#include "game/battle/IMainManager.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/TargetTerrain.h"

using Action = CharacterAction;

void CharacterStateControllerHuman::SetState(Action action, float value) {
    // The action may have been received from another program, so it can be invalid.
    if (action < Action::Number) m_states[static_cast<size_t>(action)] = value;
}
float CharacterStateControllerHuman::State(Action action) const {
    // An invalid action reads as not pressed, which matches SetState ignoring it.
    return action < Action::Number ? m_states[static_cast<size_t>(action)] : 0;
}

// The order of the list is the priority, since the first pressed action wins.
Action CharacterStateControllerHuman::FirstPressed(std::initializer_list<Action> actions) const {
    const auto pressed = std::ranges::find_if(actions, [this](Action action) { return State(action) != 0; });
    return pressed == actions.end() ? Action::Number : *pressed;
}
Action CharacterStateControllerHuman::GetPressedAbility() const {
    return FirstPressed({Action::SuperAbility, Action::Ability, Action::SuperAbilityEnd, Action::AbilityEnd});
}
Action CharacterStateControllerHuman::GetPressedAttack() const {
    // Abilities come before attacks: with Ability and Attack1 both pressed, the result is Ability.
    const Action ability = GetPressedAbility();
    return ability != Action::Number ? ability : FirstPressed({Action::Attack1, Action::Attack2});
}

BXList<uint8_t> CharacterStateControllerHuman::GetActiveStates() const {
    BXList<uint8_t> active;
    for (uint8_t action = 0; action < m_states.size(); ++action)
        if (m_states[action] > 0) active.Add(action);
    return active;
}

void CharacterStateControllerHuman::ResetStates() {
    for (uint8_t action = 0; action < m_states.size(); ++action)
        if (!IsLoopAction(Action{action})) m_states[action] = 0;
}
void CharacterStateControllerHuman::ResetLoopStates() {
    for (uint8_t action = 0; action < m_states.size(); ++action)
        if (IsLoopAction(Action{action})) m_states[action] = 0;
}

// Decides which of the two resets clears an action. ResetLoopStates clears those listed here and
// ResetStates clears the others, so a new held action must be added here to survive ResetStates.
bool CharacterStateControllerHuman::IsLoopAction(Action action) {
    switch (action) {
    case Action::MoveX:
    case Action::MoveY:
    case Action::Block:
    case Action::ThrowingManual:
    case Action::Strafe: return true;
    default: return false;
    }
}
bool CharacterStateControllerHuman::IsMoveBrakeAction(Action action) {
    // Depends on the order of the enum: an action inserted between Attack1 and ThrowingAutomatic
    // also interrupts movement.
    return action >= Action::Attack1 && action <= Action::ThrowingAutomatic;
}
bool CharacterStateControllerHuman::IsAbilityAction(Action action) {
    switch (action) {
    case Action::SuperAbility:
    case Action::Ability:
    case Action::SuperAbilityEnd:
    case Action::AbilityEnd: return true;
    default: return false;
    }
}

Action CharacterStateControllerHuman::GetActionByName(std::string_view name) {
    const std::optional<Action> action = base::TryParseEnum<Action>(name);
    // Rejects a name that parses to Number or beyond, since these aren't real actions. Callers can
    // pass the returned Number to SetState, which ignores it.
    if (action && *action < Action::Number) return *action;
    BX::Core::Assert::Throw(base::Format("Unknown action name '{0}'!", name));
    return Action::Number;
}

void CharacterStateControllerHuman::SetNextMove(float moveX, float moveY, bool moveByStick, bool needResetRunToTarget,
                                                float hostTime) {
    if (!std::isfinite(moveX) || !std::isfinite(moveY)) return; // any client can send these values
    if (hostTime > 0) {
        // The local player decides where to move, but the host can stop the character.
        const bool isOwnMove = m_character->IsLocalPlayer() && !needResetRunToTarget && (moveX != 0 || moveY != 0);
        // Drops host moves that arrive out of order: after one from time 12.5, one from 12.4 is
        // ignored, while an equal time is accepted. A move refused as the player's own doesn't
        // advance the last host time.
        if (hostTime < m_lastHostTime || isOwnMove) return;
        m_lastHostTime = hostTime;
    }
    // There is room for one move, so a second call before the tick replaces the first.
    m_nextMove = {moveX, moveY};
    m_nextMoveByStick = moveByStick;
    m_nextMoveNeedResetRunToTarget = needResetRunToTarget;
    m_hasNextMove = true;
}

void CharacterStateControllerHuman::Tick() {
    // Raised before the check, so a move that a handler sets here is applied in this same tick.
    EventTick.SafeInvoke();
    if (m_hasNextMove) ApplyNextMove();
}

void CharacterStateControllerHuman::ApplyNextMove() {
    // Cleared first, so a move that the character can't make now is dropped and not tried again at
    // the next tick.
    m_hasNextMove = false;
    const Vector2f move = m_nextMove;
    if (!m_character->CanSetState(Action::MoveX, move.X) || !m_character->CanSetState(Action::MoveY, move.Y)) return;

    const bool isByStick = m_nextMoveByStick;
    // Players often order a run while they steer, and then release the stick. Clients also repeat that it is released.
    if (IsRunToTarget && isByStick && !m_nextMoveNeedResetRunToTarget && move.X == 0 && move.Y == 0) return;
    // A run ends on an explicit request from any source, but a steering stick ends it only where
    // the battle logic runs locally.
    const bool endsRun =
        IsRunToTarget && (m_nextMoveNeedResetRunToTarget || (isByStick && GameProgram().IsLocalBattleLogic()));
    if (endsRun) {
        m_character->Locomotion().ModeNormal->RunToTarget(/*run*/ false); // also sets the next move to 0, so restore it
        m_nextMove = move;
        m_nextMoveByStick = isByStick;
        m_nextMoveNeedResetRunToTarget = true;
        // RunToTarget has left a new move pending. Without this, the next tick would apply the
        // move a second time.
        m_hasNextMove = false;
    }
    SetState(Action::MoveX, move.X);
    SetState(Action::MoveY, move.Y);

    constexpr float MinChange = 0.5f;
    // Compares with the last reported move, not the last applied one, so small steps add up. After
    // a report at 0, 0.3 is silent and 0.5 is reported; then 0.9 is silent and 1.0 is reported.
    // Ending a run is reported whatever the change.
    if (endsRun || std::abs(move.X - m_lastSentMoveX) >= MinChange || std::abs(move.Y - m_lastSentMoveY) >= MinChange) {
        m_lastSentMoveX = move.X;
        m_lastSentMoveY = move.Y;
        EventSignificantChangeMove.SafeInvoke(*m_character, move, isByStick, m_nextMoveNeedResetRunToTarget);
    }
    m_nextMoveNeedResetRunToTarget = false;
}

void CharacterStateControllerHuman::SetMoveToPoint(bool isMove, base::Ref<TargetTerrain> targetPoint) {
    // Only a change of mode has an effect. To head for another point while already walking to one,
    // the mode must first be switched off.
    if (m_isMoveToPoint == isMove) return;
    m_isMoveToPoint = isMove;
    m_targetMovePoint = std::move(targetPoint);
    m_character->NavMeshAgent->SetEnabled(!isMove); // the character is steered directly towards the point
    m_character->Locomotion().ModeNormal->RunToTarget(/*run*/ false);
}

void CharacterStateControllerHuman::SetReachMoveToPoint() {
    // Leaves the mode before raising the event, so a handler can already set the next point.
    SetMoveToPoint(false, nullptr);
    m_character->EventReachMovePoint.SafeInvoke(*m_character);
}
