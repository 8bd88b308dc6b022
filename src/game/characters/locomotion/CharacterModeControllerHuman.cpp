/*
 * Gives a human character's modes their common behaviour: footsteps, a regular activity event,
 * falls and reactions to hits. Init ties the controller to the character and its task events, and
 * DeInit unsubscribes again. Tick compares the current task's normalized time with its markers to
 * raise steps and falls. ProcessHit reads the character's ReceivePunch, chooses an interrupt, stun
 * or reaction task and plays it; its result says whether the hit used the tick. The time windows
 * at the end compare the battle host's clock with times kept in the shared state m_ls.
 */
#include "core/utils/Singleton.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/animation/HitProcessingRuleSet.h"
#include "game/characters/locomotion/CharacterModeController.h"
#include "game/characters/locomotion/LocomotionUtils.h"

namespace {
HitProcessingRuleSet& CombatRules() { return *GameProgram().BattleController()->CombatRuleSet; }
}

int32_t CharacterModeControllerHuman::DetermineCurrentMode() const { return m_character->Dead() ? Dead : Normal; }

void CharacterModeControllerHuman::Init(CharacterLocomotion& locomotion) {
    CharacterModeController::Init(locomotion);
    // The cast isn't checked at run time, so the locomotion passed in must be a
    // CharacterLocomotionHuman.
    auto& human = static_cast<CharacterLocomotionHuman&>(locomotion);
    m_character = human.Character;
    m_input = &m_character->StateController();
    m_ls = human.State;
    m_id = human.TaskIDs;
    human.EventTaskStarted += Method<&CharacterModeControllerHuman::OnTaskStarted>(this);
    human.EventTaskEnded += Method<&CharacterModeControllerHuman::OnTaskEnded>(this);
}

void CharacterModeControllerHuman::DeInit() {
    m_locomotion->EventTaskStarted -= Method<&CharacterModeControllerHuman::OnTaskStarted>(this);
    m_locomotion->EventTaskEnded -= Method<&CharacterModeControllerHuman::OnTaskEnded>(this);
    CharacterModeController::DeInit();
}

void CharacterModeControllerHuman::Tick() {
    ProcessStep();
    ActiveStateTime();
    const float fall = m_ls->GetActiveDustFallDownMarker(); // when the character hits the ground; -1 if it doesn't fall
    if (fall >= 0 && m_curTask->NormalizedTime() > fall) ProcessHitDrop();
}

// Raises at most one step per tick. With steps at 0.25 and 0.75, ticks at 0.3 and 0.8 raise one
// each and leave the index at 2. A following tick at 0.1 is below the stored 0.8, so the index
// returns to 0 and both steps can be raised again.
void CharacterModeControllerHuman::ProcessStep() {
    if (m_character->Dead() || !m_curTask || m_curTask->GetMarkers().GetSteps().empty()) return;
    const auto& steps = m_curTask->GetMarkers().GetSteps();
    const float time = m_curTask->NormalizedTime();
    if (time < m_mrkLastStep) { // the animation has started over
        m_mrkStepIndex = 0;
        m_mrkLastStep = 0;
    }
    if (m_mrkStepIndex >= steps.Count() || time < steps[m_mrkStepIndex]) return;
    m_character->Locomotion().EventStepProcessed.SafeInvoke();
    m_mrkLastStep = time;
    m_mrkStepIndex++;
}

/// Raises EventActiveState every second.
void CharacterModeControllerHuman::ActiveStateTime() {
    if (m_character->Dead()) return;
    // The countdown restarts at 1 without carrying the overshoot over: with ticks of 0.3 s, the
    // event comes on the fourth tick, after 1.2 s.
    m_curActiveTime -= TimeManager::DeltaTime;
    if (m_curActiveTime > 0) return;
    m_character->EventActiveState.SafeInvoke(*m_character);
    m_curActiveTime = 1;
}

void CharacterModeControllerHuman::ProcessHitDrop() {
    // Both Tick and OnTaskEnded can get here for the same fall. The flag is set before OnFallDown
    // is called, so the fall is reported once until the flag is cleared.
    if (std::exchange(m_ls->m_dustFallDownIsFell, true)) return;
    m_character->OnFallDown(m_ls->m_mrkDustFallDownFront >= 0);
}

void CharacterModeControllerHuman::OnTaskStarted(CharacterHuman&, CharacterTask&) {} // the Normal mode overrides it
void CharacterModeControllerHuman::OnTaskEnded(CharacterHuman&, CharacterTask&) {
    // Covers a fall task that ends before Tick has seen its time pass the marker.
    if (m_ls->IsDustFallDown()) ProcessHitDrop();
}

// ---- Hits

bool CharacterModeControllerHuman::ProcessHit(bool forced) {
    // Returns true if the hit uses the tick. With `forced`, the punch is handled even if it isn't
    // marked valid.
    const PunchInfo& punch = m_character->ReceivePunch;
    if (punch.m_valid || forced) {
        if (!punch.m_isNeedReactOnAttack || punch.HasBleedEffect()) return false;
        return ProcessBreakAttack(punch) || ProcessEnemyHit();
    }
    if (m_character->IsStunned()) {
        // Queued only if the stunning task is neither playing nor next, so a long stun doesn't
        // request it again on each tick.
        if (m_curID != m_id->Stunning && m_nextID != m_id->Stunning) PlayTaskQueued(m_id->Stunning);
        return true;
    }
    const bool isStunOver = m_curID == m_id->Stunning;
    // The stunning task can outlast the stun itself. It is made breakable here, like a hit task
    // during the immune time, so that another task can take over.
    if (isStunOver || (m_ls->IsHit() && IsHitImmuneTimeActive())) m_curTask->SetCanBreak(true);
    return false;
}

bool CharacterModeControllerHuman::ProcessBreakAttack(const PunchInfo& punchInfo) {
    // An interrupting punch uses the front task whatever side it comes from, and its task isn't
    // advanced to match the punch time as in BeginStun and BeginReaction.
    if (!IsInterruptAttack(punchInfo.m_type)) return false;
    m_curTask->SetCanBreak(true);
    PlayTask(m_ls->GetPunchToHitInfo().GetTaskToExec(PunchToHitInfo::Front, punchInfo));
    return true;
}

bool CharacterModeControllerHuman::ProcessEnemyHit() {
    PunchInfo& punch = m_character->ReceivePunch;
    const auto task = punch.m_stunningTime > 0 ? BeginStun(punch) : BeginReaction(punch);
    if (!task) return false;
    CombatRules().HandleHitAnimation(*m_character, *task, punch);
    m_dispatcher->PlayTask(*task, /*queued*/ false);
    return true;
}

/// Returns the task to play for the rest of the stun, or null if the stun is over or the character can't be stunned.
base::Ptr<CharacterTask> CharacterModeControllerHuman::BeginStun(const PunchInfo& punch) {
    // For a stun of 3 s and a punch 0.5 s ago, 2.5 s are added to the stunning time and the
    // animation starts 0.5 s in, wrapped around if it is shorter than that. If the punch time is
    // ahead of the clock, the negative delay is clamped so that the animation starts at 0. The
    // checks come before the changes, so a null result leaves the character as it was.
    const float delay = TimeManager::BattleHostTime() - punch.m_punchTime;
    const float remaining = punch.m_stunningTime - delay;
    const auto task = m_locomotion->FindTask(m_id->Stunning);
    if (remaining <= 0 || !m_character->IsCanBeStunned() || !task) return nullptr;
    m_character->StunningType = punch.m_stunningType;
    m_character->SetStunningTime(m_character->StunningTime() + remaining);
    task->SetTime(std::fmod(Mathf::Max(delay, 0.0f), task->Length()));
    return task;
}

base::Ptr<CharacterTask> CharacterModeControllerHuman::BeginReaction(const PunchInfo& punch) {
    PunchToHitInfo::Side side = PunchToHitInfo::Front;
    if (!IsRequireRotateToEnemy(punch)) { // the character doesn't turn to the enemy, so the hit can come from any side
        if (!punch.m_enemy) return nullptr;
        // An enemy that isn't registered leaves the side at Front, while a missing one cancels the
        // reaction.
        if (punch.m_enemy->IsRegistered()) side = PunchToHitInfo::GetSide(*m_character, *punch.m_enemy);
    }
    const auto task = m_locomotion->FindTask(m_ls->GetPunchToHitInfo().GetTaskToExec(side, punch));
    if (!task) return nullptr;
    if (LocomotionUtils::ApplyActivateTime(*m_character, *task, punch.m_punchTime)) return task;
    task->ConsumeStartRequest(); // it would already be over, so discard the start time from ApplyActivateTime
    return nullptr;
}

// ---- Time windows after a hit

bool CharacterModeControllerHuman::IsHitImmuneTimeActive() const {
    return TimeManager::BattleHostTime() <= m_ls->m_hitImmuneTimeEnd;
}
bool CharacterModeControllerHuman::IsHitShockTimeActive() const {
    return TimeManager::BattleHostTime() <= m_ls->m_shockTimeEnd;
}
bool CharacterModeControllerHuman::IsHitImmuneBlockableTimeActive() const {
    // Blocking opens only after the immune time, while the shock still lasts. With a shock start
    // of 10, an unblockable time of 0.2 and a blockable time of 0.5, the window lies between 10.2
    // and 10.7, or ends earlier with the shock.
    if (!CombatRules().ShockBlockTimeEnabled() || IsHitImmuneTimeActive() || !IsHitShockTimeActive()) return false;
    const auto& settings = Rules();
    const float start = m_ls->m_shockTimeStart + settings.CharacterShockedUnblockableTime;
    const float now = TimeManager::BattleHostTime();
    return start < now && now < start + settings.CharacterHitBlockableTime;
}
bool CharacterModeControllerHuman::IsHitImmuneBlocking() const {
    return m_ls->m_hitImmuneIsBlocking && IsHitImmuneBlockableTimeActive();
}
float CharacterModeControllerHuman::HitShockTimeStart() const { return m_ls->m_shockTimeStart; }
float CharacterModeControllerHuman::HitShockTimeEnd() const { return m_ls->m_shockTimeEnd; }
float CharacterModeControllerHuman::HitImmuneTimeStart() const { return m_ls->m_hitImmuneTimeStart; }
float CharacterModeControllerHuman::HitImmuneTimeEnd() const { return m_ls->m_hitImmuneTimeEnd; }

bool CharacterModeControllerHuman::IsAnimationNotHit() const {
    const float time = m_curTask->NormalizedTime();
    return m_ls->m_mrkNohitStart <= time && time <= m_ls->m_mrkNohitEnd;
}
