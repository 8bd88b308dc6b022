#pragma once

#include "game/effects/CharacterEffectTasks.h"
#include "game/effects/kinds/Bonuses.h"
#include "game/effects/kinds/Shields.h"
#include "game/effects/kinds/Spirits.h"

// Area effects that start with an animation of their owner, and the lightning glyph.

/// How the owner's animation works: its task, the marker at which the targets are selected, and what ends the effect.
struct CastRules {
    CharacterEffectType Type;
    int32_t CharacterTaskIDsHuman::*Task;
    const char* Marker;
    // True if a hit ends the effect before its targets are selected. When such an effect starts, its owner stops
    // running to a target.
    bool IsBreakable = false;
    bool EndsWithTask = false; // if false, the effect ends with the effects that it has started

    static const CastRules& Of(CharacterEffectType type);
};

template <class Area> class CharacterEffectCast : public Offers<Area, AnimatedByTask, LateCooldown> {
public:
    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void OnFinished(FinishMode removeMode, float finishTime) override;
    bool ProcessAnimations() override;
    bool PreventsMovementOutsideAttack() const override { return true; }

protected:
    bool FinishOnAreaTargetsSelected() const override { return false; }
    bool ActivateInstantly() const override { return false; }
    bool IsTaskOver() const { return !this->m_task || this->m_task->IsFinished(); }

private:
    const CastRules& Rules() const { return CastRules::Of(this->CharacterEffectType()); }
    float MarkerTime() const;
};

/// Corruption, war cry and inspiration.
class CharacterEffectAbilityCast : public CharacterEffectCast<CharacterEffectArea> {
public:
    /// Also true before the animation starts, except for corruption.
    bool AnimationInProcess() const override;
    void OnAreaTargetsSelected(const Targets& targets) override;

protected:
    base::Ptr<CharacterEffect> ProccessTarget(CharacterHuman& target) override;

private:
    float m_power = 1; // the owner's ability power at the time of the cast; the cast itself can increase that power
};

class CharacterEffectValiantSpirit : public CharacterEffectCast<CharacterEffectSpirit> {
public:
    void Tick() override;

protected:
    bool ApplyTargetEffectsInstantly() const override { return false; }
};

/// The target deals more damage and has a shield. The effect's owner gets a share of the target's points for kills.
class CharacterEffectValiantSpiritAreaBuff
    : public Offers<CharacterEffectTimedBonus, AbsorbingShield, ICharacterEffectAssistOwner> {
public:
    void HandleEffectChange(bool added) override;
    float ScoreRatio() const override { return DescAs<ZR_Core::ValiantBuffEffectDesc>().ScoreRatio; }
};

/// Speeds up its owner and the allies nearby. Lasts as long as the owner's acceleration.
class CharacterEffectEagerness : public Offers<CharacterEffectCast<CharacterEffectArea>, ICharacterEffectContinuous,
                                               ICharacterEffectFireplaceInteractionModifier> {
public:
    void Tick() override;
    float Duration() const override;
    bool PreventsAnimatedEffects() const override { return AnimationInProcess(); }
    bool AllowFireplaceInteraction() const override { return !AnimationInProcess(); }
    static ActivationFailReason CantActivateReason(const EffectBalanceDesc& desc, const CharacterHuman& owner);

protected:
    base::Ptr<CharacterEffect> ProccessTarget(CharacterHuman& target) override;

private:
    base::Ptr<CharacterEffect> m_selfEffect;
};

/// Strikes the owner's target or, if it isn't in the area, the nearest enemy. The balance can allow more targets.
class CharacterEffectLightning01 : public CharacterEffectArea {
public:
    Targets SelectTargets() const override;
};
