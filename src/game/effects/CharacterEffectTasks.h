#pragma once

#include "game/data/balance/EffectDescs.h"
#include "game/effects/CharacterEffect.h"
#include "game/effects/CommonCapabilities.h"

// Effects that play a task of their owner, and end with it. They wait until his present attack is over. Whoever decides
// in the battle fixes the moment at which the task begins and proposes it as the start of the ability's cooldown; the
// others begin when they hear of it, and catch up.

namespace effects {

/// None and an assertion for a name that the owner has no task for.
base::Ptr<CharacterTask> TaskOf(const CharacterHuman& owner, std::string_view name);
/// Nothing but an effect replaces such a task.
void RaisePriority(const CharacterHuman& owner, std::string_view taskName);
void RaisePriority(const CharacterHuman& owner, int32_t taskID);
void StopRunToTarget(const CharacterHuman& owner, bool isResetTarget = false);

/// The hit that the owner must react to has ended what an effect made him do.
void ReactToBreak(const CharacterHuman& owner, EffectFinishMode mode, base::Ptr<CharacterTask> task);
/// The same for an effect that may not have begun. It is an error when the owner does nothing at all.
void ReactToBreak(const CharacterHuman& owner, EffectFinishMode mode, base::Ptr<CharacterTask> task,
                  std::string_view noTaskError);

}

/// Plays one fixed task.
class CharacterEffectSingleTask : public Offers<CharacterEffect, AnimatedByTask, PlainHitImmune, LateCooldown> {
public:
    struct SyncData : CharacterEffect::SyncData {
        float TaskStartTime = -1;
        WIRE_RECORD(SyncData)
    };

    float TaskStartTime = -1; ///< -1 until it is known

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void OnFinished(FinishMode removeMode, float finishTime) override;
    bool ProcessAnimations() override;
    void SyncCooldownTime(float cooldownStartTime) override;
    bool IsTaskActive() const { return AnimationInProcess(); }

    static ActivationFailReason CantActivateReason(const EffectBalanceDesc& desc, const CharacterHuman& owner);

protected:
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;
    virtual void StartTask();
    virtual void PlayTask(int32_t taskId);
    virtual int32_t TaskID() const = 0;
    CharacterTask& EtalonTask() const;

    base::Ptr<CharacterTask> m_waitTask; // the owner's attack

private:
    void TryStartTask();
};

/// The base of all that attack.
class CharacterEffectHit : public Offers<CharacterEffect, ICharacterEffectRotateSpeedChanger, ICharacterEffectHit> {
public:
    INNER_ENUM(State, uint8_t, WaitRun, Running)

    struct SyncData : CharacterEffect::SyncData {
        State HitState = State::WaitRun;
        float FirstAnimStartTime = -1;
        WIRE_RECORD(SyncData)
    };

    float FirstAnimStartTime = -1; ///< -1 until it is known
    State EffectState = State::WaitRun;

    bool IsNeedChangeRotateSpeed() const override;
    float GetRotateSpeed() const override;
    bool IsAttackEffectActive() const override { return EffectState == State::Running; }
    bool SkipAttackRotation() const override { return false; }

    /// Whether an enemy is within reach.
    static bool IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner);

protected:
    using Reach = bool (*)(const EffectBalanceDesc& desc, const Character& owner, const CharacterHuman& enemy);
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;
    static bool HasEnemyWithin(Reach reach, const EffectBalanceDesc& desc, const Character& owner);
};

/// Plays one attack of an ability.
class CharacterEffectSingleHit
    : public Offers<CharacterEffectHit, AnimatedByTask, PlainHitImmune, LateCooldown, ICharacterEffectStateAllower> {
public:
    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void ApplySyncData(CharacterEffect::SyncData& rd) override;
    void OnFinished(FinishMode removeMode, float finishTime) override;
    bool ProcessAnimations() override;
    void SyncCooldownTime(float cooldownStartTime) override;
    bool IsAttackEffectActive() const override { return AnimationInProcess(); }
    bool CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const override;
    bool IsStateAllowed(CharacterAction action, float value, bool& ignoreLoopActions) const override;

protected:
    /// The tasks that the attack may be.
    virtual BXList<std::string_view> GetTasksName() const = 0;
    virtual CharacterAction GetCurrentAbilityAction() const = 0;
    /// Goes on with the owner's combo.
    virtual bool IsComboAttack() const { return false; }
    virtual bool IsWaitCurrentTask() const { return true; }
    virtual bool NeedResetTargetOnRunToTarget() const { return false; }
    virtual bool CheckForBreakOnStartAttackTask();
    virtual bool ProcessStartAttackTask();
    /// False when it would be over already, which ends the effect.
    virtual bool StartAttackTask();
    /// The second half of it: the attack is playing.
    bool CatchUpAttackTask();
    void StartCooldown();

    base::Ptr<CharacterTask> m_waitTask; // what the owner did before
};
