#pragma once

#include "game/effects/CharacterEffectContinuous.h"
#include "game/effects/CommonCapabilities.h"

/// Lets its owner dodge hits: the first one for certain if it comes right after the start, and all others at random,
/// with a chance that decreases with each dodge.
class CharacterEffectDodging : public Offers<CharacterEffectContinuous, AnimatedByTask, ICharacterEffectDodge,
                                             ICharacterEffectFireplaceInteractionModifier> {
public:
    /// TriggeredSent: a dodge was proposed. TriggeredWait: it was accepted, and the animation can begin.
    /// TriggeredWaitRestore: the effect was restored from its SyncData, and the animation can continue.
    INNER_ENUM(State, uint8_t, NotTriggered, TriggeredSent, TriggeredWait, TriggeredWaitRestore, TriggeredRunning)

    struct SyncData : CharacterEffectContinuous::SyncData {
        State DodgingState{};
        float DodgeStartTime = 0;
        int32_t TriggerCount = 0;
        WIRE_RECORD(SyncData)
    };

    State EffectState{};
    float DodgeStartTime = 0;

    void Init(IConfigurationPoint& point) override;
    void Tick() override;
    void OnFinished(FinishMode removeMode, float finishTime) override;
    void ApplySyncData(CharacterEffect::SyncData& data) override;

    bool ProcessAnimations() override;
    bool PreventsAnimatedEffects() const override { return AnimationInProcess(); }
    bool AllowFireplaceInteraction() const override {
        return EffectState == State::NotTriggered && !AnimationInProcess();
    }
    bool TryToDodge(Character& attacker) override;
    /// Called when the battle has decided that the hit is dodged.
    void OnCharacterDodgeTriggered(Character& attacker, CharacterHuman& target, float activateTime);
    double DodgeChance() const;
    /// The chance before any dodge has reduced it.
    double DodgeChanceWithoutTriggers() const;
    void SetDodgeChance(double chance) { m_dodgeChance = chance; }

protected:
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;

private:
    double m_dodgeChance = 0;
    int32_t m_triggerCount = 0;
    float m_guaranteedTimeLeft = 0;
};
