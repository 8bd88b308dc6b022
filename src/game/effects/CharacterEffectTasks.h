#pragma once

#include "game/data/balance/EffectDescs.h"
#include "game/effects/CharacterEffect.h"
#include "game/effects/CommonCapabilities.h"

// Effects that play a task of their owner, and end with it. If the owner is attacking, they wait until that attack is
// over. Then, where the battle logic runs, the effect sets the start time of the task and proposes it as the start of
// the ability's cooldown. Other machines start the task when they receive that time, and catch up.

namespace effects {

/// Returns null and logs an assertion if the owner has no task with this name.
base::Ptr<CharacterTask> TaskOf(const CharacterHuman& owner, std::string_view name);
/// Makes sure that only effects and death can interrupt the task while its GetCanBreak() is false.
void RaisePriority(const CharacterHuman& owner, std::string_view taskName);
void RaisePriority(const CharacterHuman& owner, int32_t taskID);
void StopRunToTarget(const CharacterHuman& owner, bool isResetTarget = false);

/// If the effect was interrupted, makes its task interruptible and lets the owner react to a hit.
void ReactToBreak(const CharacterHuman& owner, FinishMode mode, base::Ptr<CharacterTask> task);
/// For effects that can be interrupted before their task has started. If `task` is null, makes the owner's current
/// attack interruptible instead. Logs `noTaskError` as an assertion if the owner has no current task either.
void ReactToBreak(const CharacterHuman& owner, FinishMode mode, base::Ptr<CharacterTask> task,
                  std::string_view noTaskError);

}

/// Plays a fixed task.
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
    CharacterTask& EtalonTask() const; ///< the owner's task with this TaskID

    base::Ptr<CharacterTask> m_waitTask; // the earlier attack that the effect waits for

private:
    void TryStartTask();
};

/// The base class of all effects with melee attacks.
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

    /// True if an enemy is in reach. The button of the effect pulses then.
    static bool IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner);

protected:
    using Reach = bool (*)(const EffectBalanceDesc& desc, const Character& owner, const CharacterHuman& enemy);
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;
    static bool HasEnemyInReach(Reach reach, const EffectBalanceDesc& desc, const Character& owner);
};

/// Plays one attack of an ability.
class CharacterEffectSingleHit
    : public Offers<CharacterEffectHit, AnimatedByTask, PlainHitImmune, LateCooldown, ICharacterEffectStateAllower> {
public:
    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void ApplySyncData(CharacterEffect::SyncData& data) override;
    void OnFinished(FinishMode removeMode, float finishTime) override;
    bool ProcessAnimations() override;
    void SyncCooldownTime(float cooldownStartTime) override;
    bool IsAttackEffectActive() const override { return AnimationInProcess(); }
    bool CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const override;
    bool IsStateAllowed(CharacterAction action, float value, bool& ignoreLoopActions) const override;

protected:
    /// The tasks that can be the attack.
    virtual BXList<std::string_view> GetTasksName() const = 0;
    virtual CharacterAction GetCurrentAbilityAction() const = 0;
    /// True if the attack continues the owner's combo.
    virtual bool IsComboAttack() const { return false; }
    virtual bool IsWaitCurrentTask() const { return true; }
    virtual bool NeedResetTargetOnRunToTarget() const { return false; }
    virtual bool CheckForBreakOnStartAttackTask();
    virtual bool ProcessStartAttackTask();
    /// Returns false if the attack can't be played or would already be over, which ends the effect.
    virtual bool StartAttackTask();
    /// The last step of StartAttackTask, which returns the same result.
    bool CatchUpAttackTask();
    void StartCooldown();

    base::Ptr<CharacterTask> m_waitTask; // the earlier attack that the effect waits for
};
