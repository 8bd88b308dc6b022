#pragma once

#include "game/data/balance/Characters.h"
#include "game/data/records/Stacks.h"
#include "game/effects/CharacterEffect.h"

#include <limits>

namespace ZR_Core {

struct GlyphSyncData;

/// A request to use a character's ability.
struct AbilityActivateDesc {
    AbilityActivateDesc() = default;
    AbilityActivateDesc(const EffectBalanceDesc& balanceDesc, const Character& owner, ::AbilityType abilityType);

    ::AbilityType AbilityType = ::AbilityType::Primary;
    uint32_t OwnerUID = NoUID;
    int32_t OwnerAccountID = -1;
    uint32_t TargetUID = NoUID;
    float ActivateTime = 0;
    WIRE_RECORD(AbilityActivateDesc)
};

/// A request to use a glyph from a player's locket.
struct GlyphActivateDesc {
    GlyphActivateDesc() = default;
    GlyphActivateDesc(const EffectBalanceDesc& balanceDesc, const Character& owner, int32_t glyphIndex);

    int32_t GlyphIndex = 0;
    uint32_t OwnerUID = NoUID;
    int32_t OwnerAccountID = -1;
    uint32_t TargetUID = NoUID;
    float ActivateTime = 0;
    WIRE_RECORD(GlyphActivateDesc)
};

/// An ability or a fatality.
struct IAbility {
    virtual ~IAbility() = default;
    virtual const EffectBalanceDesc& EffectDesc() const = 0;
    virtual CharacterEffectType EffectType() const = 0;
    virtual ::AbilityType AbilityType() const = 0;
    virtual bool CanActivate() const = 0;
    virtual ActivationFailReason CantActivateReason() const = 0;
    virtual bool IsAbilityInProcess() const = 0;
    /// Doesn't check CanActivate, because clients have to carry out what the battle host has decided. All other callers
    /// have to check it first.
    virtual void Activate(const AbilityActivateDesc& activateDesc) = 0;
    virtual void SetCooldownStartTime(const ICharacterEffectLateCooldown& characterEffect) = 0;
    virtual void SetCooldownStartTime(float cooldownTime) = 0;
    /// True while an effect with an animation runs, even if the animation is over.
    virtual bool IsAnimatedAbilityInProcess() const = 0;
    /// True while its animation plays.
    virtual bool IsAnimatedAbilityAnimate() const = 0;
    virtual bool IsFireplaceInteractionAllowed() const = 0;
    /// A hint that the ability would have an effect now.
    virtual bool IsUsefulActivate() const = 0;
    virtual float CooldownLeft() const = 0;
};

/// Common behaviour of abilities and fatalities: each of them starts effects, but has only one running at a time.
class AbilitySlot : public base::Object, public IAbility {
public:
    bool IsDelayCooldown = false;     ///< the running effect starts the cooldown by itself
    bool IsCooldownTriggered = false; ///< the cooldown has started, or there is none

    bool CanActivate() const override { return CantActivateReason() == ActivationFailReason{}; }
    ActivationFailReason CantActivateReason() const override;
    bool IsAbilityInProcess() const override { return static_cast<bool>(m_effect); }
    void SetCooldownStartTime(const ICharacterEffectLateCooldown& characterEffect) override {
        SetCooldownStartTime(characterEffect.CooldownStartTime());
    }
    using IAbility::SetCooldownStartTime;
    bool IsAnimatedAbilityInProcess() const override {
        return m_effect && m_effect->Offers<ICharacterEffectAnimated>();
    }
    bool IsAnimatedAbilityAnimate() const override;
    bool IsFireplaceInteractionAllowed() const override;
    bool IsUsefulActivate() const override;

protected:
    virtual CharacterHuman& User() const = 0;
    /// Subscribes to the end of effects.
    void Connect();
    void Disconnect();
    /// Replaces the running effect. Returns true if the cooldown starts now.
    bool Start(const AbilityActivateDesc& activateDesc, int32_t level);
    /// Called when the effect has ended without starting the cooldown.
    virtual void OnEndedWithoutCooldown() = 0;
    bool IsWaitingForCooldown() const { return IsDelayCooldown && !IsCooldownTriggered; }

private:
    void OnEffectFinished(CharacterEffect& effect, FinishMode mode, float time);

    base::Ptr<CharacterEffect> m_effect; // null once it has ended
};

class Ability : public AbilitySlot {
public:
    Ability(CharacterEffectType effectType, ::AbilityType abilityType)
        : m_effectType(effectType), m_abilityType(abilityType) {}

    ActionNative<Ability&> EventActivated;
    ActionNative<Ability&> EventCooldownChanged;
    static inline bool CooldownsIgnored = false; ///< developer switch

    float CooldownDecreaseFactor = 0;
    base::Ref<const AbilityDesc> Desc;
    int32_t Level = 0;
    base::Ptr<CharacterHuman> Owner;
    float LastActivateTime = std::numeric_limits<float>::lowest(); ///< the start of the cooldown

    void Init(CharacterHuman& owner, int32_t level);
    void DeInit();
    float Cooldown() const { return Desc->Cooldown - Desc->Cooldown * CooldownDecreaseFactor; }
    float CooldownLeft() const override;
    const EffectBalanceDesc& EffectDesc() const override { return *Desc->Effect; }
    CharacterEffectType EffectType() const override { return m_effectType; }
    ::AbilityType AbilityType() const override { return m_abilityType; }
    void Activate(const AbilityActivateDesc& activateDesc) override;
    using AbilitySlot::SetCooldownStartTime;
    void SetCooldownStartTime(float cooldownTime) override;
    void Log(const std::string& msg) const;

protected:
    CharacterHuman& User() const override { return *Owner; }
    void OnEndedWithoutCooldown() override;

private:
    void OnCharacterPunch(Character& attacker, Character& victim, PunchInfo& punch);
    void OnCharacterPunched(Character& victim, Character& attacker, PunchInfo& punch);
    void DecreaseCooldown(float seconds);

    const CharacterEffectType m_effectType;
    const ::AbilityType m_abilityType;
};

/// A glyph in a player's locket. It moves with the player from one character to the next.
class Glyph : public base::Object {
public:
    using SyncData = GlyphSyncData;
    Glyph(const ZR_Core::GlyphDesc& desc, int32_t glyphLevel);
    Glyph(const Glyph& other) : Glyph(other.GlyphDesc, other.Level) {}

    ActionNative<Glyph&> EventActivated;
    float Cooldown = 0;
    base::Ref<const EffectBalanceDesc> Effect;
    int32_t Level = 0;
    CharacterEffectType EffectType{};
    ZR_Core::GlyphDesc GlyphDesc; ///< Count is the number of remaining uses
    int32_t InitialCount = 0;
    base::Ptr<CharacterHuman> Owner;
    float LastActivateTime = 0; ///< the start of the cooldown

    void SetOwner(CharacterHuman& owner);
    void RemoveOwner();
    bool CanActivate() const { return CantActivateReason() == ActivationFailReason{}; }
    ActivationFailReason CantActivateReason() const;
    float CooldownLeft() const;
    void Activate(const GlyphActivateDesc& activateDesc);
    void SetCooldownStartTime(float time) { LastActivateTime = time; }
    bool IsUsefulActivate() const;
    /// True if the glyph would be used up without an effect, because no target is in range or none is injured.
    bool IsWasted() const;
    SyncData ToSync() const;
    void ApplySync(const SyncData& data);

private:
    void OnCharacterPunch(Character& attacker, Character& victim, PunchInfo& punch);
};

/// Helpers for the interaction of effects, characters and abilities.
struct CharacterEffectExtensions {
    /// Starts an effect with this description, instead of one that is found by type and level.
    static base::Ptr<CharacterEffect> CreateEffect(base::Ref<EffectBalanceDesc> directBalanceDesc, uint32_t attackerUID,
                                                   uint32_t targetUID, float activateTime,
                                                   int32_t attackerAccountID = -1);
    /// Casts the secondary effect of a strike on the target that it has hit.
    static base::Ptr<CharacterEffect> CreateSecondary(const CharacterEffect& effect, uint32_t attackerUID,
                                                      uint32_t targetUID, float activateTime);
    static void CooldownStart(CharacterEffect& effect, float cooldownStartTime);
    static void CooldownStart(CharacterHuman& human, CharacterEffectCategory category, CharacterEffectType type,
                              float cooldownStartTime);
    static base::Ptr<Glyph> FindGlyph(const CharacterHuman& human, CharacterEffectType effectType);
};

}

using ZR_Core::AbilityActivateDesc;
using ZR_Core::CharacterEffectExtensions;
using ZR_Core::GlyphActivateDesc;
