#pragma once

#include "game/effects/CharacterEffectContinuous.h"
#include "game/effects/CharacterEffectTasks.h"

/// Active for a limited time. If an attack is about to hit the owner, deflects it and lets the owner strike back.
class CharacterEffectDeflect
    : public Offers<CharacterEffectHit, ICharacterEffectContinuous, AnimatedByTask, ICharacterEffectStateAllower,
                    ICharacterEffectDeflect, PlainHitImmune, ICharacterEffectFireplaceInteractionModifier> {
public:
    /// DeflectedWait: the counterattack is about to start. DeflectedWaitRestore: the counterattack is already running,
    /// but this machine has just joined the battle and still has to show it.
    INNER_ENUM(DeflectState, int32_t, NotDeflected, DeflectedWait, DeflectedWaitRestore, DeflectedRunning)

    struct SyncData : CharacterEffectHit::SyncData {
        uint32_t DeflectAttackerUID = NoUID;
        CharacterEffectDeflect::DeflectState DeflectState{};
        float CounterStartTime = 0;
        float PauseDuration = 0;
        bool Breaked = false;
        uint32_t OldTargetUID = NoUID;
        WIRE_RECORD(SyncData)
    };

    DeflectState EffectState{};
    float CounterStartTime = 0;

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void OnFinished(FinishMode removeMode, float finishTime) override;
    base::Ref<CharacterEffect::SyncData> ToSyncData() override;
    void ApplySyncData(CharacterEffect::SyncData& data) override;

    bool ProcessAnimations() override;
    bool PreventsAnimatedEffects() const override { return AnimationInProcess(); }
    bool IsAttackEffectActive() const override { return EffectState == DeflectState::DeflectedRunning; }
    bool IsStateAllowed(CharacterAction action, float value, bool& ignoreLoopActions) const override;
    bool CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const override;
    bool AllowFireplaceInteraction() const override {
        return EffectState == DeflectState::NotDeflected && !AnimationInProcess();
    }
    float Duration() const override;
    bool TryToDeflect(Character& attacker, bool isAbilityAttack) override;
    /// True if the attacker's current attack can be deflected.
    static bool IsDeflectable(const Character& target, const Character& attacker);

protected:
    /// Called when the battle has decided that the attack is deflected.
    void OnDeflectTriggered(Character& attacker, base::Ref<ITarget> oldTarget, float time);
    bool IsPaused() const { return m_pause.IsPaused; }
    bool IsTimeOut() const;
    bool IsTimeOut(float time) const { return !IsPaused() && time >= ActivationTime() + Duration(); }
    void Lock(const base::Ref<ITarget>& target);
    void RestorePreviousTarget();

    base::Ref<ITarget> m_oldTarget; // the owner's previous target
    base::Ptr<Character> m_deflectAttacker;

private:
    void OnRobbingStart(CharacterHuman&) { m_pause.Start(); }
    void OnRobbingHouseLeave() { m_pause.End(); }
    bool CanPause() const { return Desc().InteractType == ZR_Core::CharacterEffectInteractType::Pause; }

    RobbingPause m_pause;
    bool m_breaked = false; // dispelled, but a running counterattack continues
    Subscriptions m_subscriptions;
};

/// Deflects a single attack. While the effect is active, the owner must press attack after the enemy's attack has
/// started.
class CharacterEffectCounterblow : public Offers<CharacterEffectDeflect, ICharacterEffectDamagePower, HitChanger,
                                                 LateCooldown, ICharacterEffectHitSingleTarget> {
public:
    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void Tick() override;
    void OnFinished(FinishMode removeMode, float finishTime) override;
    bool ProcessAnimations() override;
    void OverlapByOtherEffect() override;
    bool TryToDeflect(Character& attacker, bool isAbilityAttack) override;
    void OnCounterblowTriggered(Character& attacker, base::Ref<ITarget> oldTarget, CharacterHuman& owner, float time);
    float DamagePower() const override { return IsAttackEffectActive() ? m_damagePower : 0; }
    HitChange HitChanges() const override;

private:
    void RecordAttackers();

    BXDictionary<uint32_t, base::Ptr<CharacterTask>> m_attackers;
    float m_damagePower = 0;
};

/// Deflects any number of attacks: the first one for certain if it comes right after the start, and all others at
/// random. Stuns the attackers; the counterattack itself does no damage.
class CharacterEffectParry : public Offers<CharacterEffectDeflect, ICharacterEffectResultDamageMultiplier> {
public:
    void Init(IConfigurationPoint& point) override;
    void Tick() override;
    void OnFinished(FinishMode removeMode, float finishTime) override;
    bool TryToDeflect(Character& attacker, bool isAbilityAttack) override;
    void OnParryTriggered(Character& attacker, base::Ref<ITarget> oldTarget, CharacterHuman& owner, float activateTime);
    float GetResultMultiplier(base::Ptr<const ITarget>) const override { return IsAttackEffectActive() ? 0 : 1; }

private:
    float m_guaranteedTimeLeft = 0;
};
