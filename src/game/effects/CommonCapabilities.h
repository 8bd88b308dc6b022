#pragma once

#include "game/battle/combat/Capabilities.h"
#include "game/battle/combat/Weapon.h"
#include "game/characters/animation/CharacterTask.h"
#include "game/data/kinds/EffectRules.h"

// Common implementations of capabilities. Effects inherit them from Offers<CharacterEffect, LateCooldown, ...>.

/// For effects that play one of their owner's animation tasks, such as a strike.
struct AnimatedByTask : ICharacterEffectAnimated {
    using Offered = ICharacterEffectAnimated;
    void OverlapByOtherEffect() override {}
    bool IsBlockCombo() const override { return false; }
    bool AnimationInProcess() const override { return m_task && !m_task->IsFinished(); }
    bool PreventsAnimatedEffects() const override { return true; }
    bool PreventsMovementOutsideAttack() const override { return false; }

protected:
    base::Ptr<CharacterTask> m_task; // null before it has started
};

/// For effects that start the cooldown of their ability themselves.
struct LateCooldown : ICharacterEffectLateCooldown {
    using Offered = ICharacterEffectLateCooldown;
    void SyncCooldownTime(float cooldownStartTime) override { m_cooldownStartTime = cooldownStartTime; }
    float CooldownStartTime() const override { return m_cooldownStartTime; }

protected:
    float m_cooldownStartTime = -1; // -1 until it is known
};

/// Only hits by abilities interrupt the character.
struct PlainHitImmune : ICharacterEffectHitImmune {
    using Offered = ICharacterEffectHitImmune;
    bool CheckForHitImmune(const Weapon& forWeapon, const PunchInfo&) const override {
        return !forWeapon.HasAbilityHitReaction();
    }
    bool StunImmune() const override { return false; }
    bool KnockdownImmune() const override { return false; }
};

/// How the hits of the effect's owner differ from normal hits.
FLAGS(HitChange, int32_t, StunIgnoredWhenApplyingShock = 1, AlwaysShockWhenBlocked = 2, AlwaysShockWhenNotBlocked = 4,
      ReplaceBlockingAnimation = 8, BlockIgnored = 16, BlockDamageReductionIgnored = 32, BlockResetsHitType = 64,
      NeverShockWhenNotBlocked = 128)

struct HitChanger : ICharacterEffectMakeHitChanger {
    using Offered = ICharacterEffectMakeHitChanger;
    virtual HitChange HitChanges() const { return {}; }
    bool ProcessSecondaryCharacterEffect(Character&, PunchInfo&) override { return false; }
    bool CanApplyShock(const Character&) const override { return true; }
    bool StunIgnoredWhenApplyingShock() const final { return Has(HitChange::StunIgnoredWhenApplyingShock); }
    bool AlwaysShockWhenBlocked() const final { return Has(HitChange::AlwaysShockWhenBlocked); }
    bool AlwaysShockWhenNotBlocked() const final { return Has(HitChange::AlwaysShockWhenNotBlocked); }
    bool ReplaceBlockingAnimation() const final { return Has(HitChange::ReplaceBlockingAnimation); }
    bool BlockIgnored() const final { return Has(HitChange::BlockIgnored); }
    bool BlockDamageReductionIgnored() const final { return Has(HitChange::BlockDamageReductionIgnored); }
    bool BlockResetsHitType() const final { return Has(HitChange::BlockResetsHitType); }
    bool NeverShockWhenNotBlocked() const final { return Has(HitChange::NeverShockWhenNotBlocked); }

private:
    bool Has(HitChange change) const { return HasAnyFlag(HitChanges(), change); }
};
