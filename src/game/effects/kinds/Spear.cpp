/*
 * Carries out a javelin throw from the choice of a target to the cleanup. While ThrowTarget is
 * null, ProcessAnimations calls ChooseTarget, which proposes a target through EventSpearTargeted.
 * The answer arrives in OnTargetFound, which hands the owner a javelin and registers the throw
 * with the ThrowingManager, and the task can then play. Until the javelin is thrown, the death or
 * robbery of the target, a broken gate or a redirection leads to a new proposal, and its answer
 * only changes the target of the registered throw. OnFinished removes that registration, and
 * DeInit gives the owner its former throwing task back.
 */
#include "game/effects/kinds/Spear.h"

#include "base/DescribeWire.h"
#include "game/battle/combat/ThrowingManager.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/battle/targeting/LockManager.h"
#include "game/battle/world/Breakables.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"
#include "game/effects/ICharacterEffectListener.h"
#include "game/effects/InBattle.h"

using namespace effects;
using ZR_Core::SpearEffectDesc;
using ZR_Core::Utils::DistanceHelper;

DESCRIBE_WIRE(CharacterEffectSpearBase::SyncData, Base<CharacterEffectSingleTask::SyncData>, ThrowingID,
              OriginalTargetUID)

namespace {

CharacterHuman* AsHuman(ITarget* target) {
    return target && target->TargetType() == TargetType::Character ? static_cast<CharacterHuman*>(target) : nullptr;
}
// The const_cast only serves to reuse the overload above; the result is const again.
const CharacterHuman* AsHuman(const ITarget* target) { return AsHuman(const_cast<ITarget*>(target)); }

}

// ---- Valid targets

bool CharacterEffectSpearBase::IsFitSector(const SpearEffectDesc& desc, const Character& owner, const ITarget& target) {
    // The angle is measured in the horizontal plane, so a difference in height doesn't push a
    // target out of the sector. It counts to either side of the owner's direction: a SectorAngle
    // of 60 covers 120 degrees in total.
    Vector3f offset = target.Position() - owner.Position();
    offset.Y = 0;
    return Vector3f::Angle(owner.Direction(), offset) <= desc.SectorAngle;
}

bool CharacterEffectSpearBase::CanBeTarget(const SpearEffectDesc& desc, const Character& owner,
                                           const CharacterHuman& human) {
    // Enemies must be detected by the owner's team. Death and robbing rule a target out here, and
    // Watch listens for the same two events, so a target that becomes invalid in these ways is
    // replaced.
    return human.IsValid() && !CharacterHelper::CharactersAreAlly(owner, human) &&
           HasAnyFlag(human.Detected(), owner.TeamUID()) && IsFitSector(desc, owner, human) &&
           !human.StateIsRobbing() && human.Alive &&
           DistanceHelper::CompareDistance(owner.Position(), human.Position(), desc.Distance) <= 0;
}

bool CharacterEffectSpearBase::CheckLineOfSight(const SpearEffectDesc& desc, const Character& owner,
                                                const ITarget& target) {
    // Without an installed raycast function, each line of sight counts as free.
    if (!Character::RaycastWeaponThrowing) return true;
    const float distance = Vector3f::Distance(owner.Position(), target.Position());
    // The highest arc that ThrowingManager::SetTarget chooses for this distance. It applies the modifier twice, too.
    const float height = Mathf::Min(Session().BattleSettings().FlyTorchHeight, distance * desc.HeightModifier);
    constexpr int32_t RaycastCount = 3;
    // At a distance of 10 with a modifier of 0.5, the height is 5 if FlyTorchHeight allows it, and
    // 2.5 is passed on.
    return Character::RaycastWeaponThrowing(owner, target, height * desc.HeightModifier, RaycastCount);
}

bool CharacterEffectSpearBase::IsValidNextTarget(const SpearEffectDesc& desc, const Character& owner,
                                                 const ITarget& target, float& bestDistance) {
    if (!target.IsValid()) return false;
    if (const CharacterHuman* human = AsHuman(&target)) {
        if (!CanBeTarget(desc, owner, *human)) return false;
    } else if (EffectTypeInfo::Of(desc).IsFatality() || !dynamic_cast<const BreakableGate*>(&target)) {
        return false; // a fatality takes minutes to recharge, so it isn't wasted on gates
    }
    const float distance = Vector3f::Distance(owner.Position(), target.Position());
    // The line of sight comes last, so raycasts are spent only on candidates that pass the other
    // tests. `bestDistance` stays untouched on failure, which lets FindTarget use one variable for
    // a whole search.
    if (distance > bestDistance || !CheckLineOfSight(desc, owner, target)) return false;
    bestDistance = distance;
    return true;
}

base::Ref<ITarget> CharacterEffectSpearBase::FindTarget(const SpearEffectDesc& desc, const CharacterHuman& owner,
                                                        bool findNearest) {
    float best = desc.Distance;
    // The owner's current target wins over nearer enemies as long as it is valid.
    if (const auto& current = owner.Target(); current && IsValidNextTarget(desc, owner, *current, best)) return current;
    base::Ref<ITarget> found;
    // With a range of 10 and enemies at 8, 5 and 12, the first lowers `best` to 8, the second to
    // 5, and the third is rejected. Without `findNearest`, the enemy at 8 is returned at once.
    for (const auto& human : Battle().CharacterManager->Humans()) {
        if (!human->Alive || !IsValidNextTarget(desc, owner, *human, best)) continue;
        found = base::Ref<ITarget>(human.Get());
        if (!findNearest) return found;
    }
    if (found) return found;
    best = desc.Distance;
    // Gates are considered only if no enemy qualifies. The last one accepted is the nearest,
    // because each success tightens `best`.
    for (const auto& breakable : Battle().BreakableManager->Objects)
        if (IsValidNextTarget(desc, owner, *breakable, best)) found = breakable;
    return found;
}

bool CharacterEffectSpearBase::IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner) {
    // Any target is enough for the pulse, so the search may stop at the first enemy. The casts are
    // unchecked: the caller must pass a spear's description and a human owner.
    return FindTarget(static_cast<const SpearEffectDesc&>(desc), static_cast<const CharacterHuman&>(owner),
                      /*findNearest*/ false) != nullptr;
}

// ---- The target of the current throw

void CharacterEffectSpearBase::ChangeListener(ICharacterEffectListener& listener, bool isSet) {
    CharacterEffectSingleTask::ChangeListener(listener, isSet);
    SetSubscribed(EventSpearTargeted, Method<&ICharacterEffectListener::OnCharacterEffectSpearTargeted>(&listener),
                  isSet);
}

void CharacterEffectSpearBase::ChooseTarget() {
    StopWatching();
    ThrowTarget = IsRemoteBattleLogic() ? nullptr : FindTarget(SpearDesc(), *m_owner, /*findNearest*/ true);
    if (ThrowTarget) Watch(*ThrowTarget);
    // The event is sent even without a target, because a throw straight ahead also needs an
    // answer. With remote battle logic, ThrowTarget is always null here.
    EventSpearTargeted.SafeInvoke(*this);
}

void CharacterEffectSpearBase::Watch(ITarget& target) {
    using Self = CharacterEffectSpearBase;
    // Clearing first keeps the events of a former target from triggering another choice after a
    // redirection.
    StopWatching();
    if (CharacterHuman* human = AsHuman(&target)) {
        m_targetSubscriptions.Add(human->EventDead, Method<&Self::OnTargetDead>(this));
        m_targetSubscriptions.Add(human->Locomotion().ModeNormal->EventRobbingStart, Method<&Self::OnTargetRobs>(this));
    } else if (auto* gate = dynamic_cast<BreakableBase*>(&target)) {
        m_targetSubscriptions.Add(gate->EventBreak, Method<&Self::OnGateBroken>(this));
    }
    // The events of the owner end the watch instead of choosing again: after the throw, its
    // interruption or the owner's death, the target must no longer change.
    auto& mode = *m_owner->Locomotion().ModeNormal;
    m_targetSubscriptions.Add(mode.EventThrowWeapon, Method<&Self::OnThrown>(this));
    m_targetSubscriptions.Add(mode.EventThrowBreak, Method<&Self::OnThrowBroken>(this));
    m_targetSubscriptions.Add(m_owner->EventDead, Method<&Self::OnOwnerDead>(this));
}

void CharacterEffectSpearBase::OnTargetFound(base::Ref<ITarget> target) {
    ThrowingManager& throws = *Battle().ThrowingManager;
    const SpearEffectDesc& desc = SpearDesc();
    // A registered throw means that the javelin already exists, so this answer may only change its
    // target. Creating another weapon here would give the owner a second javelin.
    const bool isThrowing = throws.GetThrowTarget(*m_owner) != nullptr;
    ThrowTarget =
        target ? std::move(target)
               : base::Make<TargetTerrain>(m_owner->HitPosition() + m_owner->Direction().normalized() * desc.Distance);
    if (isThrowing) {
        throws.ResetTarget(*m_owner, desc.DamagePower, ThrowTarget, desc.FlyTimeModifier, desc.HeightModifier);
        LockOn(ThrowTarget);
        // Before the task runs there is no need to turn, since StartTask faces the target itself.
        if (IsTaskActive()) FaceTarget();
        return;
    }
    const auto javelin = Battle().WeaponManager->CreateWeapon(
        EquipmentItemType::RightWeapon, ZR_Core::WeaponInfo(NoUID, WeaponType::Javelin), m_owner->ViewType);
    // The damage is set before the javelin is attached. DamagePower adds the main weapon's damage,
    // and the javelin can itself be the main weapon, as the check in OnFinished shows.
    javelin->SetDamage(DamagePower());
    m_owner->AttachThrowable(*javelin);
    // Blends from the melee modifiers at distance 0 to the normal ones at full range. At 5 of 10,
    // the fraction is 0.5, so flight time modifiers of 0.4 and 1.0 give 0.7. Targets beyond the
    // range are clamped to 1.
    const float fraction =
        Mathf::Clamp01(Vector3f::Distance(m_owner->Position(), ThrowTarget->Position()) / desc.Distance);
    throws.SetTarget(*m_owner, desc.DamagePower, ThrowTarget,
                     desc.MeleeFlyTimeModifier + fraction * (desc.FlyTimeModifier - desc.MeleeFlyTimeModifier),
                     desc.MeleeHeightModifier + fraction * (desc.HeightModifier - desc.MeleeHeightModifier));
}

float CharacterEffectSpearBase::DamagePower() const {
    const auto weapon = m_owner->MainWeapon();
    // The bonus raises only the spear's own share: a weapon damage of 100, a power of 50 and a
    // bonus of 0.2 give 100 + 60 = 160. Without a weapon, its share is 0.
    return (weapon ? weapon->GetDamage() : 0) + SpearDesc().DamagePower * (1 + GetBonusPower());
}

bool CharacterEffectSpearBase::IsValidLockTarget(const base::Ref<ITarget>& target) const {
    if (m_owner->Locomotion().ModeNormal->ForceAutoAttack()) return false;
    const CharacterHuman* human = AsHuman(target.Get());
    // Targets that aren't characters, such as gates and terrain, have no life to check and are
    // accepted.
    return !human || human->Alive;
}

void CharacterEffectSpearBase::LockOn(const base::Ref<ITarget>& target) {
    if (IsValidLockTarget(target)) Battle().LockManager->Lock(*m_owner, target);
}

void CharacterEffectSpearBase::FaceTarget() {
    // ThrowTarget must be set, as it isn't checked here.
    Vector3f direction = (ThrowTarget->Position() - m_owner->Position()).normalized();
    direction.Y = 0;
    m_owner->TargetDirection = direction;
}

// ---- Target changes by the player

bool CharacterEffectSpearBase::IsRedirectionAllowed() const {
    // A redirection needs a registered throw, so it is refused before OnTargetFound has answered
    // and again after OnFinished.
    return !m_owner->Locomotion().ModeNormal->ForceAutoAttack() && Battle().ThrowingManager->GetThrowTarget(*m_owner);
}

bool CharacterEffectSpearBase::CanRedirectTargetTo(const ITarget& target) const {
    // Serves only as the range limit; the reduced distance is discarded.
    float best = SpearDesc().Distance;
    return IsRedirectionAllowed() && IsValidNextTarget(SpearDesc(), *m_owner, target, best);
}

void CharacterEffectSpearBase::OnTargetRedirected(ITarget& target) {
    ThrowTarget = base::Ref<ITarget>(&target);
    // With remote battle logic, the new target is only stored. Otherwise it is proposed like a
    // chosen one, and OnTargetFound then retargets the registered throw.
    if (IsRemoteBattleLogic()) return;
    Watch(*ThrowTarget);
    EventSpearTargeted.SafeInvoke(*this);
}

// ---- Throwing

int32_t CharacterEffectSpearBase::TaskID() const { return m_owner->Locomotion().TaskIDs->Ability; }

void CharacterEffectSpearBase::Init(IConfigurationPoint& point) {
    CharacterEffectSingleTask::Init(point);
    auto& mode = *m_owner->Locomotion().ModeNormal;
    // Throws play the ability's task while the effect exists. The former ID is kept, because
    // DeInit has to restore it for the owner's ordinary throws.
    m_throwingID = std::exchange(mode.ThrowingTaskID, TaskID());
    if (IsNew()) m_originalTarget = AsHuman(m_owner->Target().Get());
}

void CharacterEffectSpearBase::DeInit() {
    m_owner->Locomotion().ModeNormal->ThrowingTaskID = m_throwingID;
    StopWatching();
    CharacterEffectSingleTask::DeInit();
}

bool CharacterEffectSpearBase::ProcessAnimations() {
    // Nothing is played until there is a target. If the proposal remains unanswered and
    // ThrowTarget is still null, the next call proposes again.
    if (!ThrowTarget) {
        ChooseTarget();
        return true;
    }
    if (!CharacterEffectSingleTask::ProcessAnimations()) return false;
    if (!IsTaskActive()) return true;
    auto& mode = *m_owner->Locomotion().ModeNormal;
    if (m_owner->Locomotion().State->IsThrow()) {
        mode.ProcessThrowing(/*isAbilityThrowing*/ true);
        return true;
    }
    // The task is still active, but the owner has left the throwing state, so the throw is broken
    // off.
    mode.ThrowWeaponBreaked(ThrowEndReason::Broken);
    return false;
}

void CharacterEffectSpearBase::StartTask() {
    FaceTarget();
    m_owner->StateController().SetState(CharacterAction::ThrowingManual, true); // as if the player pressed the button
    CharacterEffectSingleTask::StartTask();
    // The action is set only around the base class's StartTask and must be released again, or the
    // button would seem to stay pressed.
    m_owner->StateController().SetState(CharacterAction::ThrowingManual, false);
    LockOn(ThrowTarget);
}

void CharacterEffectSpearBase::PlayTask(int32_t) {
    m_owner->Locomotion().ModeNormal->StartThrowing(/*isAbility*/ true);
}

bool CharacterEffectSpearBase::CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const {
    // During a fatality, only another fatality attack gets through; other spears keep the base
    // class's rules.
    if (TypeInfo().IsFatality()) return !forWeapon.IsFatalityAttack;
    return CharacterEffectSingleTask::CheckForHitImmune(forWeapon, punchInfo);
}

HitChange CharacterEffectSpearBase::HitChanges() const {
    using enum HitChange;
    return ReplaceBlockingAnimation | AlwaysShockWhenNotBlocked | BlockDamageReductionIgnored | BlockResetsHitType;
}

void CharacterEffectSpearBase::OnFinished(FinishMode removeMode, float finishTime) {
    // A javelin still in the hand was never thrown and must not stay behind as the owner's weapon.
    if (m_owner->MainWeapon() && m_owner->MainWeapon()->IsJavelin()) m_owner->DropWeapon();
    // If the registration remained, the next spear's OnTargetFound would take its throw for a
    // running one and create no javelin.
    Battle().ThrowingManager->DeregisterThrowTarget(*m_owner);
    StopWatching();
    // After a throw at terrain, the lock returns to the enemy from before the effect, provided
    // that it is still registered. LockOn refuses it if it has died.
    if (ThrowTarget && ThrowTarget->IsTerrain() && m_originalTarget && m_originalTarget->IsRegistered())
        LockOn(base::Ref<ITarget>(m_originalTarget.Get()));
    // The owner continues to attack an enemy in front of it, but doesn't run after others.
    const base::Ref<ITarget>& target = m_owner->Target();
    const float reach = AutoAttackController::CalculateAutoAttackDistance(*m_owner);
    if (!m_owner->IsCanAttack(target) || !CharacterHelper::IsCanInteract(*m_owner, target, reach))
        m_owner->Locomotion().ModeNormal->BreakAutoAttack();
    StopRunToTarget(*m_owner);
    CharacterEffectSingleTask::OnFinished(removeMode, finishTime);
}

base::Ref<CharacterEffect::SyncData> CharacterEffectSpearBase::ToSyncData() {
    auto data = CharacterEffectSingleTask::ToSyncData();
    auto& spear = static_cast<SyncData&>(*data);
    spear.ThrowingID = m_throwingID;
    // Without an original target, the field keeps its default, NoUID.
    if (m_originalTarget) spear.OriginalTargetUID = m_originalTarget->UID();
    return data;
}

void CharacterEffectSpearBase::ApplySyncData(CharacterEffect::SyncData& data) {
    CharacterEffectSingleTask::ApplySyncData(data);
    const auto& spear = static_cast<SyncData&>(data);
    // Takes over the ID from before the effect, so that DeInit restores the right one here, too.
    m_throwingID = spear.ThrowingID;
    m_originalTarget = Battle().CharacterManager->TryGetCharacterHuman(spear.OriginalTargetUID);
    // The target isn't part of the sync data, so the ThrowingManager must already know the throw.
    // If it has none, ThrowTarget is null and ProcessAnimations chooses again.
    ThrowTarget = Battle().ThrowingManager->GetThrowTarget(*m_owner);
}
