#pragma once

#include "core/collections/BXList.h"
#include "core/events/Event.h"
#include "game/battle/combat/CharacterConfiguration.h"
#include "game/battle/combat/PunchInfo.h"

#include <optional>

// The interfaces through which the rest of the battle's code uses effects. Don't check the class of an effect; check
// whether it offers one of them:
//
//     for (const auto& effect : character.CharacterEffects)
//         if (auto* dodge = effect->As<ICharacterEffectDodge>(); dodge && dodge->TryToDodge(attacker)) return true;
//
//     class CharacterEffectShell01 : public Offers<CharacterEffectContinuous, ICharacterEffectBlockPower> { ... };
//
// Ten percent is 0.1 in functions named ...Fraction, but 10 in those named ...Percentage. The fractions of several
// effects are usually added up. But of those whose IsSummable returns false, only the largest counts.

// Values.

/// Strengthens the character's second ability.
struct ICharacterEffectAbilityPower {
    virtual float PowerFraction() const = 0;
    virtual bool IsSummable() const = 0;
};
/// Strengthens the character's first ability.
struct ICharacterEffectSuperAbilityPower {
    virtual float PowerFraction() const = 0;
    virtual bool IsSummable() const = 0;
};
struct ICharacterEffectDamage {
    virtual float DamageFraction() const = 0;
    virtual bool IsSummable() const = 0;
};
/// The damage that an ability adds to that of the weapon, in points.
struct ICharacterEffectDamagePower {
    virtual float DamagePower() const = 0;
};
struct ICharacterEffectDefence {
    virtual float DefenceFraction() const = 0;
};
/// Increases the damage that the character takes from an attacker.
struct ICharacterEffectExtraDamage {
    virtual float ExtraDamageFraction(const Character& attacker) const = 0;
};
/// The part of the character's damage that gets through a block.
struct ICharacterEffectIgnoreBlock {
    virtual float IgnoreBlockFraction() const = 0;
};
/// The part of the damage that gets through the character's own block: 0 stops everything.
struct ICharacterEffectBlockPower {
    virtual float GetBlockPowerFraction(const Weapon& forWeapon) const = 0;
};
/// Multiplies the damage that remains after the target's defence.
struct ICharacterEffectResultDamageMultiplier {
    virtual float GetResultMultiplier(base::Ptr<const ITarget> target) const = 0;
};
struct ICharacterEffectHealth {
    virtual float HealthFraction() const = 0;
};
struct ICharacterEffectReflectDamage {
    virtual float ReflectDamageFraction() const = 0;
};
struct ICharacterEffectVampirism {
    virtual float LifeStealFraction() const = 0;
};
/// A shield. Hits use up the shield with the highest priority first.
struct ICharacterEffectAbsorbDamage {
    virtual float CurrentAbsorb() const = 0;
    virtual void SetCurrentAbsorb(float value) = 0;
    virtual float MaxAbsorb() const = 0;
    virtual int32_t AbsorbPriority() const = 0;
};
struct ICharacterEffectExperience {
    virtual float ExperienceFraction() const = 0;
    virtual bool ModifyBaseScore() const = 0; ///< if false, the extra points are counted separately
};
/// The effect's owner gets a share of the points that the character with the effect gets for kills.
struct ICharacterEffectAssistOwner {
    virtual float ScoreRatio() const = 0;
};
struct ICharacterEffectLootModifier {
    virtual float ExtraGoldPercentage() const = 0;   ///< from bags and grails
    virtual float ExtraSilverPercentage() const = 0; ///< also from houses
    virtual float RobbingLootFraction() const = 0;   ///< everything from houses
    virtual float RobbingMaterialFraction() const = 0;
    virtual float RobbingRuneFraction() const = 0;
    virtual float RobbingSilverFraction() const = 0;
    virtual float RobbingGoldFraction() const = 0;
};
/// Shortens the time that the character needs to rob a house.
struct ICharacterEffectRobReduce {
    virtual float RobReduceFraction() const = 0;
    virtual bool IsSummable() const = 0;
};
/// Helps the character to detect enemies: within RevealRange, even invisible ones.
struct ICharacterEffectRadarReveal {
    virtual bool IgnoreInvisibilityModifier() const = 0;
    virtual float RevealRange() const = 0;
    virtual float DetectionRangeFraction() const = 0;
};

// Combat.

/// The character takes damage from hits but doesn't react to them.
struct ICharacterEffectHitImmune {
    virtual bool CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const = 0;
    virtual bool StunImmune() const = 0;
    virtual bool KnockdownImmune() const = 0;
};
struct ICharacterEffectDodge {
    virtual bool TryToDodge(Character& attacker) = 0;
};
struct ICharacterEffectDeflect {
    virtual bool TryToDeflect(Character& attacker, bool isAbilityAttack) = 0;
};
/// The character's attacks can't be deflected.
struct ICharacterEffectUndeflected {};
/// The text that players read when an attack fails because the character can't be hit.
struct ICharacterEffectAttackAvoidance {
    virtual ZR_Core::MissType MissType() const = 0;
};
/// Changes the hits of the character. Shock: for a moment, the victim can't interrupt its reactions to hits.
struct ICharacterEffectMakeHitChanger {
    /// Returns true if the hit casts the effect's secondary effect on the target. Can change the hit.
    virtual bool ProcessSecondaryCharacterEffect(Character& target, PunchInfo& triggerPunch) = 0;
    virtual bool CanApplyShock(const Character& target) const = 0;
    virtual bool StunIgnoredWhenApplyingShock() const = 0;
    virtual bool AlwaysShockWhenBlocked() const = 0;
    virtual bool AlwaysShockWhenNotBlocked() const = 0;
    virtual bool ReplaceBlockingAnimation() const = 0;
    virtual bool BlockIgnored() const = 0;
    virtual bool BlockDamageReductionIgnored() const = 0;
    virtual bool BlockResetsHitType() const = 0;
    virtual bool NeverShockWhenNotBlocked() const = 0;
};
/// Abilities hit all enemies in reach, unless the character has this effect.
struct ICharacterEffectHitSingleTarget {};
/// Normal attacks hit like abilities.
struct ICharacterEffectWeaponModifier {
    virtual bool AnyAttackCountsAsAbility() const = 0;
};
/// Restricts the character's input. If IsStateAllowed returns false, held inputs such as movement are still accepted,
/// unless it also sets `ignoreLoopActions` to true.
struct ICharacterEffectStateAllower {
    virtual bool IsStateAllowed(CharacterAction action, float value, bool& ignoreLoopActions) const = 0;
};
/// Can disable the character's abilities, like ICharacterEffectSilence, but without a countdown on their buttons.
struct ICharacterEffectBlocker {
    virtual bool CanUseAbilities() const = 0;
};
/// Prevents a character from using its abilities. Of several such effects, the one that ends last is active.
struct ICharacterEffectSilence {
    virtual bool IsActive() const = 0;
    virtual float DurationLeft() const = 0;
};
/// Adds attacks to combos, and lets the next combo begin immediately.
struct ICharacterEffectComboChain {};
/// Chooses the direction of an attack, and possibly another target.
struct ICharacterEffectAttackTargetDirChanger {
    virtual bool IsNeedChangeTargetDir() const = 0;
    virtual base::Ref<ITarget> TryFoundDirectionTarget(Vector3f& effectTargetDir) = 0;
};
/// Excludes targets when the character looks for one in its direction.
struct ICharacterEffectDirectionTargetFounder {
    virtual bool IsCanSelectTarget(const ITarget& target) const = 0;
};
struct ICharacterEffectRotateSpeedChanger {
    virtual bool IsNeedChangeRotateSpeed() const = 0;
    virtual float GetRotateSpeed() const = 0;
};
/// Lets the player choose another target during a throw.
struct ICharacterEffectTargetRedirection {
    virtual bool CanRedirectTargetTo(const ITarget& target) const = 0;
    virtual void OnTargetRedirected(ITarget& target) = 0;
    virtual bool IsRedirectionAllowed() const = 0;
};
struct ICharacterEffectFireplaceInteractionModifier {
    virtual bool AllowFireplaceInteraction() const = 0;
};

// Animations and timing.

struct ICharacterEffectAnimated {
    ActionNative<ICharacterEffectAnimated&, CharacterTask&> EventStartCharacterTask;
    /// Drives the character for one tick. Returns false if the effect doesn't control the character now.
    virtual bool ProcessAnimations() = 0;
    virtual void OverlapByOtherEffect() = 0;
    virtual bool IsBlockCombo() const = 0;
    virtual bool AnimationInProcess() const = 0;
    virtual bool PreventsAnimatedEffects() const = 0;
    virtual bool PreventsMovementOutsideAttack() const = 0;
};
struct ICharacterEffectContinuous {
    virtual float Duration() const = 0;
};
/// An effect with a second phase after its duration.
struct ICharacterEffectTimeFinished {
    virtual bool IsTimeFinished() const = 0;
    virtual float AfterFinishRemaningTime() const = 0;
    virtual float AfterFinishTotalTime() const = 0;
};
struct ICharacterEffectStackable {
    virtual int32_t StackCount() const = 0;
    virtual bool CustomStackInfo() const = 0; ///< whether players see CustomStackValue instead of the count
    virtual float CustomStackValue() const = 0;
};
/// An effect that starts the cooldown of its ability itself.
struct ICharacterEffectLateCooldown {
    ActionNative<CharacterEffect&> EventCooldownStart;
    virtual void SyncCooldownTime(float cooldownStartTime) = 0;
    virtual float CooldownStartTime() const = 0;
};
struct ICharacterEffectSyncRotation {
    ActionNative<CharacterEffect&> EventSyncRotation;
    std::optional<Vector3f> SyncDirection;
};
struct ICharacterEffectSecondaryEffect {
    ActionNative<CharacterEffect&> EventSecondaryEffectTriggered;
    virtual void OnSecondaryEffectTriggered() = 0;
};
struct ICharacterEffectInvisibility {
    ActionNative<CharacterEffect&, bool> EventPartialInvisibilityFromEffectChanged;
    ActionNative<CharacterEffect&, Vector3f> EventSyncInvisibilityEffectPosition;
    virtual void OnPartialInvisibilityFromEffectChanged(bool causedByEffect) = 0;
    virtual void OnSyncInvisibilityEffectPosition(Vector3f position) = 0;
};
struct ICharacterEffectAura {
    /// Shows enemies where an invisible character is, with a visual effect of this name at this position.
    static inline ActionNative<const std::string&, Vector3f> EventInvisibleEffectShown;

    ActionNative<CharacterEffect&, const BXList<uint32_t>&> EventAuraApplied;
    ActionNative<CharacterEffect&, Vector3f> EventAuraEffectPlayed;
    virtual std::string InvisibleEffect() const = 0;
    virtual void OnAuraApplied(const BXList<uint32_t>& targets) = 0;
};

// Effect families that other code refers to.

struct ICharacterEffectSpeeder {
    virtual float MovementAccelerateFraction() const = 0;
    virtual float AttackAccelerateFraction() const = 0;
    virtual bool UsesUniqueAnimation() const = 0;
};
/// Removes effects and prevents new ones.
struct ICharacterEffectPurification {
    virtual bool IsEffectDispellable(const ZR_Core::EffectBalanceDesc& desc) const = 0;
    virtual bool IsEffectDispellable(DispelType type) const = 0;
    virtual bool IsEffectDispellable(DispelCategory category, DispelType dispelType) const = 0;
};
/// An effect that makes the character attack.
struct ICharacterEffectHit {
    virtual bool IsAttackEffectActive() const = 0;
    virtual bool SkipAttackRotation() const = 0;
    bool AlreadyAppliedCharacterHit = false;
};

// Each effect stores what it offers as a bit mask, because hits and ticks query many effects.

namespace effects {

template <class... I> struct CapabilityList {
    static_assert(sizeof...(I) <= 64);
    template <class Wanted>
    static constexpr uint32_t Index = [] {
        uint32_t index = 0;
        (void)((std::is_same_v<I, Wanted> || (++index, false)) || ...);
        return index;
    }();
    template <class Wanted>
    static constexpr uint64_t Bit = [] {
        static_assert(Index<Wanted> < sizeof...(I), "Add the interface to the list below");
        return uint64_t{1} << Index<Wanted>;
    }();
};
using Capabilities = CapabilityList<
    ICharacterEffectAbilityPower, ICharacterEffectSuperAbilityPower, ICharacterEffectDamage,
    ICharacterEffectDamagePower, ICharacterEffectDefence, ICharacterEffectExtraDamage, ICharacterEffectIgnoreBlock,
    ICharacterEffectBlockPower, ICharacterEffectResultDamageMultiplier, ICharacterEffectHealth,
    ICharacterEffectReflectDamage, ICharacterEffectVampirism, ICharacterEffectAbsorbDamage, ICharacterEffectExperience,
    ICharacterEffectAssistOwner, ICharacterEffectLootModifier, ICharacterEffectRobReduce, ICharacterEffectRadarReveal,
    ICharacterEffectHitImmune, ICharacterEffectDodge, ICharacterEffectDeflect, ICharacterEffectUndeflected,
    ICharacterEffectAttackAvoidance, ICharacterEffectMakeHitChanger, ICharacterEffectHitSingleTarget,
    ICharacterEffectWeaponModifier, ICharacterEffectStateAllower, ICharacterEffectBlocker, ICharacterEffectSilence,
    ICharacterEffectComboChain, ICharacterEffectAttackTargetDirChanger, ICharacterEffectDirectionTargetFounder,
    ICharacterEffectRotateSpeedChanger, ICharacterEffectTargetRedirection, ICharacterEffectFireplaceInteractionModifier,
    ICharacterEffectAnimated, ICharacterEffectContinuous, ICharacterEffectTimeFinished, ICharacterEffectStackable,
    ICharacterEffectLateCooldown, ICharacterEffectSyncRotation, ICharacterEffectSecondaryEffect,
    ICharacterEffectInvisibility, ICharacterEffectAura, ICharacterEffectSpeeder, ICharacterEffectPurification,
    ICharacterEffectHit>;

/// The interface that an effect offers if it inherits from I: I itself, or I::Offered if I is a common implementation
/// of an interface, such as LateCooldown.
template <class I> struct OfferedBy { using Type = I; };
template <class I>
requires requires { typename I::Offered; }
struct OfferedBy<I> {
    using Type = typename I::Offered;
};

}

/// The effect class Base with additional interfaces that it can offer. m_capabilities says which ones it does offer.
template <class Base, class... I> class CanOffer : public Base, public I... {
protected:
    void* FindCapability(uint32_t index) override {
        void* found = nullptr;
        (void)((index == effects::Capabilities::Index<typename effects::OfferedBy<I>::Type> &&
                (found = static_cast<typename effects::OfferedBy<I>::Type*>(static_cast<I*>(this)), true)) ||
               ...);
        return found ? found : Base::FindCapability(index);
    }
};

/// The effect class Base with additional capabilities.
template <class Base, class... I> class Offers : public CanOffer<Base, I...> {
public:
    Offers() { this->m_capabilities |= (effects::Capabilities::Bit<typename effects::OfferedBy<I>::Type> | ...); }
};
