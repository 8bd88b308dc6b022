#pragma once

#include "game/effects/Abilities.h"

namespace ZR_Core {

/// The fatality cooldown that all characters of an account share.
class FatalitySessionState : public base::Object {
public:
    float ActivationTime = std::numeric_limits<float>::lowest(); ///< the lowest value means that it has never been used

    // Seconds by which the actions of the account's characters reduce the cooldown.
    static float CooldownReductionForPlayerKill();
    static float CooldownReductionForKnightKill();
    static float CooldownReductionForNeutralKill();
    static float CooldownReductionForNormalHit();
    static float CooldownReductionForAbilityHit();
    static float CooldownReductionForBlock();

    void HandleCharacterRegistration(bool registered, CharacterHuman& character);
    void HandleSessionState(BattleSessionState state);
    bool IsFatalityInProcess() const;
    void Dispose() { m_fatalities.Clear(); }

private:
    BXList<base::Ptr<Fatality>> m_fatalities;
};

/// A character's finishing move.
class Fatality : public AbilitySlot {
public:
    Fatality(CharacterHuman& character, FatalitySessionState& fatalityState, CharacterEffectType effectType);

    ActionNative<Fatality&> EventActivated;
    ActionNative<Fatality&> EventCooldownChanged;

    base::Ptr<CharacterHuman> Character;
    int32_t Level = 0;
    float ActivationTime() const { return m_fatalityState->ActivationTime; }
    static float Cooldown();
    float CooldownLeft() const override;
    /// True before the battle begins, when the cooldown doesn't matter yet.
    static bool HideCooldown();
    void CooldownChanged() { EventCooldownChanged.SafeInvoke(*this); }
    void Dispose();

    const EffectBalanceDesc& EffectDesc() const override { return *m_abilityDesc->Effect; }
    CharacterEffectType EffectType() const override { return m_effectType; }
    ::AbilityType AbilityType() const override { return ::AbilityType::Fatality; }
    ActivationFailReason CantActivateReason() const override;
    void Activate(const AbilityActivateDesc& activateDesc) override;
    using AbilitySlot::SetCooldownStartTime;
    void SetCooldownStartTime(float startTime) override;

protected:
    CharacterHuman& User() const override { return *Character; }
    /// The strike never happened, so the fatality can be used again immediately.
    void OnEndedWithoutCooldown() override;

private:
    void OnCharacterPunch(::Character& attacker, ::Character& victim, PunchInfo& punch);
    void OnCharacterPunched(::Character& victim, ::Character& attacker, PunchInfo& punch);
    void OnCharacterKill(::Character& killer, ::Character& victim, const PunchInfo& punch);
    void ReduceCooldown(float seconds);

    const CharacterEffectType m_effectType;
    base::Ptr<FatalitySessionState> m_fatalityState;
    base::Ref<const AbilityDesc> m_abilityDesc;
    Subscriptions m_subscriptions;
};

}
