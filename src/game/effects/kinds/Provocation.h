#pragma once

#include "game/effects/CharacterEffectContinuous.h"
#include "game/effects/CommonCapabilities.h"

/// Draws all nearby enemies to its owner, who can't be hit in the meantime. Afterwards, the owner has a defence bonus
/// that decreases over time.
class CharacterEffectProvocation : public Offers<CharacterEffect, ICharacterEffectDefence, ICharacterEffectTimeFinished,
                                                 LateCooldown, ICharacterEffectContinuous> {
public:
    INNER_ENUM(EffectState, uint8_t, Active, Ending)

    struct SyncData : CharacterEffect::SyncData {
        EffectState State{};
        WIRE_RECORD(SyncData)
    };

    ActionNative<CharacterEffectProvocation&, const BXList<uint32_t>&> EventProvocationTargeted;
    ActionNative<CharacterEffectProvocation&, EffectState> EventStateChanged;
    std::optional<BXList<uint32_t>> Targets; ///< not set until they have been decided
    EffectState State{};

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void Tick() override;
    void OnFinished(FinishMode removeMode, float finishTime) override;
    void ApplySyncData(CharacterEffect::SyncData& data) override;

    /// The enemies that are currently in range.
    BXList<uint32_t> GetMagnetTargets() const;
    void OnTargetsMagneted(const BXList<uint32_t>& targets);
    /// Releases the targets: instantly if the battle has already decided it, and otherwise with a proposal.
    void CancelProvocation(bool instantly);

    float Duration() const override { return ProvocationDesc().Duration; }
    float PostDuration() const { return ProvocationDesc().PostDuration; }
    float DefenceFraction() const override;
    bool IsTimeFinished() const override { return State == EffectState::Ending; }
    float AfterFinishRemaningTime() const override;
    float AfterFinishTotalTime() const override { return PostDuration(); }

    static bool CanBeTarget(const ZR_Core::ProvocationEffectDesc& desc, const Character& owner,
                            const CharacterHuman& target);
    /// True if the effect would be useful now. Its button pulses then.
    static bool IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner);

protected:
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;
    void ChangeListener(ICharacterEffectListener& listener, bool isSet) override;

private:
    const ZR_Core::ProvocationEffectDesc& ProvocationDesc() const { return DescAs<ZR_Core::ProvocationEffectDesc>(); }
    void OnRobbingStart(CharacterHuman&) { CancelProvocation(/*instantly*/ false); }

    Subscriptions m_subscriptions;
};

/// Forces its target to attack the owner. Prevents the target's other strikes, its abilities and blocking.
class CharacterEffectProvocationMagnet
    : public Offers<CharacterEffectContinuous, ICharacterEffectStateAllower, ICharacterEffectBlocker> {
public:
    void Init(IConfigurationPoint& point) override;
    void HandleEffectChange(bool added) override;
    bool IsStateAllowed(CharacterAction action, float value, bool& ignoreLoopActions) const override;
    bool CanUseAbilities() const override { return false; }
};
