/*
 * Keeps at most one planned throw per character, keyed by UID, from the choice of a target until
 * the weapon leaves the hand. SetTarget works out the arc and stores it; OnThrowWeapon hands it to
 * the weapon, which carries it through the flight. A break, a reset or the loss of the weapon
 * drops the plan before that. Snapshots hold only throws still being planned, since a flying one
 * has left m_throwingTarget.
 */
#include "game/battle/combat/ThrowingManager.h"

#include "game/battle/IMainManager.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"
#include "game/data/balance/BattleBalance.h"

namespace ZR_Core::Weapons {

void ThrowingManager::Init(BattleController& bc) {
    m_throwingTarget.Clear();
    m_characters.Start(*bc.CharacterManager, [this](CharacterHuman& character, Subscriptions& subscriptions) {
        auto& mode = *character.Locomotion().ModeNormal;
        subscriptions.Add(mode.EventThrowStart, Method<&ThrowingManager::OnThrowStart>(this));
        subscriptions.Add(mode.EventThrowBreak, Method<&ThrowingManager::OnThrowBreak>(this));
        subscriptions.Add(mode.EventThrowWeapon, Method<&ThrowingManager::OnThrowWeapon>(this));
    });
    m_subscriptions.Add(bc.WeaponManager->EventWeaponDeregistered,
                        Method<&ThrowingManager::OnWeaponDeregistered>(this));
}

void ThrowingManager::DeInit() {
    m_throwingTarget.Clear();
    m_subscriptions.Clear();
    m_characters.Stop();
}

void ThrowingManager::OnThrowBreak(CharacterHuman& human, ThrowEndReason) {
    // Listeners are told first, while GetThrowTarget still returns the target of the broken throw.
    EventCharacterThrowBreak.SafeInvoke(human);
    DeregisterThrowTarget(human);
}

/// If a hit makes a character drop its torch before throwing it, the planned throw is cancelled.
void ThrowingManager::OnWeaponDeregistered(Weapon& weapon) {
    // Removing an entry changes the dictionary under the loop, so the search ends right there.
    for (const auto& [thrower, info] : m_throwingTarget)
        if (info->ThrowingThing == &weapon) {
            m_throwingTarget.Remove(thrower);
            return;
        }
}

void ThrowingManager::SetTarget(CharacterHuman& human, float throwPower, const base::Ref<ITarget>& target,
                                float flyTimeModifier, float heightModifier) {
    // Without a target or a weapon, an earlier plan stays as it is.
    if (!target || !human.MainWeapon()) return;
    const float flyTime =
        GameProgram().Session()->CalculateProjectileFlyTime(target->Position(), human.Position(), flyTimeModifier);
    float height = GameProgram().BattleSettings()->FlyTorchHeight;
    // A modifier below 1 flattens the arc. With a configured height of 6, a distance of 8 and a
    // modifier of 0.5, the result is min(6, 4) * 0.5 = 2.
    if (heightModifier < 1) {
        const float distance = Vector3f::Distance(target->Position(), human.Position());
        height = Mathf::Min(height, distance * heightModifier) * heightModifier;
    }
    m_throwingTarget.Set(human.UID(),
                         base::Make<ThrowingInfo>(*human.MainWeapon(), human, target, height, throwPower, flyTime));
}

void ThrowingManager::ResetTarget(CharacterHuman& human, float throwPower, const base::Ref<ITarget>& target,
                                  float flyTimeModifier, float heightModifier) {
    // SetTarget returns early without a target, so the old plan has to go first.
    DeregisterThrowTarget(human);
    SetTarget(human, throwPower, target, flyTimeModifier, heightModifier);
}

base::Ref<ITarget> ThrowingManager::GetThrowTarget(const Character& thrower) const {
    const auto* planned = m_throwingTarget.Find(thrower.UID());
    return planned ? (*planned)->Target : nullptr;
}

void ThrowingManager::DeregisterThrowTarget(const Character& thrower) { m_throwingTarget.Remove(thrower.UID()); }

void ThrowingManager::OnThrowWeapon(CharacterHuman& human) {
    const auto* found = m_throwingTarget.Find(human.UID());
    const auto weapon = human.MainWeapon();
    if (!found || !weapon) return;
    // SetThrowing passes ThrowingInfo to its listeners, so it must be set by then, and Detach
    // keeps the attack state only if the weapon already counts as thrown. The weapon's own
    // reference keeps the throw alive once the entry is removed.
    weapon->ThrowingInfo = *found;
    weapon->SetThrowing(true);
    human.DropWeapon();
    weapon->ThrowingInfo->SubsribeTargetRedirection();
    m_throwingTarget.Remove(human.UID());
    EventCharacterThrowWeapon.SafeInvoke(human, *weapon);
    if (human.StateIsThrowing())
        human.EventWeaponStateChanged.SafeInvoke(false); // hides its weapons until the throw has ended
}

ThrowingManager::Snapshot ThrowingManager::ToRespawnData() const {
    Snapshot snapshot;
    for (const auto& [thrower, info] : m_throwingTarget) snapshot.Add(thrower, info->ToRespawnData());
    return snapshot;
}

void ThrowingManager::ApplyRespawnData(const Snapshot& throws) {
    m_throwingTarget.Clear();
    for (const auto& [thrower, data] : throws)
        m_throwingTarget.Add(thrower, base::Make<ThrowingInfo>())->ApplyRespawnData(data);
}

}
