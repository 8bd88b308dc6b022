/*
 * Sends spirits to the targets in an area one after another and applies the effect to each target
 * when its spirit arrives. SelectTargets filters and orders the targets, OnAreaTargetsSelected
 * turns them into a timetable in AffectedTargets, and HandleActiveTargets reports each arrival by
 * its index in that list, which OnSpiritReachedTarget then uses. Entries are therefore replaced
 * but not removed while spirits are under way. CharacterEffectSpiritVolleys repeats this with a
 * countdown.
 */
#include "game/effects/kinds/Spirits.h"

#include "base/DescribeWire.h"
#include "game/battle/combat/Weapon.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/CharacterEffectTasks.h"
#include "game/effects/ICharacterEffectListener.h"
#include "game/effects/InBattle.h"

using namespace effects;

DESCRIBE_WIRE(CharacterEffectSpirit::SyncData::AffectedTarget, TargetUID, Position, StartTime, IsReached)
DESCRIBE_WIRE(CharacterEffectSpirit::SyncData, Base<CharacterEffect::SyncData>, AffectedTargets)
DESCRIBE_WIRE(CharacterEffectSpiritVolleys::SyncData, Base<CharacterEffectSpirit::SyncData>, TimeLeft)

void CharacterEffectSpirit::ChangeListener(ICharacterEffectListener& listener, bool isSet) {
    CharacterEffectArea::ChangeListener(listener, isSet);
    SetSubscribed(EventSpiritReachedTarget,
                  Method<&ICharacterEffectListener::OnCharacterEffectSpiritReachedTarget>(&listener), isSet);
}

void CharacterEffectSpirit::Init(IConfigurationPoint& point) {
    CharacterEffectArea::Init(point);
    RaisePriority(*m_owner, m_owner->Locomotion().TaskIDs->SuperAbility);
    ::CharacterManager& characters = *Battle().CharacterManager;
    // Either event can be the one that takes a target away, so both lead to
    // ReplaceTargetWithTerrain.
    m_subscriptions.Add(characters.EventCharacterDead, Method<&CharacterEffectSpirit::OnCharacterDead>(this));
    m_subscriptions.Add(characters.EventCharacterDeInit, Method<&CharacterEffectSpirit::OnCharacterDeInit>(this));
}

void CharacterEffectSpirit::DeInit() {
    m_subscriptions.Clear();
    AffectedTargets.Clear();
    CharacterEffectArea::DeInit();
}

CharacterEffectArea::Targets CharacterEffectSpirit::SelectTargets() const {
    const ZR_Core::SpiritEffectDesc& desc = SpiritDesc();
    Targets targets;
    // Characters at full health are left out unless the description allows them, so they don't use
    // up the limit below.
    for (const auto& target : CharacterEffectArea::SelectTargets())
        if (desc.CanAffectHealthyTargets() ||
            target->HealthController->CurrentHealth() != target->HealthController->MaxHealth())
            targets.Add(target);
    // Orders by health first if the description asks for it, then by distance to the owner. With
    // health 40, 70 and 40, the two at 40 come first, the nearer one leading, even if the one at
    // 70 is closest. Squared distances give the same order without a square root.
    std::stable_sort(targets.begin(), targets.end(), [&](const auto& x, const auto& y) {
        const float healthOfX = x->HealthController->GetCurrentHealthInPercent();
        const float healthOfY = y->HealthController->GetCurrentHealthInPercent();
        if (desc.SortTargetsByHealth() && healthOfX != healthOfY) return healthOfX < healthOfY;
        const Vector3f position = m_owner->Position();
        return (x->Position() - position).sqrMagnitude() < (y->Position() - position).sqrMagnitude();
    });
    // A limit of zero or less selects nobody; it doesn't mean unlimited.
    const int32_t limit = Mathf::Max(desc.MaxTargets, 0);
    return targets.Count() > limit ? targets.GetRange(0, limit) : targets;
}

// Each spirit starts when the one before it arrives: with a travel time of 0.5, three spirits
// start after 0, 0.5 and 1 and arrive after 0.5, 1 and 1.5. A null target exists only on other
// machines. It still gets an entry, with the owner's position as a substitute, so that the indices
// and start times stay the same everywhere.
void CharacterEffectSpirit::OnAreaTargetsSelected(const Targets& targets) {
    AffectedTargets.Clear();
    for (const auto& target : targets)
        AffectedTargets.Add(
            {.Target = target ? base::Ref<ITarget>(target.Get()) : base::Make<TargetTerrain>(m_owner->Position()),
             .StartTime = Now() + SpiritTravelTime() * static_cast<float>(AffectedTargets.Count()),
             .IsOnOtherMachines = !target});
    CharacterEffectArea::OnAreaTargetsSelected(targets);
}

// An empty list counts as all reached. So does a list whose last spirit is reported during this
// very call.
bool CharacterEffectSpirit::HandleActiveTargets() {
    bool areAllReached = true;
    for (int32_t i = 0; i < AffectedTargets.Count(); i++) {
        if (AffectedTargets[i].IsReached) continue;
        if (Now() <= AffectedTargets[i].StartTime + SpiritTravelTime()) {
            areAllReached = false;
            continue;
        }
        // Set before the event, so that a handler which comes back here doesn't report the same
        // spirit twice.
        AffectedTargets[i].IsReached = true;
        EventSpiritReachedTarget.SafeInvoke(*this, i);
    }
    return areAllReached;
}

void CharacterEffectSpirit::OnSpiritReachedTarget(int32_t index) {
    AffectedTarget& reached = AffectedTargets[index];
    // Set here as well, so that HandleActiveTargets doesn't report the spirit again if this call
    // comes before the local clock has reached the arrival time.
    reached.IsReached = true;
    // The local copy holds on to the target while it is processed, even if it dies from that and
    // ReplaceTargetWithTerrain swaps the reference in the list.
    if (const auto target = reached.Target; target->TargetType() == TargetType::Character)
        ProccessTarget(static_cast<CharacterHuman&>(*target));
    else if (reached.IsOnOtherMachines)
        Battle().CharacterEffectManager->ReserveEffectId(); // other machines use this ID for the effect on the target
}

void CharacterEffectSpirit::ReplaceTargetWithTerrain(const Character& character) {
    for (AffectedTarget& affected : AffectedTargets)
        if (affected.Target.Get() == &character) affected.Target = base::Make<TargetTerrain>(character.Position());
}

base::Ref<CharacterEffect::SyncData> CharacterEffectSpirit::ToSyncData() {
    auto data = CharacterEffectArea::ToSyncData();
    for (const AffectedTarget& affected : AffectedTargets)
        static_cast<SyncData&>(*data).AffectedTargets.Add(
            {affected.Target->UID(), affected.Target->Position(), affected.StartTime, affected.IsReached});
    return data;
}

void CharacterEffectSpirit::ApplySyncData(CharacterEffect::SyncData& data) {
    CharacterEffectArea::ApplySyncData(data);
    for (const auto& affected : static_cast<SyncData&>(data).AffectedTargets) {
        // A UID that can't be found here belongs to a character on other machines, while NoUID
        // stands for no character at all. Both get the sent position as their target, but only the
        // first reserves an effect ID on arrival.
        const auto human = Battle().CharacterManager->TryGetCharacterHuman(affected.TargetUID);
        AffectedTargets.Add({human ? base::Ref<ITarget>(human.Get()) : base::Make<TargetTerrain>(affected.Position),
                             affected.StartTime, affected.IsReached, !human && affected.TargetUID != NoUID});
    }
}

// ---- Volleys

float CharacterEffectSpiritVolleys::Interval() const {
    return CharacterEffectType() == ::CharacterEffectType::EvilSpirit
               ? DescAs<ZR_Core::EvilSpiritEffectDesc>().DamageInterval
               : DescAs<ZR_Core::HealingSpiritEffectDesc>().HealingInterval;
}

void CharacterEffectSpiritVolleys::Init(IConfigurationPoint& point) {
    CharacterEffectSpirit::Init(point);
    // The first volley also waits for a full interval.
    m_timeLeft = Interval();
}

bool CharacterEffectSpiritVolleys::IsInterrupted() const {
    const CharacterHuman& owner = *m_owner;
    return owner.IsStunned() ||
           (CharacterEffectType() == ::CharacterEffectType::EvilSpirit && owner.StateIsBlocking()) ||
           owner.IsAnimatedAbilityAnimate() || owner.StateIsFalling() || owner.StateIsAttacking() ||
           !owner.MainWeapon() || owner.MainWeapon()->IsTorch();
}

void CharacterEffectSpiritVolleys::Tick() {
    CharacterEffectSpirit::Tick();
    // Comes before the check for interruptions, so that spirits already under way still arrive
    // when the owner is interrupted.
    const bool areAllReached = HandleActiveTargets();
    if (IsInterrupted()) {
        m_timeLeft = Interval();
        return;
    }
    m_timeLeft -= TimeManager::DeltaTime;
    // The countdown runs on during the flight, but a new volley waits for the last spirit, because
    // it replaces the list. With an interval of 3, a travel time of 0.5 and eight targets, the
    // last one arrives after 4, and only then can the next volley start.
    if (m_timeLeft > 0 || !areAllReached) return;
    m_timeLeft = Interval();
    // The countdown restarts on every machine, but only the one with the local battle logic
    // chooses targets.
    if (IsLocalBattleLogic()) EventAreaTargetsSelected.SafeInvoke(*this, SelectTargets());
}

void CharacterEffectSpiritVolleys::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    CharacterEffectSpirit::CopyState(data, copy);
    copy(m_timeLeft, static_cast<SyncData&>(data).TimeLeft);
}
