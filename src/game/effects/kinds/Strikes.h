#pragma once

#include "game/effects/CharacterEffectTasks.h"

#include <array>
#include <optional>

/// The rules of a strike. The table is in Strikes.cpp.
struct StrikeRules {
    CharacterEffectType Type;
    std::array<std::string_view, 3> Tasks; // the names of its possible animations
    CharacterAction Action;
    bool IsCombo;                // continues the owner's combo
    bool WaitsForAttack;         // for the end of the owner's current attack
    HitChange HitChanges;        // how hits differ while it is active
    bool CastsSecondary = false; // casts another effect on each target that it hits
    bool IsSingleTarget = false;
    bool IsUndeflected = true;       // enemies can't deflect it
    bool ChangesEarlierHits = false; // also changes the hits of the attack that it waits for

    static const StrikeRules& Of(CharacterEffectType type);
};

/// An animated strike whose hits have more power and special rules. Most fatalities are strikes too.
class CharacterEffectStrike : public Offers<CharacterEffectSingleHit, ICharacterEffectDamagePower, HitChanger> {
public:
    void Init(IConfigurationPoint& point) override;
    float DamagePower() const override;
    HitChange HitChanges() const override;
    bool ProcessSecondaryCharacterEffect(Character& target, PunchInfo& triggerPunch) override;
    /// Penetrating strikes only turn towards the first target that they hit.
    bool SkipAttackRotation() const override;

protected:
    BXList<std::string_view> GetTasksName() const override;
    CharacterAction GetCurrentAbilityAction() const override { return m_rules->Action; }
    bool IsComboAttack() const override { return m_rules->IsCombo; }
    bool IsWaitCurrentTask() const override { return m_rules->WaitsForAttack; }
    bool StartAttackTask() override;

private:
    const StrikeRules* m_rules = nullptr;
};

/// Slides forward with the weapon.
class CharacterEffectLungeBase : public Offers<CharacterEffectStrike, ICharacterEffectAttackTargetDirChanger> {
public:
    void Tick() override;
    bool IsNeedChangeTargetDir() const override;
    base::Ref<ITarget> TryFoundDirectionTarget(Vector3f& effectTargetDir) override;
    /// True if the effect would be useful now. Its button pulses then.
    static bool IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner);

protected:
    bool StartAttackTask() override;

private:
    bool m_lungeStarted = false;
    float m_sliderMarker = 0.5f; // when the slide starts, as a fraction of the animation
    std::optional<Vector3f> m_lastLungeDirection;
};

/// Reports whether it has hit or missed. If it misses, it is shown a metre before the end of its reach.
class CharacterEffectLightningBase : public CharacterEffectStrike {
public:
    ActionNative<CharacterEffectLightningBase&, Vector3f> EventMPMissed;
    ActionNative<CharacterEffectLightningBase&, Vector3f> EventAttackMissed;
    ActionNative<CharacterEffectLightningBase&, Character&, PunchInfo&> EventAttackSuccesfull;

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    bool ProcessAnimations() override;
    void OnMissed(Vector3f position);
    /// True if the effect would be useful now. Its button pulses then.
    static bool IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner);

protected:
    void ChangeListener(ICharacterEffectListener& listener, bool isSet) override;

private:
    void OnCharacterPunch(Character& owner, Character& victim, PunchInfo& punch);

    int32_t m_attackTaskId = -1;
    bool m_attackMissed = false;
    bool m_attackSuccesfull = false;
    Subscriptions m_subscriptions;
};

/// Interrupts the attacks of all nearby enemies, and makes them vulnerable.
class CharacterEffectFearWave : public CharacterEffectStrike {
public:
    using Characters = BXList<base::Ptr<CharacterHuman>>;

    ActionNative<CharacterEffectFearWave&, const Characters&> EventNeedBreakAllEnemyAttacksAndApplyEffect;

    void BreakAllEnemyAttacksAndApplyEffect(const Characters& characters, float activateTime);

protected:
    bool StartAttackTask() override;
    bool CheckForBreakOnStartAttackTask() override { return false; }
    void ChangeListener(ICharacterEffectListener& listener, bool isSet) override;
};
