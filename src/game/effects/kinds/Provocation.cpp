/*
 * Makes the owner immune to hits for a time and draws nearby enemies into attacking it. Tick asks
 * for targets through EventProvocationTargeted, OnTargetsMagneted casts a magnet effect on each,
 * and the state then goes from Active to Ending, where the defence fades out. Each magnet locks
 * its target on the owner and limits what the target can do. When the provocation finishes, it
 * ends the owner's magnets as well.
 */
#include "game/effects/kinds/Provocation.h"

#include "base/DescribeWire.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/battle/targeting/LockManager.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/Abilities.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/ICharacterEffectListener.h"
#include "game/effects/InBattle.h"

using namespace effects;
using ZR_Core::Utils::DistanceHelper;

// State is sent as a single byte, so its values have to fit in one.
DESCRIBE(CharacterEffectProvocation::SyncData, Base<CharacterEffect::SyncData>, State)
WIRE(CharacterEffectProvocation::SyncData, Base<CharacterEffect::SyncData>, base::wire::As<uint8_t>(State))

void CharacterEffectProvocation::ChangeListener(ICharacterEffectListener& listener, bool isSet) {
    CharacterEffect::ChangeListener(listener, isSet);
    SetSubscribed(EventProvocationTargeted,
                  Method<&ICharacterEffectListener::OnCharacterEffectProvocationTargeted>(&listener), isSet);
}

void CharacterEffectProvocation::Init(IConfigurationPoint& point) {
    CharacterEffect::Init(point);
    // A restored effect hasn't granted immunity yet. Starting in Ending keeps DeInit from taking
    // away an immunity that this effect never gave.
    if (IsNew())
        m_owner->SetHitImmune(true);
    else
        State = EffectState::Ending; // until ApplySyncData restores the actual state
    m_subscriptions.Add(m_owner->Locomotion().ModeNormal->EventRobbingStart,
                        Method<&CharacterEffectProvocation::OnRobbingStart>(this));
}

void CharacterEffectProvocation::DeInit() {
    m_subscriptions.Clear();
    // In Ending, Tick has already removed the immunity.
    if (State == EffectState::Active) m_owner->SetHitImmune(false);
    CharacterEffect::DeInit();
}

// Accepts valid humans who aren't allies, up to and including UsageDistance. The button's pulse
// and the real choice of targets share this test, so they agree.
bool CharacterEffectProvocation::CanBeTarget(const ZR_Core::ProvocationEffectDesc& desc, const Character& owner,
                                             const CharacterHuman& target) {
    return !CharacterHelper::CharactersAreAlly(owner, target) && target.IsValid() &&
           DistanceHelper::CompareDistance(owner.Position(), target.Position(), desc.UsageDistance) <= 0;
}

bool CharacterEffectProvocation::IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner) {
    return Battle().CharacterManager->Humans().Exists([&](const auto& human) {
        return human->Alive && CanBeTarget(static_cast<const ZR_Core::ProvocationEffectDesc&>(desc), owner, *human);
    });
}

BXList<uint32_t> CharacterEffectProvocation::GetMagnetTargets() const {
    BXList<uint32_t> targets;
    for (const auto& human : Battle().CharacterManager->Humans())
        if (human->Alive && CanBeTarget(ProvocationDesc(), *m_owner, *human)) targets.Add(human->UID());
    return targets;
}

void CharacterEffectProvocation::OnTargetsMagneted(const BXList<uint32_t>& targets) {
    // Tick raises the targeting event again until this is set.
    Targets = targets;
    // The magnets get the activation time of the provocation, not the current time, so a late
    // message doesn't shift them.
    for (const uint32_t uid : targets) Cast(ProvocationDesc().MagnetBalanceDesc, uid, ActivationTime());
}

// With an activation at 10, a Duration of 3 and a PostDuration of 2, the owner is immune until 13,
// and the effect finishes at 15.
void CharacterEffectProvocation::Tick() {
    if (!Targets && IsLocalBattleLogic()) EventProvocationTargeted.SafeInvoke(*this, GetMagnetTargets());
    switch (State) {
    case EffectState::Active:
        if (!HasPassed(Duration())) return;
        m_owner->SetHitImmune(false);
        State = EffectState::Ending;
        return EventStateChanged.SafeInvoke(*this, State);
    case EffectState::Ending:
        if (HasPassed(Duration() + PostDuration())) Finish(FinishMode::Normal);
        return;
    }
    throw base::Exception("Unknown State " + base::EnumText(State));
}

// Finds the magnets by type and owner instead of going through Targets. With `instantly`,
// OnFinished runs at once for each of them.
void CharacterEffectProvocation::CancelProvocation(bool instantly) {
    const auto& effects = Battle().CharacterEffectManager->Objects;
    for (int32_t i = 0; i < effects.Count(); i++) {
        const auto effect = effects[i];
        if (effect->CharacterEffectType() != ::CharacterEffectType::ProvocationMagnet || effect->Owner() != m_owner ||
            effect->Finished())
            continue;
        if (instantly)
            effect->OnFinished(FinishMode::Normal, Now());
        else
            effect->Finish(FinishMode::Normal);
    }
}

void CharacterEffectProvocation::OnFinished(FinishMode removeMode, float finishTime) {
    CancelProvocation(/*instantly*/ true);
    // The cooldown counts from the end of the effect, not from its activation.
    CharacterEffectExtensions::CooldownStart(*this, finishTime);
    CharacterEffect::OnFinished(removeMode, finishTime);
}

float CharacterEffectProvocation::DefenceFraction() const {
    // The defence has its full strength during the whole active phase. Without a PostDuration, it ends with that phase.
    if (State == EffectState::Active || PostDuration() <= 0) return State == EffectState::Active ? 1 : 0;
    // Falls evenly from 1 to 0 during the PostDuration. If the active phase ended at 13 and the
    // PostDuration is 2, the value at 14 is 0.5. The check above keeps a PostDuration of 0 out of
    // the division.
    return Mathf::Max(1 - (Now() - (ActivationTime() + Duration())) / PostDuration(), 0.0f);
}

// Goes below 0 once the PostDuration has passed, and exceeds PostDuration while the active phase
// still runs.
float CharacterEffectProvocation::AfterFinishRemaningTime() const {
    return PostDuration() - (Now() - ActivationTime() - Duration());
}

void CharacterEffectProvocation::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    copy(State, static_cast<SyncData&>(data).State);
}

void CharacterEffectProvocation::ApplySyncData(CharacterEffect::SyncData& data) {
    CharacterEffect::ApplySyncData(data);
    // Init left the immunity out for a restored effect, so it is granted here, once the actual
    // state is known.
    if (State == EffectState::Active) m_owner->SetHitImmune(true);
}

// ---- Magnet

void CharacterEffectProvocationMagnet::Init(IConfigurationPoint& point) {
    CharacterEffectContinuous::Init(point);
    if (!m_owner || !IsNew()) return; // if it isn't new, the target has already locked on the owner
    // Forced automatic attacks are off until m_target has locked on the owner. Then HandleEffectChange turns them on.
    m_target->Locomotion().ModeNormal->SetForceAutoAttack(false);
    Battle().LockManager->Lock(*m_target, base::Ref<ITarget>(m_owner.Get()));
    Vector3f offset = m_owner->Position() - m_target->Position();
    offset.Y = 0;
    // If both stand on the same spot, there is no direction to turn to and the target keeps its
    // own.
    if (offset != Vector3f::zero) m_target->SetDirection(offset.normalized());
}

void CharacterEffectProvocationMagnet::HandleEffectChange(bool added) {
    CharacterEffectContinuous::HandleEffectChange(added);
    // Depends on whether the target still has a magnet and not on `added`, so losing one of two
    // magnets leaves forced attacks on.
    m_target->Locomotion().ModeNormal->SetForceAutoAttack(
        m_target->HasEffect(::CharacterEffectType::ProvocationMagnet));
    if (added) m_target->StateController().SetState(CharacterAction::Block, 0.0f); // stops blocking
}

bool CharacterEffectProvocationMagnet::IsStateAllowed(CharacterAction action, float value,
                                                      bool& ignoreLoopActions) const {
    // Held inputs, such as movement, stay possible. The only exception is that the target can't start to block.
    ignoreLoopActions = action == CharacterAction::Block && value > 0;
    return action == CharacterAction::Attack1;
}
