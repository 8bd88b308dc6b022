/*
 * Lets the owner dodge attacks at random for a limited time, with a lower chance after each dodge.
 * TryToDodge makes the decision and raises an event, and OnCharacterDodgeTriggered counts the
 * dodge and casts the invulnerability. ProcessAnimations then plays the ability task and returns
 * to NotTriggered when it ends. EffectState connects these steps, and a new dodge can only begin
 * in NotTriggered.
 */
#include "game/effects/kinds/Dodging.h"

#include "base/DescribeWire.h"
#include "core/utils/RandomUtils.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/locomotion/LocomotionUtils.h"
#include "game/effects/CharacterEffectTasks.h"
#include "game/effects/InBattle.h"
#include "game/effects/formulas/CalculateModifier.h"

using namespace effects;

// DodgingState travels as a uint8_t, so its values must fit into one byte.
DESCRIBE(CharacterEffectDodging::SyncData, Base<CharacterEffectContinuous::SyncData>, DodgingState, DodgeStartTime,
         TriggerCount)
WIRE(CharacterEffectDodging::SyncData, Base<CharacterEffectContinuous::SyncData>, base::wire::As<uint8_t>(DodgingState),
     DodgeStartTime, TriggerCount)

void CharacterEffectDodging::Init(IConfigurationPoint& point) {
    CharacterEffectContinuous::Init(point);
    const auto& desc = DescAs<ZR_Core::DodgingEffectDesc>();
    m_dodgeChance = static_cast<double>(desc.DodgePercentage) / 100;
    RaisePriority(*m_owner, m_owner->Locomotion().TaskIDs->Ability);
    if (IsNew()) m_guaranteedTimeLeft = desc.GuaranteedDodgeTime;
}

double CharacterEffectDodging::DodgeChanceWithoutTriggers() const {
    return WithLimitedBonus(m_dodgeChance, GetBonusPower());
}

double CharacterEffectDodging::DodgeChance() const {
    // Despite its name, the setting is the percentage that remains.
    const double remainingFraction =
        static_cast<double>(DescAs<ZR_Core::DodgingEffectDesc>().DodgeReductionPerTrigger) / 100;
    // With a chance of 0.6 and 50 percent remaining, two dodges leave 0.6 * 0.25 = 0.15. Before
    // the first dodge the power is 1, so the full chance applies. The bonus is already included
    // and shrinks along with it.
    return DodgeChanceWithoutTriggers() * std::pow(remainingFraction, m_triggerCount);
}

bool CharacterEffectDodging::TryToDodge(Character& attacker) {
    if (IsRemoteBattleLogic() || EffectState != State::NotTriggered || m_owner->IsStunned()) return false;
    if (m_guaranteedTimeLeft <= 0 && DodgeChance() < BX::Core::RandomUtils::GetRandomNumber(0.0, 1.0)) return false;
    // TriggeredSent blocks further dodges until the event is answered. It has to be set before the
    // event: a listener that answers within the call sets TriggeredWait, which must not be
    // overwritten.
    EffectState = State::TriggeredSent;
    m_owner->EventMPDodgeTriggered.SafeInvoke(*this, attacker, *m_owner);
    return true;
}

void CharacterEffectDodging::OnCharacterDodgeTriggered(Character&, CharacterHuman&, float activateTime) {
    m_triggerCount++;
    EffectState = State::TriggeredWait;
    // The guarantee covers one dodge only; the next one needs a successful roll.
    m_guaranteedTimeLeft = 0;
    Cast(DescAs<ZR_Core::DodgingEffectDesc>().InvulnerabilityDesc, m_owner->UID(), activateTime);
}

bool CharacterEffectDodging::ProcessAnimations() {
    if (IsPaused()) return false;
    switch (EffectState) {
    case State::NotTriggered:
    case State::TriggeredSent: return false;
    case State::TriggeredRunning:
        if (!m_task->IsFinished()) return true;
        EffectState = State::NotTriggered;
        return false;
    // A dodge that starts here begins now, while a restored one skips this line and keeps the
    // start time that it received.
    case State::TriggeredWait: DodgeStartTime = Now(); [[fallthrough]];
    case State::TriggeredWaitRestore: {
        CharacterLocomotionHuman& locomotion = m_owner->Locomotion();
        // Set in advance, so that the early returns below leave the effect ready for the next
        // dodge instead of stuck in a waiting state.
        EffectState = State::NotTriggered;
        m_task = locomotion.FindTask(locomotion.TaskIDs->Ability);
        if (!m_task) return false;
        locomotion.TaskDispatcher().PlayTask(*m_task, /*queued*/ false);
        EventStartCharacterTask.SafeInvoke(*this, *m_task);
        if (!LocomotionUtils::ApplyActivateTime(*m_owner, *m_task, DodgeStartTime)) return false;
        EffectState = State::TriggeredRunning;
        return true;
    }
    }
    throw base::InvalidOperationException("Unknown effect State " + base::EnumText(EffectState));
}

void CharacterEffectDodging::Tick() {
    if (m_guaranteedTimeLeft > 0) m_guaranteedTimeLeft -= TimeManager::DeltaTime;
    // While a dodge is pending or running, the end is put off, so the animation isn't cut short
    // when the time is over.
    if (!IsPaused() && EffectState == State::NotTriggered && IsTimeOver()) Finish(FinishMode::Normal);
}

void CharacterEffectDodging::OnFinished(FinishMode removeMode, float finishTime) {
    if (HasAnyFlag(removeMode, FinishMode::BreakedAll)) {
        // A break stops the dodge animation at once. The normal end from Tick needs no such step,
        // because it comes only when no dodge is in progress.
        if (AnimationInProcess()) m_task->Finish();
        EffectState = State::NotTriggered;
    }
    CharacterEffectContinuous::OnFinished(removeMode, finishTime);
}

// m_guaranteedTimeLeft isn't copied here, so the guaranteed dodge isn't carried over with these
// values.
void CharacterEffectDodging::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    CharacterEffectContinuous::CopyState(data, copy);
    auto& state = static_cast<SyncData&>(data);
    copy(EffectState, state.DodgingState);
    copy(DodgeStartTime, state.DodgeStartTime);
    copy(m_triggerCount, state.TriggerCount);
}

void CharacterEffectDodging::ApplySyncData(CharacterEffect::SyncData& data) {
    CharacterEffectContinuous::ApplySyncData(data);
    // This machine hasn't started the task, and ProcessAnimations would use m_task unchecked in
    // TriggeredRunning. The restore state makes it start the task first.
    if (EffectState == State::TriggeredRunning) EffectState = State::TriggeredWaitRestore;
}
