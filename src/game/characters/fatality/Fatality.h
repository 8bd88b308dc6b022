/*
 * Presents a character's finishing move as an IAbility, while the start of its cooldown lives in a
 * session object outside it. A Fatality is constructed with a reference to that object and reads
 * the time from there, so a new start time shows in every Fatality bound to it. The running effect
 * stays with the Fatality itself and tells whether the move is in process.
 */
#pragma once

#include "game/effects/Abilities.h"

namespace ZR_Core {

/// The fatality cooldown that all characters of an account share.
class FatalitySessionState : public base::Object {
public:
    // The lowest float stands for no activation yet: the time elapsed since then comes to about
    // 3.4e38, which is longer than any real cooldown.
    float ActivationTime = std::numeric_limits<float>::lowest();

    static float CooldownReductionForPlayerKill();
    static float CooldownReductionForKnightKill();
    static float CooldownReductionForNeutralKill();
    static float CooldownReductionForNormalHit();
    static float CooldownReductionForAbilityHit();
    static float CooldownReductionForBlock();

    void HandleCharacterRegistration(bool registered, CharacterHuman& character);
    void HandleSessionState(BattleSessionState state);
    bool IsFatalityInProcess() const;
    // Only empties the list; ActivationTime keeps its value, so the start of the cooldown isn't
    // lost.
    void Dispose() { m_characterAbilities.Clear(); }

private:
    BXList<base::Ptr<Fatality>> m_characterAbilities;
};

/// A character's finishing move.
class Fatality : public base::Object, public IAbility {
public:
    Fatality(CharacterHuman& character, FatalitySessionState& fatalityState, CharacterEffectType effectType);

    ActionNative<Fatality&> EventActivated;
    ActionNative<Fatality&> EventCooldownChanged;

    const base::Ptr<CharacterHuman> Character;
    int32_t Level = 0;
    bool IsCooldownTriggered = true;
    bool IsCooldownDelayed() const;
    float ActivationTime() const { return m_fatalityState->ActivationTime; }
    float Cooldown() const;
    float CooldownLeft() const override;
    bool HideCooldown() const;
    void CooldownChanged() { EventCooldownChanged.SafeInvoke(*this); }
    void Dispose();

    const EffectBalanceDesc& EffectDesc() const override { return *m_abilityDesc->Effect; }
    CharacterEffectType EffectType() const override { return m_effectType; }
    ::AbilityType AbilityType() const override { return ::AbilityType::Fatality; }
    // The zero value of the enum means that nothing prevents the activation, so a real reason must
    // never have the value 0.
    bool CanActivate() const override { return CantActivateReason() == ActivationFailReason{}; }
    ActivationFailReason CantActivateReason() const override;
    bool IsAbilityInProcess() const override { return static_cast<bool>(m_characterEffect); }
    void Activate(const AbilityActivateDesc& activateDesc) override;
    void SetCooldownStartTime(const ICharacterEffectLateCooldown& characterEffect) override;
    void SetCooldownStartTime(float cooldownTime) override;
    bool IsAnimatedAbilityInProcess() const override;
    bool IsAnimatedAbilityAnimate() const override;
    bool IsFireplaceInteractionAllowed() const override;
    bool IsUsefulActivate() const override;

private:
    const CharacterEffectType m_effectType;
    const base::Ptr<FatalitySessionState> m_fatalityState;
    base::Ref<const AbilityDesc> m_abilityDesc;
    base::Ptr<CharacterEffect> m_characterEffect;
};

}
