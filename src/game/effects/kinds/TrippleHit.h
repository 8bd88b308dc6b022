/*
 * Declares an effect that plays three strikes in a row and modifies the owner's hits meanwhile.
 * Its progress consists of EffectComboState, which is synced between machines, and
 * m_lastStartedAttack, which is local and is found again after a sync.
 */
#pragma once

#include "game/effects/CharacterEffectTasks.h"

/// Rurik's ability: three chained strikes. The owner only reacts to interrupting hits.
class CharacterEffectTrippleHit
    : public Offers<CharacterEffectHit, ICharacterEffectDamagePower, ICharacterEffectIgnoreBlock,
                    ICharacterEffectUndeflected, ICharacterEffectStateAllower, ICharacterEffectAnimated,
                    ICharacterEffectHitImmune, HitChanger> {
public:
    // The order matters: the code moves to the next stage by adding one, and compares stages with
    // < and >.
    INNER_ENUM(ComboState, int32_t, Unknown, Combo1, Combo2, Combo3) // strikes that have started

    struct SyncData : CharacterEffectHit::SyncData {
        CharacterEffectTrippleHit::ComboState ComboState{};
        WIRE_RECORD(SyncData)
    };

    ComboState EffectComboState{};

    void Init(IConfigurationPoint& point) override;
    void ApplySyncData(CharacterEffect::SyncData& data) override;

    bool ProcessAnimations() override;
    // The empty body lets the combo go on when another effect overlaps it.
    void OverlapByOtherEffect() override {}
    bool IsBlockCombo() const override;
    // False as long as there is no attack to follow.
    bool AnimationInProcess() const override { return m_lastStartedAttack && !m_lastStartedAttack->IsFinished(); }
    bool PreventsAnimatedEffects() const override { return true; }
    bool PreventsMovementOutsideAttack() const override { return false; }
    bool IsAttackEffectActive() const override;
    bool CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const override;
    bool StunImmune() const override { return false; }
    bool KnockdownImmune() const override { return false; }
    bool IsStateAllowed(CharacterAction action, float value, bool& ignoreLoopActions) const override;
    float DamagePower() const override;
    float IgnoreBlockFraction() const override;
    HitChange HitChanges() const override;

protected:
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;

private:
    void ReportBrokenCombo() const;

    // Can also be an attack that was already running when ProcessAnimations first ran, and is null
    // if there was none.
    base::Ptr<CharacterTask> m_lastStartedAttack; // the next strike follows it
};
