/*
 * Turns events of the character, its locomotion and the lock manager into a small state machine,
 * from which Tick decides whether to attack the current opponent. A new target or the start of an
 * attack can set AutoAttack; a manual attack, a block or steering leads to BreakedAttack through
 * Interrupt. Tick stores the chosen action and TakeAutoAttackAction hands it over, so Tick has to
 * run first. If the opponent is out of reach or behind an obstacle, an event asks for movement
 * instead.
 */
#include "game/characters/locomotion/AutoAttackController.h"

#include "game/battle/IMainManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/targeting/LockManager.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterHuman.h"

void AutoAttackController::Init(CharacterHuman& character) {
    m_character = &character;
    m_currentState = State::None;
    AutoLockActive = false;
    CharacterLocomotionHuman& locomotion = character.Locomotion();
    m_subscriptions.Add(character.EventChangeTarget, Method<&AutoAttackController::OnChangeTarget>(this));
    m_subscriptions.Add(character.EventAttackStarted, Method<&AutoAttackController::OnAttackStarted>(this));
    m_subscriptions.Add(character.EventAttackEnd, Method<&AutoAttackController::OnAttackEnd>(this));
    m_subscriptions.Add(locomotion.EventTaskStartedAction, Method<&AutoAttackController::OnTaskStarted>(this));
    m_subscriptions.Add(locomotion.EventTaskEnded, Method<&AutoAttackController::OnTaskEnded>(this));
    m_subscriptions.Add(GameProgram().BattleController()->LockManager->EventUnLockFinished,
                        Method<&AutoAttackController::OnUnLockFinished>(this));
    m_subscriptions.Add(character.StateController().EventSignificantChangeMove,
                        Method<&AutoAttackController::OnSignificantChangeMove>(this));
}

void AutoAttackController::DeInit() {
    // Goes first, because the handlers dereference m_character and mustn't run once it is null.
    m_subscriptions.Clear();
    m_character = nullptr;
    m_opponent = nullptr;
}

bool AutoAttackController::Enabled() const {
    const bool isDecided = IsAnyFinish(GameProgram().Session()->SessionState());
    return !isDecided && (m_forceAutoAttack || !m_character->IsControlledByAI());
}

float AutoAttackController::CalculateAutoAttackDistance(const Character& character) {
    // A sector range of 2 gives 2 * 2.5 = 5; without a weapon there is no extra reach.
    const auto weapon = character.MainWeapon();
    return weapon ? weapon->GetSectorRange() * ExtraReachFactor : 0;
}

void AutoAttackController::Interrupt() {
    if (!m_forceAutoAttack) m_currentState = State::BreakedAttack;
}

// ---- Update

void AutoAttackController::Tick() {
    // Cleared before the early return, so that an action nobody took after the last Tick can't be
    // taken once the controller is disabled.
    m_currentAutoAttackAction = CharacterAction::Number;
    if (!Enabled()) return;
    const CharacterLocomotionStateHuman& state = *m_character->Locomotion().State;
    // Without this, a press that never led to an attack would keep m_isManualAttack set and hold
    // back automatic attacks, as no OnAttackEnd would clear it.
    if (!state.IsAttack() && !state.IsAttackNext()) m_isManualAttack = std::exchange(m_isNextManualAttack, false);
    if (CharacterStateControllerHuman::IsAttackAction(m_character->StateController().GetPressedAttack())) {
        // A press during a manual attack counts for the following one. The first press sets only
        // m_isManualAttack, the second also m_isNextManualAttack; when the first attack ends, that
        // value moves over, so the second attack is manual too.
        m_isNextManualAttack |= m_isManualAttack;
        m_isManualAttack = true;
        Interrupt();
    }
    m_currentAutoAttackAction = CalcAutoAttackAction();
}

CharacterAction AutoAttackController::TakeAutoAttackAction() {
    return std::exchange(m_currentAutoAttackAction, CharacterAction::Number); // Number means none
}

CharacterAction AutoAttackController::CalcAutoAttackAction() {
    const bool mayAttack = !m_isManualAttack && m_currentState == State::AutoAttack &&
                           m_character->CanSetState(AutoAttackAction, 1) && m_character->IsCanAttack(m_opponent);
    // ProcessAutoMovement is evaluated last because it can raise EventNeedMoveToTarget, and the
    // character mustn't be sent to a target that it may not attack now.
    return mayAttack && !ProcessAutoMovement() ? AutoAttackAction : CharacterAction::Number;
}

bool AutoAttackController::ProcessAutoMovement() {
    if (CharacterHelper::IsCanInteract(*m_character, m_opponent, CalculateAutoAttackDistance(*m_character))) {
        // A ray resets the counter to 5. The next four calls within reach count down to 4, 3, 2
        // and 1 and reuse Obstructed; the fifth reaches 0 and casts again. Setting the counter to
        // 0 therefore forces a ray at the next such call.
        if (--m_skippedRaycastsLeft <= 0) { // raycasts are expensive
            Obstructed = !Character::RaycastMeleeHitLineOfSight(*m_character, *m_opponent);
            m_skippedRaycastsLeft = MaxSkippedRaycastCount;
        }
        if (!Obstructed) return false;
    }
    if (Enabled() && !m_character->StateController().IsRunToTarget) EventNeedMoveToTarget.SafeInvoke();
    return true;
}

// ---- Events

void AutoAttackController::OnAttackStarted(Character&) {
    if (m_isManualAttack || !m_enableAutoAttack) return;
    if (!m_opponent) return Interrupt();
    if (!m_character->IsCanAttack(m_opponent) || !m_character->CanSetState(AutoAttackAction, 1)) return;
    m_currentState = State::AutoAttack;
    m_skippedRaycastsLeft = 0;
    ProcessAutoMovement();
}
void AutoAttackController::OnAttackEnd(Character&) { m_isManualAttack = std::exchange(m_isNextManualAttack, false); }

void AutoAttackController::OnTaskStarted(CharacterTask&, CharacterAction action) {
    m_lastStartedTask = action;
    if (action != CharacterAction::Block) return;
    // Must be saved before Interrupt overwrites it: AutoAttack becomes BreakedAttack during the
    // block, and OnTaskEnded brings it back.
    m_stateBeforeBlock = m_currentState;
    Interrupt();
}
void AutoAttackController::OnTaskEnded(CharacterHuman&, CharacterTask&) {
    if (m_lastStartedTask == CharacterAction::Block && m_enableAutoAttack && !m_forceAutoAttack)
        m_currentState = m_stateBeforeBlock;
    m_lastStartedTask = CharacterAction::Number;
}

void AutoAttackController::OnChangeTarget(Character&, base::Ptr<ITarget>, base::Ptr<ITarget> newTarget) {
    // Set before the checks, because the return for a null target keeps it: OnUnLockFinished asks
    // for another target only in this state.
    m_currentState = State::AutoAttack;
    m_opponent = base::Ref<ITarget>(newTarget.Get());
    m_skippedRaycastsLeft = 0;
    Obstructed = false;
    if (!m_enableAutoAttack) return Interrupt();
    if (!newTarget) return;
    if (!m_character->IsCanAttack(newTarget) || newTarget->TargetType() == TargetType::Drakar) return Interrupt();
    if (m_isManualAttack && AutoLockActive) Interrupt();
    ProcessAutoMovement();
}

namespace {
/// True if there is nothing left to attack.
bool IsDefeated(const ITarget& target) {
    switch (target.TargetType()) {
    case TargetType::Character: {
        const auto& character = static_cast<const CharacterHuman&>(target);
        return character.IsRegistered() && character.Dead();
    }
    case TargetType::Breakable: return static_cast<const BreakableBase&>(target).IsDestroy();
    case TargetType::Drakar: return static_cast<const Drakar&>(target).IsDestroyed;
    default: return false;
    }
}
}

void AutoAttackController::OnUnLockFinished(CharacterHuman& character, base::Ptr<ITarget> lastTarget, bool) {
    if (m_character != &character || !Enabled() || m_opponent || !m_enableAutoAttack) return;
    // Two characters can kill each other at the same time.
    const bool hasWon = lastTarget && IsDefeated(*lastTarget) && !character.Dead();
    if (hasWon && m_currentState == State::AutoAttack)
        EventWantLock.SafeInvoke();
    else
        Interrupt();
}

void AutoAttackController::OnSignificantChangeMove(CharacterHuman&, Vector2f, bool moveByStick, bool) {
    if (!moveByStick) return;
    // A player who steers during a block doesn't want to attack after it.
    if (m_currentState == State::BreakedAttack) m_stateBeforeBlock = State::BreakedAttack;
    Interrupt();
}

// ---- External control

void AutoAttackController::SetEnableAutoAttack(bool value) {
    m_enableAutoAttack = value;
    // Enabling doesn't resume the attacks by itself: BreakedAttack stays until a new target or the
    // start of an attack sets AutoAttack.
    if (!value) Interrupt();
}
void AutoAttackController::BreakAutoAttack() { Interrupt(); }
void AutoAttackController::OnLockOnSameTarget() {
    const base::Ref<ITarget> target = m_character->Target();
    // Handles the target like a new one, which restarts interrupted attacks and discards the old
    // result of the raycast.
    OnChangeTarget(*m_character, target, target);
}
void AutoAttackController::SetForceAutoAttack(bool value) {
    if (value) {
        // CalcAutoAttackAction tests m_isManualAttack even while attacks are forced, so a leftover
        // manual attack would delay the first forced one.
        m_isManualAttack = m_isNextManualAttack = false;
        m_enableAutoAttack = true;
        m_currentState = State::AutoAttack;
    }
    m_forceAutoAttack = value;
}
