#pragma once

#include "game/characters/CharacterHuman.h"
#include "game/effects/CharacterEffectTasks.h"

/// Runs to a target and strikes it. The target is chosen where the battle logic runs.
class CharacterEffectJerk : public Offers<CharacterEffectSingleHit, ICharacterEffectDamagePower, HitChanger,
                                          ICharacterEffectHitSingleTarget, ICharacterEffectAttackTargetDirChanger> {
public:
    struct SyncData : CharacterEffectHit::SyncData {
        uint32_t JerkTargetUID = NoUID;
        Vector3f JerkTargetPosition;
        bool IsRunning = false;
        bool AttackWithoutRun = false; // unused
        WIRE_RECORD(SyncData)
    };

    ActionNative<CharacterEffectJerk&> EventJerkTargeted;
    ActionNative<CharacterEffectJerk&> EventJerkStart;
    ActionNative<CharacterEffectJerk&> EventJerkRunStarted;

    base::Ref<ITarget> JerkTarget;
    Vector3f TargetPosition;
    bool AttackWithoutRun = false;
    bool IsTargetValid() const { return JerkTarget && JerkTarget->IsValid(); }
    /// True while running without a target.
    bool IsNeedRotateForLoop() const { return m_isRunning && !IsTargetValid(); }

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void Tick() override;
    base::Ref<CharacterEffect::SyncData> ToSyncData() override;
    void ApplySyncData(CharacterEffect::SyncData& data) override;
    void OnJerkTargeted(CharacterHuman& owner, const base::Ref<ITarget>& target, Vector3f targetPosition,
                        bool attackWithoutRun);
    /// Sets the start time of the strike, which is decided where the battle logic runs.
    void StartTask(float firstAnimStartTime);

    bool ProcessAnimations() override;
    void SyncCooldownTime(float cooldownStartTime) override { m_cooldownStartTime = cooldownStartTime; }
    bool IsNeedChangeRotateSpeed() const override;
    float GetRotateSpeed() const override;
    bool CheckForHitImmune(const Weapon&, const PunchInfo&) const override { return !m_waitForTargeting; }
    float DamagePower() const override { return IsAttackEffectActive() ? m_damagePower : 0; }
    HitChange HitChanges() const override;
    bool ProcessSecondaryCharacterEffect(Character& target, PunchInfo& triggerPunch) override;
    bool IsNeedChangeTargetDir() const override { return m_isRunning && !m_owner->Target(); }
    base::Ref<ITarget> TryFoundDirectionTarget(Vector3f& effectTargetDir) override;

    // Also used before the effect starts, for example by bots.
    static base::Ptr<CharacterHuman> FindClosestTarget(const CharacterHuman& owner, float distance);
    static bool FitsSector(const Character& owner, const Character& target);
    /// True if the effect would be useful now. Its button pulses then.
    static bool IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner);

protected:
    BXList<std::string_view> GetTasksName() const override { return {"Ability 2", "Ability 2 Loop"}; }
    CharacterAction GetCurrentAbilityAction() const override { return CharacterAction::Ability; }
    bool ProcessStartAttackTask() override;
    bool StartAttackTask() override;
    void ChangeListener(ICharacterEffectListener& listener, bool isSet) override;

private:
    const ZR_Core::JerkEffectDesc& JerkDesc() const { return DescAs<ZR_Core::JerkEffectDesc>(); }
    base::Ref<ITarget> ChooseTarget() const;
    void StartRun();
    void FaceTarget();
    void OnTaskStarted(CharacterHuman& owner, CharacterTask& task);

    float m_damagePower = 0;
    bool m_waitForTargeting = true;
    bool m_waitForStartTask = true;
    bool m_isRunning = true; // until the strike
    base::Ptr<CharacterTask> m_runTask;
    Vector3f m_runStart;
    float m_mrkSprintAttack = -1; // where in its animation a strike after a run starts, from 0 to 1
    Subscriptions m_subscriptions;
};
