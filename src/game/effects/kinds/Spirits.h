#pragma once

#include "game/characters/CharacterHuman.h"
#include "game/effects/CharacterEffectArea.h"

/// Sends a spirit to each target, one after another. The effect on a target starts when its spirit arrives.
class CharacterEffectSpirit : public CharacterEffectArea {
public:
    struct AffectedTarget {
        base::Ref<ITarget> Target; // replaced by a point on the ground if the target has died or left
        float StartTime = 0;
        bool IsReached = false;
        bool IsOnOtherMachines = false; // the target only exists on other machines
    };
    struct SyncData : CharacterEffectArea::SyncData {
        struct AffectedTarget {
            uint32_t TargetUID = NoUID;
            Vector3f Position;
            float StartTime = 0;
            bool IsReached = false;
            WIRE_RECORD(AffectedTarget)
        };
        BXList<AffectedTarget> AffectedTargets;
        WIRE_RECORD(SyncData)
    };

    ActionNative<CharacterEffectSpirit&, int32_t> EventSpiritReachedTarget;
    BXList<AffectedTarget> AffectedTargets; ///< in the order in which the spirits are sent

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    base::Ref<CharacterEffect::SyncData> ToSyncData() override;
    void ApplySyncData(CharacterEffect::SyncData& data) override;
    Targets SelectTargets() const override;
    void OnAreaTargetsSelected(const Targets& targets) override;
    /// Throws ArgumentOutOfRangeException if there is no spirit with this index.
    void OnSpiritReachedTarget(int32_t index);
    bool HasTargetsNearby() const { return !CharacterEffectArea::SelectTargets().empty(); }
    float SpiritTravelTime() const { return SpiritDesc().SpiritTravelTime; }

protected:
    /// Reports the spirits that have just arrived. Returns true if no other is on its way.
    bool HandleActiveTargets();
    void ReplaceTargetWithTerrain(const Character& character);
    bool FinishOnAreaTargetsSelected() const override { return false; }
    bool ActivateInstantly() const override { return false; }
    bool ApplyTargetEffectsInstantly() const override { return false; }
    void ChangeListener(ICharacterEffectListener& listener, bool isSet) override;
    const ZR_Core::SpiritEffectDesc& SpiritDesc() const { return DescAs<ZR_Core::SpiritEffectDesc>(); }

private:
    void OnCharacterDead(Character& character, const PunchInfo&) { ReplaceTargetWithTerrain(character); }
    void OnCharacterDeInit(CharacterHuman& character) { ReplaceTargetWithTerrain(character); }

    Subscriptions m_subscriptions;
};

/// The evil spirit and the healing spirit: they send volleys at regular intervals. If the owner attacks, is stunned or
/// is otherwise interrupted, the interval starts again afterwards.
class CharacterEffectSpiritVolleys : public CharacterEffectSpirit {
public:
    struct SyncData : CharacterEffectSpirit::SyncData {
        float TimeLeft = 0;
        WIRE_RECORD(SyncData)
    };

    void Init(IConfigurationPoint& point) override;
    void Tick() override;

protected:
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;

private:
    float Interval() const;
    bool IsInterrupted() const;

    float m_timeLeft = 0;
};
