#pragma once

#include "game/data/balance/EffectDescs.h"
#include "game/effects/CharacterEffect.h"

/// Selects characters around its owner once, and starts another effect on each of them.
class CharacterEffectArea : public CharacterEffect {
public:
    using Targets = BXList<base::Ptr<CharacterHuman>>;

    ActionNative<CharacterEffectArea&, const Targets&> EventAreaTargetsSelected;
    ActionNative<CharacterEffectArea&> EventAreaEffectMissed;
    ActionNative<CharacterEffectArea&> EventAreaEffectActivated;

    bool AppliedOnce = false;
    float LightningRadius() const { return AreaDesc().Radius; } ///< of any area, not only of lightning

    void Tick() override;
    virtual Targets SelectTargets() const;
    /// Called when the battle has decided which characters are affected. Characters that don't exist here are null.
    virtual void OnAreaTargetsSelected(const Targets& targets);

    // Queries that only need the effect's description.
    static bool IsValidCategory(const ZR_Core::AreaEffectDesc& desc, const Character& owner, const Character& target);
    static bool CanBeTarget(const ZR_Core::AreaEffectDesc& desc, const Character& owner, const CharacterHuman& target,
                            float distanceDelta);
    /// True if the predicate returns true for a possible target within Radius + PulsationDistanceDelta.
    static bool HasValidTarget(const ZR_Core::AreaEffectDesc& desc, const Character& owner,
                               const std::function<bool(const CharacterHuman&)>& predicate);
    /// True if the effect would be useful now. Its button pulses then.
    static bool IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner);

protected:
    virtual base::Ptr<CharacterEffect> ProccessTarget(CharacterHuman& target);
    virtual bool FinishOnAreaTargetsSelected() const { return true; }
    virtual bool ActivateInstantly() const { return true; }
    virtual bool ApplyTargetEffectsInstantly() const { return true; }
    void ChangeListener(ICharacterEffectListener& listener, bool isSet) override;
    const ZR_Core::AreaEffectDesc& AreaDesc() const { return DescAs<ZR_Core::AreaEffectDesc>(); }
};
