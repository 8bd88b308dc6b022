#pragma once

#include "game/data/balance/EffectDescs.h"
#include "game/effects/CharacterEffect.h"

/// Pauses an effect while a character robs a house. The effect then lasts longer by the duration of the pause, or of
/// the last one if there were several.
struct RobbingPause {
    bool IsPaused = false;
    float PauseDuration = 0;

    /// Called when the effect starts: with a pause if the character is already robbing.
    void Reset(bool isRobbing);
    void Start() { Reset(true); }
    void End();
    /// In seconds, up to now if the pause is still active.
    float GetCurrentPauseDuration() const;

private:
    float m_start = -1;
};

/// Ends by itself after a time, unless it is permanent.
class CharacterEffectContinuous : public Offers<CharacterEffect, ICharacterEffectContinuous> {
public:
    struct SyncData : CharacterEffect::SyncData {
        float PauseDuration = 0;
        WIRE_RECORD(SyncData)
    };

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void Tick() override;
    float Duration() const override;
    virtual bool IsPermanent() const;
    bool IsPaused() const { return m_pause.IsPaused; }
    float PauseDuration() const { return m_pause.PauseDuration; }
    float GetCurrentPauseDuration() const { return m_pause.GetCurrentPauseDuration(); }

protected:
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;
    virtual void OnRobbingStart(CharacterHuman&) { m_pause.Start(); }
    virtual void OnRobbingHouseLeave() { m_pause.End(); }
    bool IsTimeOver() const { return HasPassed(Duration()); }

private:
    bool m_canPause = false;
    RobbingPause m_pause;
    Subscriptions m_subscriptions;
};
