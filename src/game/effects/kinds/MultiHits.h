/*
 * Declares the base for abilities that play a start attack, a timed loop and an end attack, along
 * with the ram and the whirligig built on it. The base owns the sequence, the cooldown and the
 * synchronisation, and asks its subclasses through virtual functions for the task names, the
 * action to play and the rules for waiting and breaking. Subclasses set m_damagePower in Init and
 * read the protected task pointers to see which stage the attack has reached. A subclass that
 * overrides Init, DeInit or Tick has to call the base version, because the subscriptions and the
 * rotation sync live there.
 */
#pragma once

#include "game/effects/CharacterEffectTasks.h"

#include <optional>

/// Three attacks in a row: a start, an attack that repeats for a time, and an end. They are a combo that a single input
/// starts.
class CharacterEffectThreeHitWithLoop
    : public Offers<CharacterEffectHit, ICharacterEffectContinuous, ICharacterEffectAnimated, PlainHitImmune,
                    LateCooldown, ICharacterEffectStateAllower, ICharacterEffectSyncRotation,
                    ICharacterEffectDamagePower, HitChanger> {
public:
    struct SyncData : CharacterEffectHit::SyncData {
        // Stays at -1 until the cooldown has begun. A receiver uses this to tell whether the
        // effect may still wait for an earlier attack.
        float CooldownStartTime = -1;
        WIRE_RECORD(SyncData)
    };

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void Tick() override;
    void OnFinished(FinishMode removeMode, float finishTime) override;
    void ApplySyncData(CharacterEffect::SyncData& data) override;

    bool ProcessAnimations() override;
    // Does nothing, so another effect on top doesn't interrupt the attacks from here.
    void OverlapByOtherEffect() override {}
    bool IsBlockCombo() const override { return true; }
    bool AnimationInProcess() const override { return true; }
    bool PreventsAnimatedEffects() const override { return true; }
    bool PreventsMovementOutsideAttack() const override { return false; }
    bool IsAttackEffectActive() const override;
    bool CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const override;
    bool IsStateAllowed(CharacterAction action, float value, bool& ignoreLoopActions) const override;
    void SyncCooldownTime(float cooldownStartTime) override;
    // Covers the start attack and the loop together. The end attack comes on top of it.
    float Duration() const override { return LoopDesc().Duration; }
    float DamagePower() const override { return IsAttackEffectActive() ? m_damagePower : 0; }

    // These three return null until the attack in question has been played or queued, and they
    // keep returning the task after it has finished.
    base::Ptr<CharacterTask> StartAttackTask() const { return m_startTask; }
    base::Ptr<CharacterTask> LoopAttackTask() const { return m_loopTask; }
    base::Ptr<CharacterTask> EndAttackTask() const { return m_endTask; }
    const std::optional<Quaternion>& SmoothedRotation() const { return m_smoothedRotation; }
    // Sends the effect back to waiting, so that Begin plays the attacks again from the point that
    // the elapsed time calls for. The reason only goes to the log.
    void Restart(const std::string& reason);
    std::string OwnerAnimationTaskLog() const;

protected:
    // The names have to match the owner's tasks. Init finds the tasks by them, and Begin uses them
    // to notice that the same attacks are still playing.
    struct TaskNames {
        std::string_view Start, Loop, End;
    };
    void CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) override;
    virtual TaskNames GetTaskNames() const = 0;
    /// SuperAbility for the tasks of "Ability 1", and Ability for those of "Ability 2".
    virtual CharacterAction GetCurrentAbilityAction() const = 0;
    /// True if the effect ends when its owner is hit.
    virtual bool BreakedOnAnyTask() const { return false; }
    /// True if the effect ends when its owner is hit during the start attack.
    virtual bool IsBreakableOnStartTask() const { return false; }
    /// True if the effect waits for the owner's current attack.
    virtual bool StartAfterCurrentAttackTask() const { return false; }
    // If false, Tick neither sends nor follows a direction, and m_smoothedRotation stays empty.
    virtual bool ShouldSyncRotation() const { return true; }
    /// True if the loop is only played once.
    virtual bool CombineAttacksIntoSingleOne() const { return false; }
    bool IsOver(const CharacterTask& task) const;
    // The pointer alone isn't enough, because it stays set after the start attack.
    bool IsInStartTask() const { return m_startTask && !m_startTask->IsFinished(); }
    bool IsBreakableNow() const { return BreakedOnAnyTask() || (IsBreakableOnStartTask() && IsInStartTask()); }
    const ZR_Core::LoopedHitEffectDesc& LoopDesc() const { return DescAs<ZR_Core::LoopedHitEffectDesc>(); }

    // Set by the Init of a subclass. DamagePower passes it on only while the attacks are active.
    float m_damagePower = 0;
    base::Ptr<CharacterTask> m_startTask;
    base::Ptr<CharacterTask> m_loopTask;
    // Once this is set, OnLoopTaskLooped queues no further loop and the ram stops checking for
    // walls.
    base::Ptr<CharacterTask> m_endTask;
    base::Ptr<CharacterTask> m_waitTask;          // the earlier attack that the effect waits for
    std::optional<Quaternion> m_smoothedRotation; // only on clients

private:
    void Begin();
    void BeginAfterWait();
    bool PlayEndAttack();
    // Always returns true, which tells the caller of ProcessAnimations that the effect goes on.
    bool ResumeWaiting();
    bool CatchUp(CharacterTask& task, float activateTime);
    bool CatchUpLoop();
    bool CatchUpEnd();
    // The moment when the loop gives way to the end attack. It moves along if SyncCooldownTime
    // changes FirstAnimStartTime.
    float EndTime() const { return FirstAnimStartTime + Duration(); }
    void StartCooldown();
    void ReleaseTasks();
    void SyncRotation();
    void OnLoopTaskLooped(CharacterHuman& owner, CharacterTask& task);

    // Time until the next direction is sent. The negative start value makes the first tick send
    // one at once.
    float m_rotationSyncTimeLeft = -1;
    Subscriptions m_subscriptions;
};

/// A charge that ends at walls.
class CharacterEffectRam
    : public Offers<CharacterEffectThreeHitWithLoop, ICharacterEffectAttackTargetDirChanger,
                    ICharacterEffectDirectionTargetFounder, ICharacterEffectResultDamageMultiplier> {
public:
    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void Tick() override;

    bool IsNeedChangeRotateSpeedForRam() const { return IsAttackEffectActive(); }
    bool IsNeedChangeRotateSpeed() const override;
    float GetRotateSpeed() const override;
    bool SkipAttackRotation() const override { return true; } // it turns its owner itself
    bool IsNeedChangeTargetDir() const override { return IsAttackEffectActive(); }
    base::Ref<ITarget> TryFoundDirectionTarget(Vector3f& effectTargetDir) override;
    bool IsCanSelectTarget(const ITarget& target) const override;
    float GetResultMultiplier(base::Ptr<const ITarget> target) const override;
    bool CanApplyShock(const Character& target) const override;
    HitChange HitChanges() const override;

    static bool IsTargetInSector(const Character& owner, const ITarget& target, float angle);

protected:
    // These names belong with CharacterAction::Ability below. Changing only one of the two would
    // make Init prepare other tasks than the ones played.
    TaskNames GetTaskNames() const override { return {"Ability 2 Start", "Ability 2 Loop", "Ability 2 End"}; }
    CharacterAction GetCurrentAbilityAction() const override { return CharacterAction::Ability; }
    // A hit can stop the charge only before it gets going. During the loop, BreakIfHit isn't
    // called.
    bool IsBreakableOnStartTask() const override { return true; }

private:
    const ZR_Core::RamEffectDesc& RamDesc() const { return DescAs<ZR_Core::RamEffectDesc>(); }
    void OnCharacterPunch(Character& owner, Character& enemy, PunchInfo& punch);
    void StopAtWall();
    void TurnAside(Character& enemy) const;
    bool HasDamaged(const ITarget& target) const;

    // Filled by OnCharacterPunch and cleared in DeInit, so it covers a single charge. The entries
    // are compared by identity.
    BXList<base::Ptr<const ITarget>> m_damagedTargets;
    float m_addedAgentRadius = 0;
    // Only updated during the loop, and empty before its first tick.
    std::optional<Vector3f> m_lastPos;
    Subscriptions m_subscriptions;
};

/// A spin attack. Some of its damage passes blocks.
class CharacterEffectWhirligigBase
    : public Offers<CharacterEffectThreeHitWithLoop, ICharacterEffectIgnoreBlock, ICharacterEffectUndeflected> {
public:
    void Init(IConfigurationPoint& point) override;
    bool CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const override;
    float IgnoreBlockFraction() const override;
    HitChange HitChanges() const override;
    std::string_view EffectStartingTask() const { return GetTaskNames().Start; }
    std::string_view EffectEndingTask() const { return GetTaskNames().End; }

protected:
    TaskNames GetTaskNames() const override { return {"Ability 1", "Ability 1 Loop", "Ability 1 End"}; }
    CharacterAction GetCurrentAbilityAction() const override { return CharacterAction::SuperAbility; }
    // Unlike the ram, the spin can be broken by a hit at any stage.
    bool BreakedOnAnyTask() const override { return true; }
    bool StartAfterCurrentAttackTask() const override { return true; }
    bool ShouldSyncRotation() const override { return false; }
    // A fatality plays its loop once, and the end attack follows as soon as the loop is over, even
    // before EndTime.
    bool CombineAttacksIntoSingleOne() const override { return TypeInfo().IsFatality(); }
};
