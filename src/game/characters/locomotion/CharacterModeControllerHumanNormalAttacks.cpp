/*
 * Turns pressed, remembered and automatic attacks into combo steps, starts blocks, and adds the
 * magnet's movement. ProcessAttack proposes an action to the combo controller through
 * TryProcessPressedAttack. QueueNextCombo then moves the combo on and QueueCombo plays its task,
 * or ContinueCombo ends the combo. An attack that comes too early waits in m_lateAttack until
 * TakeLateAttack collects it, and a block discards it. The magnet runs apart from this:
 * ActivateMagnet arms it for one task, and ProcessMagnet adds to MovementCorrection on each call
 * until the magnet is done, after which attacks use their own pull.
 */
#include "core/utils/RandomUtils.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/animation/HitProcessingRuleSet.h"
#include "game/effects/CharacterEffect.h"

// Attacks, combos and blocks of a living character, and the magnet that pulls it towards its target.

using BX::Core::RandomUtils;

// ---- Combos

/// With `sync`, the attack has already been decided, and isn't proposed again.
bool CharacterModeControllerHumanNormal::ProcessAttack(bool sync) {
    const bool isLocal = GameProgram().IsLocalBattleLogic();
    if (!m_ls->IsAttack() && !m_ls->IsAttackNext()) {
        // Read before the reset, so that the event is sent only if there was a combo to end.
        const bool hadCombo = m_comboController->GetCurAction() || m_comboController->GetNextAction();
        bool penalty = false;
        GameProgram().BattleController()->CombatRuleSet->DetermineAttackPenalty(*m_character, penalty);
        m_comboController->Reset(penalty);
        if (hadCombo && !sync) EventMPComboReset.SafeInvoke(*m_character);
    }
    if (sync || isLocal) {
        const CharacterAction pressed = m_input->GetPressedAttack(); // Number means none
        CharacterAction action = pressed;
        const bool isStriking = m_ls->IsAttack();
        // The animation of an ability counts as an attack, but other attacks can follow it at once.
        if (!isStriking || !(m_comboController->GetCurAction() || m_comboController->IsPenalty())) {
            // Taken even if a new press wins, because taking empties the memory. Otherwise the
            // older attack could come back after the newer one.
            const CharacterAction lateAttack = TakeLateAttack();
            if (pressed == CharacterAction::Number) action = lateAttack;
        }
        // Automatic attacks come last: only if nothing was pressed or remembered, and no combo
        // action is current.
        if (action == CharacterAction::Number && isLocal && !m_comboController->GetCurAction())
            action = m_autoAttackController->TakeAutoAttackAction();
        const bool isAccepted = TryProcessPressedAttack(action);
        if (isAccepted && m_input->IsRunToTarget) RunToTarget(/*run*/ false);
        // An attack that doesn't fit into the combo waits until the combo is over.
        const bool isComboEnding = m_comboController->IsPenalty() || !m_comboController->GetNextAction();
        // Stores the press and not the chosen action, so a late attack that is refused again
        // doesn't get a new age.
        if (isLocal && isStriking && !isAccepted && isComboEnding &&
            CharacterStateControllerHuman::IsAttackAction(pressed) && !m_character->IsControlledByAI())
            RememberAttack(pressed);
    }
    if (m_comboController->IsPenalty()) return false;
    if (m_ls->IsAttack()) {
        if (ProcessComboCanBreakOrQueueLoop()) return true;
        ContinueCombo(sync);
    }
    // ContinueCombo may just have accepted an automatic attack, which is then queued in this same
    // call.
    if (!m_comboController->GetNextAction()) return m_ls->IsAttackNext();
    // The result is ignored. While a next action waits, the caller is told that an attack goes on,
    // even on a client that can't advance the combo without sync.
    QueueNextCombo(sync, /*force*/ false);
    return true;
}

/// Called when the current attack can end. If no other attack follows, the combo ends too.
void CharacterModeControllerHumanNormal::ContinueCombo(bool sync) {
    if (m_comboController->GetNextAction()) return;
    if (GameProgram().IsLocalBattleLogic() && TryProcessPressedAttack(m_autoAttackController->TakeAutoAttackAction())) {
        if (m_input->IsRunToTarget) RunToTarget(/*run*/ false);
        return;
    }
    const bool hasChain = m_character->CharacterEffects.Exists(
        [](const auto& effect) { return effect->template Offers<ICharacterEffectComboChain>(); });
    // A single effect that offers a combo chain spares the character the penalty.
    m_comboController->Reset(/*isPenalty*/ !hasChain);
    if (!sync) EventMPComboReset.SafeInvoke(*m_character);
}

/// An ability can refuse attacks a little longer than its animation lasts: until the battle host reports its end.
bool CharacterModeControllerHumanNormal::CanFollowAbility(CharacterAction action, float value) const {
    const auto isRefusing = [=](const auto& effect) {
        const auto* allower = effect->template As<ICharacterEffectStateAllower>();
        bool ignoreLoopActions = false;
        return allower && effect->template Offers<ICharacterEffectAnimated>() &&
               !allower->IsStateAllowed(action, value, ignoreLoopActions);
    };
    // True means that the attack has to wait, not that it may start. A value of 0, the release of
    // a button, never waits.
    return value != 0 && CharacterStateControllerHuman::IsAttackAction(action) && !m_character->IsControlledByAI() &&
           (m_isCharacterEffectPresent || m_character->CharacterEffects.Exists(isRefusing));
}

void CharacterModeControllerHumanNormal::SetOrDelayState(CharacterAction action, float value) {
    if (action == CharacterAction::Block && value != 0) m_lateAttack = CharacterAction::Number; // no longer wanted
    // A held back attack doesn't reach the input. The local battle logic keeps it for
    // TakeLateAttack instead.
    if (!CanFollowAbility(action, value))
        m_input->SetState(action, value);
    else if (GameProgram().IsLocalBattleLogic())
        RememberAttack(action);
}

// There is room for one attack: a newer one replaces the older and restarts its age.
void CharacterModeControllerHumanNormal::RememberAttack(CharacterAction attack) {
    m_lateAttack = attack;
    m_lateAttackTime = TimeManager::Time;
}

/// Returns Number if there is none, or if the player can't want it any more.
CharacterAction CharacterModeControllerHumanNormal::TakeLateAttack() {
    constexpr float MaxAge = 1.5f; // seconds; a bit longer than a strong attack
    // The memory is emptied even if the attack turns out to be too old. One remembered at 10 s is
    // still returned at 11.5 s, but at 11.6 s it is dropped.
    const CharacterAction attack = std::exchange(m_lateAttack, CharacterAction::Number);
    const bool isWanted =
        TimeManager::Time - m_lateAttackTime <= MaxAge && !IsAnyFinish(GameProgram().Session()->SessionState());
    return isWanted ? attack : CharacterAction::Number;
}

bool CharacterModeControllerHumanNormal::TryProcessPressedAttack(CharacterAction inputAction) {
    // A heavy attack replaces a normal one that hasn't started yet.
    const bool isNextAttackChosen = m_comboController->GetNextAction() && inputAction != CharacterAction::Attack2;
    if (inputAction == CharacterAction::Number || isNextAttackChosen) return false;
    // Input that leaves the combo in a penalty counts as refused, so callers don't stop a run for
    // it.
    return m_comboController->Process(static_cast<int32_t>(inputAction)) && !m_comboController->IsPenalty();
}

bool CharacterModeControllerHumanNormal::ProcessAttackBeforeCanBreakCombo() const {
    // With a marker of 0.6, this is true at a normalized time of 0.5 and false from 0.6 on.
    return m_ls->IsAttack() && m_curTask->NormalizedTime() < m_ls->m_mrkCanBreakCombo;
}

bool CharacterModeControllerHumanNormal::QueueLoop() {
    if (m_comboController->GetNextAction() || !m_comboController->IsLoop()) return false;
    // Both flags start afresh, so ChooseAttackDirection searches for a target in the repeated
    // attack as it does in a new one.
    m_isAttackTargetFound = false;
    m_foundFirstOnStartAttack = true;
    QueueCombo(*m_comboController->GetCurAction());
    return true;
}

bool CharacterModeControllerHumanNormal::QueueNextCombo(bool sync, bool force) {
    const auto* next = m_comboController->GetNextAction();
    if (!next) return false;
    if (!sync && !force) {
        if (!GameProgram().IsLocalBattleLogic()) return false;
        // Sent before GoToNextAction moves the cursor, while `next` is still the action to
        // announce. Calls with sync or force skip both the check and the event.
        EventMPProcessNextAction.SafeInvoke(*m_character, next->m_input->m_input);
    }
    const auto* cursor = m_comboController->GoToNextAction(force);
    return cursor && QueueCombo(*cursor);
}

bool CharacterModeControllerHumanNormal::QueueCombo(const CharacterComboController::Cursor& cursor) {
    const auto& [id, startPoint] = RandomUtils::GetRandomElement(cursor.m_input->m_tasks);
    const auto task = m_locomotion->FindTask(id);
    if (!task) return false;
    const auto& starts = task->GetMarkers().GetStartPoints();
    // An index without a matching start point begins at 0: with two start points, index 1 is used
    // and index 2 isn't.
    task->SetCurrentTime(startPoint < starts.Count() ? starts[startPoint] : 0);

    const auto& gore = cursor.m_input->m_deadGore;
    const int32_t chance = RandomUtils::GetRandomNumber(0, 100);
    // Chosen once per attack, so both weapons get the same group.
    const auto* goreGroup =
        gore ? gore->FindGoreGroup(static_cast<float>(m_comboController->GetComboCounter()), chance) : nullptr;
    for (const auto& weapon : {m_character->LeftWeapon, m_character->RightWeapon})
        if (weapon)
            weapon->OnStartAttack(*task, cursor.m_action->m_power, goreGroup,
                                  static_cast<CharacterAction>(cursor.m_input->m_input));
    // Keeps the attack from being broken off. ProcessBlock lifts this again when a block has to
    // interrupt it.
    task->SetCanBreak(false);
    return m_dispatcher->PlayTask(*task, /*queued*/ false);
}

void CharacterModeControllerHumanNormal::CancelAttack() {
    if (m_ls->IsAttack()) PlayTask(m_id->Stand);
}

// ---- Blocks

bool CharacterModeControllerHumanNormal::ProcessBlock() {
    if (m_ls->IsAbility() || m_ls->IsAbilityNext() || m_input->StateBlock() == 0) return false;
    m_lateAttack = CharacterAction::Number;
    RunToTarget(/*run*/ false);
    // The reaction to a blocked hit plays to its end, and the block is queued behind it.
    if (m_ls->GetPunchToHitInfo().GetHitBlockTasks().contains(m_curID)) {
        PlayTaskQueued(m_id->Block);
        return true;
    }
    if (m_ls->IsAttack()) {
        // QueueCombo made the attack unbreakable, so without this the block below couldn't
        // interrupt it.
        m_curTask->SetCanBreak(true);
    } else if (m_ls->IsHit() && IsHitImmuneBlockableTimeActive()) {
        // A hit becomes breakable here only from the middle of its animation. Before that, just
        // the wish to block is noted.
        if (m_curTask->NormalizedTime() >= 0.5f) {
            m_curTask->SetCanBreak(true);
            m_ls->m_hitImmuneStartBlock = false;
        }
        m_ls->m_hitImmuneIsBlocking = true;
    } else if (!m_id->IsBlock(m_curID)) {
        m_ls->m_hitImmuneStartBlock = true;
    }
    PlayTask(m_id->Block);
    return true;
}

// ---- The magnet

float CharacterModeControllerHumanNormal::MagnetDistanceLeft() const {
    // Negative if the character is closer than it should stop: at 1.5 from the target with a
    // MagnetTargetDist of 2, it is -0.5.
    return Vector3f::Distance(m_character->Position(), m_lastMagnetTargetPos) - MagnetTargetDist;
}

void CharacterModeControllerHumanNormal::ActivateMagnet(float magnetTargetDist, float magnetPower,
                                                        base::Ptr<CharacterTask> task, Vector3f lastTargetPos) {
    m_magnetDone = false;
    m_mrkMagnetStart = task->GetMarkers().GetMarkerFrame("mrk_magnet_start", 0);
    m_mrkMagnetEnd = task->GetMarkers().GetMarkerFrame("mrk_magnet_end", 1);
    MagnetPower = magnetPower;
    MagnetTargetDist = magnetTargetDist;
    // The task has to be the current one by the next ProcessMagnet call, or the magnet ends
    // without pulling.
    m_magnetTask = task;
    m_lastMagnetTargetPos = lastTargetPos;
}

void CharacterModeControllerHumanNormal::ProcessMagnet() {
    if (!m_magnetDone)
        ProcessAbilityMagnet();
    else if (m_ls->IsAttack())
        ProcessAttackMagnet();
}

void CharacterModeControllerHumanNormal::ProcessAbilityMagnet() {
    if (m_curTask != m_magnetTask) {
        m_magnetDone = true;
        return;
    }
    const float time = m_curTask->NormalizedTime();
    if (time < m_mrkMagnetStart) return;
    const Vector3f position = m_character->Position();
    const auto offsetTo = [&](Vector3f target) { return Vector3f(target.X - position.X, 0, target.Z - position.Z); };
    const bool hasTarget = TargetIsValid(*m_character);
    if (hasTarget) m_lastMagnetTargetPos = m_character->GetTargetPos();
    Vector3f offset = offsetTo(m_lastMagnetTargetPos);
    if (!hasTarget && UpdateMagnetTargetPosByDir) {
        // Without a target, the point keeps its distance but moves in front of the character. The
        // flag is cleared below, so this happens once per request.
        m_lastMagnetTargetPos = position + m_character->Direction().normalized() * offset.magnitude();
        offset = offsetTo(m_lastMagnetTargetPos);
    }
    UpdateMagnetTargetPosByDir = false;

    const float distanceLeft = offset.magnitude() - MagnetTargetDist;
    // With 2 left, a power of 10 and a frame of 0.02 s, the step is 0.2. After the end marker, all
    // the rest is covered at once.
    const float step =
        time > m_mrkMagnetEnd ? distanceLeft : Mathf::Min(distanceLeft, TimeManager::DeltaTime * MagnetPower);
    const float squaredMovement = (position - std::exchange(m_lastMagnetCharacterPos, position)).sqrMagnitude();
    // Less than about 71% of the step counts as stuck: for a step of 0.2, a movement of 0.1 gives
    // 0.01 < 0.02. Four such frames in a row end the magnet, for example at a wall.
    m_magnetStuckCount = squaredMovement < step * step * 0.5f ? m_magnetStuckCount + 1 : 0;
    if (m_magnetStuckCount >= 4) {
        m_magnetDone = true;
        m_magnetStuckCount = 0;
    }
    if (step > 0) m_locomotion->MovementCorrection += offset.normalized() * step;
    if (distanceLeft <= step) m_magnetDone = true;
}

void CharacterModeControllerHumanNormal::ProcessAttackMagnet() {
    const auto weapon = m_character->MainWeapon();
    const base::Ref<ITarget>& target = m_character->Target();
    // The target is dereferenced below, so its validity has to be checked first.
    if (!weapon || weapon->IsAlreadyActivated() || !TargetIsValid(*m_character) || IsSkipAttackMagnet()) return;
    if (target->TargetType() != TargetType::Character && target->TargetType() != TargetType::Breakable) return;
    const float distance = ZR_Core::Utils::DistanceHelper::Distance(*m_character, *target);
    const float reach = AutoAttackController::CalculateAutoAttackDistance(*m_character);
    // No pull when already close: with a sector range of 3, it stops below 1.98.
    if (distance < 0.66f * weapon->SectorRangeCache() || !CharacterHelper::IsCanInteract(*m_character, target, reach))
        return;
    const float speed =
        m_comboController->GetAttackCount() == 1 ? m_magnetToTargetStepFirstAttack : m_magnetToTargetStep;
    const Vector3f direction = (m_character->GetTargetPos() - m_character->Position()).normalized();
    // Limited by the distance, so a long frame can't carry the character past its target.
    m_locomotion->MovementCorrection += direction * Mathf::Min(distance, speed * TimeManager::DeltaTime);
}

/// Ingvarr's lightning strikes from a distance.
bool CharacterModeControllerHumanNormal::IsSkipAttackMagnet() const {
    return m_character->ViewType == CharacterViewType::Ingvarr && m_ls->IsAbility();
}
