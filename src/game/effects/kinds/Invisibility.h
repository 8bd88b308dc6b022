#pragma once

#include "game/characters/CharacterHuman.h"
#include "game/effects/CharacterEffectContinuous.h"
#include "game/effects/CommonCapabilities.h"

/// Hides its owner from enemies. At the start and after each hit, the owner is partly visible for a while. Of several
/// such effects, only the strongest is active.
class CharacterEffectInvisibility
    : public Offers<CharacterEffectContinuous, ICharacterEffectDamage, ICharacterEffectInvisibility> {
public:
    struct SyncData : CharacterEffectContinuous::SyncData {
        float PartialInvisibilityTimeLeft = 0;
        bool PartialInvisibilityCausedByEffect = false;
        float BonusInvisibilityDuration = 0;
        WIRE_RECORD(SyncData)
    };

    ActionNative<Vector3f> EventInvisibilityEffectPlayed; ///< where the character disappears or appears
    bool IsActiveInvisibility = false;

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void Tick() override;
    void HandleEffectChange(bool added) override;
    void ApplySyncData(CharacterEffect::SyncData& data) override;

    float Duration() const override { return CharacterEffectContinuous::Duration() + m_bonusDuration; }
    float DamageFraction() const override;
    bool IsSummable() const override { return true; }
    bool IsPartiallyInvisible() const { return m_partialTimeLeft > 0; }
    float PartialInvisibilityTimeRatio() const;
    /// True while enemies can detect the owner.
    bool IsNotPreventingDetection() const { return m_isRevealedByEffect || IsPartiallyInvisible(); }
    // How well the effect hides its owner, from 0 (not at all) to 1 (completely): without and with a torch in hand.
    float DetectionReductionFraction() const;
    float DetectionReductionTorchFraction() const;
    void OnPartialInvisibilityFromEffectChanged(bool causedByEffect) override;
    void OnSyncInvisibilityEffectPosition(Vector3f position) override {
        EventInvisibilityEffectPlayed.SafeInvoke(position);
    }

protected:
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;
    void OnRobbingStart(CharacterHuman& character) override;

private:
    const ZR_Core::InvisibilityEffectDesc& InvisibilityDesc() const {
        return DescAs<ZR_Core::InvisibilityEffectDesc>();
    }
    void ActivateStrongest(bool isNew);
    void UpdatePartialInvisibility();
    void OnAttachWeapon(CharacterHuman& owner, Weapon& weapon, bool);
    void OnCharacterPunch(Character& owner, Character& victim, PunchInfo& punch);
    void OnTakeHit(Punchable&, base::Ptr<const PunchInfo>) { UpdatePartialInvisibility(); }
    void OnInvisibilityStateChanged(InvisibilityState last, InvisibilityState state, InvisibilityChangeReason reason);

    float m_bonusDuration = 0;
    float m_partialTimeLeft = 0;
    bool m_isRevealedByEffect = false;
    Subscriptions m_subscriptions;
};

/// The ability. Its cooldown starts when the effect ends.
class CharacterEffectStealthiness : public Offers<CharacterEffectInvisibility, LateCooldown> {
public:
    void OnFinished(FinishMode removeMode, float finishTime) override;
};
