/*
 * Moves a thrown object along an arc from the thrower's hand to its target. Tick advances
 * CurrentFlyTime from 0 to 1 and derives the position from it, so the flight can be resumed from a
 * few saved numbers. While subscribed to the target's events, the throw swaps a vanished target
 * for a fixed point. ToRespawnData and ApplyRespawnData carry a throw in progress over to another
 * machine.
 */
#include "game/battle/combat/ThrowingInfo.h"

#include "base/DescribeWire.h"
#include "core/math/Rotation.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/world/Breakables.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"

namespace ZR_Core::Weapons {

DESCRIBE_WIRE(ThrowingInfo::SyncData, OwnerUID, ThrowingThingUID, IsTerrainTarget, TerrainPosition, TargetUID,
              StartPosition, CurrentFlyTime, DivCoef, FlyTime, ThrowDamage, Height)

ThrowingInfo::ThrowingInfo(IThrowing& thing, CharacterHuman& owner, base::Ref<ITarget> target, float height,
                           float throwDamage, float flyTime)
    : ThrowingThing(&thing), Target(std::move(target)), Owner(&owner), DivCoef(1 / flyTime), FlyTime(flyTime),
      ThrowDamage(throwDamage), Height(height) {
    thing.SetRotation(BX::Core::FromEulerAngles({90, 180, 0}));
    const auto weapon = owner.MainWeapon();
    // Without a main weapon the throw starts at the left hand.
    StartPosition = owner.CharacterController->GetPositionByTag(
        weapon && weapon->IsRightHand() ? CharacterTags::WeaponRight : CharacterTags::WeaponLeft);
}

void ThrowingInfo::DeInit() {
    // The handlers capture this, so they must not outlive the throw.
    UnsubsribeTargetRedirection();
    ThrowingThing = nullptr;
    Target = nullptr;
    Owner = nullptr;
}

/// If the target is a point on the ground, its own HitPosition isn't set.
Vector3f ThrowingInfo::HitPosition() const { return IsTerrainTarget() ? Target->Position() : Target->HitPosition(); }

void ThrowingInfo::Tick() {
    if (!ThrowingThing) return;
    // With a FlyTime of 0 the object arrives in the first tick, and DivCoef, which would be
    // infinite, isn't used.
    CurrentFlyTime = FlyTime > 0 ? Mathf::Clamp01(CurrentFlyTime + DivCoef * TimeManager::DeltaTime) : 1;
    // The end point is read anew in each tick, so the path bends after a moving target.
    Vector3f position = Vector3f::Lerp(StartPosition, HitPosition(), CurrentFlyTime);
    // The factor 4t(1 - t) is 0 at both ends and 1 halfway, which makes Height the rise at the
    // middle. With a Height of 2, the object is 1.5 above the straight line at t = 0.25 and 2 at t
    // = 0.5.
    position.Y += Height * 4 * CurrentFlyTime * (1 - CurrentFlyTime);
    ThrowingThing->SetPosition(position);
}

// ---- If the target disappears, the object flies to the last position of the target

void ThrowingInfo::FlyTo(Vector3f point) {
    // Otherwise later events of the old target could redirect the throw again.
    UnsubsribeTargetRedirection();
    Target = base::Make<TargetTerrain>(point);
}

// Neither the constructor nor ApplyRespawnData calls this, so a throw isn't redirected until it is
// called. Targets other than humans and gates get no handlers.
void ThrowingInfo::SubsribeTargetRedirection() {
    if (auto* human = dynamic_cast<CharacterHuman*>(Target.Get())) {
        m_redirections.Add(human->EventCharacterDeInit, [this](Character& character) { FlyTo(character.Position()); });
        m_redirections.Add(human->Locomotion().ModeNormal->EventRobbingStart,
                           [this](CharacterHuman& character) { FlyTo(character.Position()); });
        m_redirections.Add(human->EventDead, [this](Character& character, const PunchInfo& punch) {
            OnTargetDestroyed(character.Position(), punch);
        });
    } else if (auto* gate = dynamic_cast<BreakableGate*>(Target.Get())) {
        m_redirections.Add(gate->EventBreak, [this](BreakableBase& breakable, const PunchInfo& punch) {
            OnTargetDestroyed(breakable.Position(), punch);
        });
    }
}

void ThrowingInfo::UnsubsribeTargetRedirection() { m_redirections.Clear(); }

void ThrowingInfo::OnTargetDestroyed(Vector3f position, const PunchInfo& punch) {
    // A deadly hit without a weapon counts as someone else's, so the object flies on to where the
    // target was.
    const bool wasDestroyedByThis =
        punch.m_weapon && static_cast<IThrowing*>(punch.m_weapon.Get()) == ThrowingThing.Get();
    if (!wasDestroyedByThis) return FlyTo(position);
    UnsubsribeTargetRedirection();
    if (GameProgram().IsRemoteBattleLogic()) CurrentFlyTime = 1; // on the host, it has already hit
}

/// A snapshot can contain a throw whose target has already disappeared. Such a throw ends where it began.
void ThrowingInfo::HandleInvalidPosition() {
    if (Target && !Target->HasValidPosition()) FlyTo(StartPosition);
}

// ---- Snapshots

ThrowingInfo::SyncData ThrowingInfo::ToRespawnData() {
    // May change the throw itself, so that the position saved below is a valid one.
    HandleInvalidPosition();
    SyncData data;
    if (Owner) data.OwnerUID = Owner->UID();
    if (ThrowingThing) data.ThrowingThingUID = ThrowingThing->UID();
    if (Target) {
        data.IsTerrainTarget = Target->IsTerrain();
        // Saved for targets with a UID as well: the reader falls back to it if the UID finds
        // nothing.
        data.TerrainPosition = Target->Position();
        data.TargetUID = Target->UID();
    }
    data.StartPosition = StartPosition;
    data.CurrentFlyTime = CurrentFlyTime;
    data.DivCoef = DivCoef;
    data.FlyTime = FlyTime;
    data.ThrowDamage = ThrowDamage;
    data.Height = Height;
    return data;
}

void ThrowingInfo::ApplyRespawnData(const SyncData& respawnData) {
    const BattleController& battle = *GameProgram().BattleController();
    StartPosition = respawnData.StartPosition;
    CurrentFlyTime = respawnData.CurrentFlyTime;
    DivCoef = respawnData.DivCoef;
    FlyTime = respawnData.FlyTime;
    ThrowDamage = respawnData.ThrowDamage;
    Height = respawnData.Height;
    Owner = battle.CharacterManager->TryGetCharacterHuman(respawnData.OwnerUID);
    // Drops any earlier target, which would otherwise pass the check below when the new one is
    // terrain or isn't found.
    Target = nullptr;
    if (!respawnData.IsTerrainTarget)
        Target = base::Ref<ITarget>(battle.TargetController->TryGetUidTarget(respawnData.TargetUID).Get());
    if (!Target) Target = base::Make<TargetTerrain>(respawnData.TerrainPosition);
    // If the weapon isn't found, this is null and Tick does nothing.
    ThrowingThing = battle.WeaponManager->TryGetWeapon(respawnData.ThrowingThingUID).Get();
    HandleInvalidPosition();
}

}
