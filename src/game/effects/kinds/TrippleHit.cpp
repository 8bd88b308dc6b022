/*
 * Plays a chain of three strikes. ProcessAnimations starts them one after another: each started
 * strike raises EffectComboState by one and becomes m_lastStartedAttack, which the next strike
 * follows. The damage, block and hit modifiers all ask IsAttackEffectActive, so they apply
 * together from the first strike until the animation of the third has ended. Only the combo state
 * is added to the sync data; after a sync, ProcessAnimations picks up the current attack again.
 */
#include "game/effects/kinds/TrippleHit.h"

#include "base/DescribeWire.h"
#include "core/diagnostics/Assert.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/locomotion/LocomotionUtils.h"
#include "game/effects/InBattle.h"

using namespace effects;
using BX::Core::Assert;

DESCRIBE_WIRE(CharacterEffectTrippleHit::SyncData, Base<CharacterEffectHit::SyncData>, ComboState)

void CharacterEffectTrippleHit::Init(IConfigurationPoint& point) {
    CharacterEffectHit::Init(point);
    for (const std::string_view name : {"Ability 1", "Ability 1 Right Hand", "Ability 1 End"})
        RaisePriority(*m_owner, name);
}

bool CharacterEffectTrippleHit::ProcessAnimations() {
    constexpr auto Action = CharacterAction::SuperAbility;
    CharacterLocomotionHuman& locomotion = m_owner->Locomotion();
    // This pass starts no strike. It adopts an attack that is already running, so that a combo
    // restored by ApplySyncData continues from it instead of starting over.
    if (EffectState == State::WaitRun) {
        EffectState = State::Running;
        if (locomotion.State->IsAttack()) m_lastStartedAttack = locomotion.State->Tasks().m_curTask;
        return true;
    }
    if (BreakIfHit()) return false;
    // There is nothing left to start after the third strike. The effect ends once that animation
    // has finished or another task has taken its place.
    if (EffectComboState == ComboState::Combo3) {
        if (!AnimationInProcess() || locomotion.ModeNormal->GetCurTask() != m_lastStartedAttack)
            Finish(FinishMode::Normal);
        return false;
    }
    // Only Unknown, Combo1 and Combo2 get past this check, so the increment below can't go beyond
    // Combo3.
    if (EffectComboState > ComboState::Combo3 || EffectComboState < ComboState::Unknown) {
        Assert::Throw("Unknown Combo type! " + base::EnumText(EffectComboState));
        return false;
    }
    // The previous attack hasn't yet reached the point where another may follow, so a later call
    // tries again.
    if (m_lastStartedAttack && locomotion.ModeNormal->ProcessAttackBeforeCanBreakCombo()) return true;

    // Chaining onto the previous attack is preferred. If that fails, the strike is started as a
    // first attack, and this is reported only if the combo had already begun. If both fail, the
    // state stays as it is and the next call retries.
    base::Ptr<CharacterTask> strike;
    if (m_lastStartedAttack) strike = LocomotionUtils::PlayNextAttack(*m_owner, Action);
    if (!strike) {
        if (EffectComboState != ComboState::Unknown) ReportBrokenCombo();
        strike = LocomotionUtils::PlayFirstAttackNow(*m_owner, Action);
    }
    if (!strike) return true;
    // -1 means that no strike has started yet, so later strikes keep the time of the first.
    if (FirstAnimStartTime == -1) FirstAnimStartTime = Now();
    EffectComboState = static_cast<ComboState>(static_cast<int32_t>(EffectComboState) + 1);
    m_lastStartedAttack = strike;
    // Raised after the state has been updated, so listeners already see the new stage.
    EventStartCharacterTask.SafeInvoke(*this, *strike);
    return true;
}

void CharacterEffectTrippleHit::ReportBrokenCombo() const {
    const auto task = m_owner->Locomotion().ModeNormal->GetCurTask();
    GameProgram().SaveClientCrashLog(
        base::Format("Failed to process rurik combo: {0} ActivationTime: {1} CurrentTime: {2} IsSync: {3}{4}",
                     base::EnumText(EffectComboState), ActivationTime(), Now(), !IsNew(),
                     m_owner->Dead() ? "Is Dead"
                     : task          ? task->GetName()
                                     : " No task"));
}

bool CharacterEffectTrippleHit::IsAttackEffectActive() const {
    // Gaps between the first and second or second and third animations count as active too; only
    // the third strike depends on its animation.
    if (EffectComboState == ComboState::Unknown) return false;
    return EffectComboState != ComboState::Combo3 || AnimationInProcess();
}

bool CharacterEffectTrippleHit::IsBlockCombo() const {
    return EffectComboState != ComboState::Combo3 ||
           m_owner->Locomotion().ModeNormal->ProcessAttackBeforeCanBreakCombo();
}

bool CharacterEffectTrippleHit::CheckForHitImmune(const Weapon&, const PunchInfo& punchInfo) const {
    return !IsInterruptAttack(punchInfo.m_type);
}

bool CharacterEffectTrippleHit::IsStateAllowed(CharacterAction action, float value, bool& ignoreLoopActions) const {
    // Held inputs, such as movement, stay possible. The only exception is that the owner can't start to block.
    ignoreLoopActions = action == CharacterAction::Block && value >= 1;
    return action == CharacterAction::SuperAbility;
}

float CharacterEffectTrippleHit::DamagePower() const {
    return IsAttackEffectActive() ? DescAs<ZR_Core::TrippleHitEffectDesc>().DamagePower : 0;
}

float CharacterEffectTrippleHit::IgnoreBlockFraction() const {
    // The cast keeps the division in floating point: 40 becomes 0.4, not 0.
    return IsAttackEffectActive() ? static_cast<float>(DescAs<ZR_Core::TrippleHitEffectDesc>().BlockPercentage) / 100
                                  : 0;
}

HitChange CharacterEffectTrippleHit::HitChanges() const {
    using enum HitChange;
    return IsAttackEffectActive() ? ReplaceBlockingAnimation | AlwaysShockWhenNotBlocked | BlockDamageReductionIgnored
                                  : HitChange{};
}

void CharacterEffectTrippleHit::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    CharacterEffectHit::CopyState(data, copy);
    // The cast requires that the caller passes this class's SyncData, although the parameter has
    // the base type.
    copy(EffectComboState, static_cast<SyncData&>(data).ComboState);
}

void CharacterEffectTrippleHit::ApplySyncData(CharacterEffect::SyncData& data) {
    CharacterEffectHit::ApplySyncData(data);
    // Set after the base call, so that nothing restored there can replace it.
    EffectState = State::WaitRun; // finds the current strike again
}
