#pragma once

#include "core/collections/BXDictionary.h"
#include "game/battle/combat/ThrowingInfo.h"
#include "game/battle/session/ObjectManager.h"

namespace ZR_Core::Weapons {

/// Tracks which character is about to throw what at which target.
class ThrowingManager : public base::Object {
public:
    ActionNative<CharacterHuman&> EventCharacterThrowStart;
    ActionNative<CharacterHuman&> EventCharacterThrowBreak;
    ActionNative<CharacterHuman&, IThrowing&> EventCharacterThrowWeapon;
    ActionNative<ThrowingInfo&> EventThrowEnd; ///< the object has landed

    void Init(BattleController& bc);
    void DeInit();
    void Tick() {} ///< called for every manager
    void SetTarget(CharacterHuman& human, float throwPower, const base::Ref<ITarget>& target, float flyTimeModifier,
                   float heightModifier);
    /// Like SetTarget, but if there is no target, the planned throw is cancelled.
    void ResetTarget(CharacterHuman& human, float throwPower, const base::Ref<ITarget>& target, float flyTimeModifier,
                     float heightModifier);
    base::Ref<ITarget> GetThrowTarget(const Character& thrower) const;
    void DeregisterThrowTarget(const Character& thrower);
    void OnThrowWeapon(CharacterHuman& human);

    using Snapshot = BXDictionary<uint32_t, ThrowingInfo::SyncData>; // by thrower
    Snapshot ToRespawnData() const;
    void ApplyRespawnData(const Snapshot& throws);

private:
    void OnThrowStart(CharacterHuman& human) { EventCharacterThrowStart.SafeInvoke(human); }
    void OnThrowBreak(CharacterHuman& human, ThrowEndReason reason);
    void OnWeaponDeregistered(Weapon& weapon);

    BXDictionary<uint32_t, base::Ref<ThrowingInfo>> m_throwingTarget; // the planned throws, by thrower
    RegistrySubscriber<CharacterHuman> m_characters;
    Subscriptions m_subscriptions;
};

}
