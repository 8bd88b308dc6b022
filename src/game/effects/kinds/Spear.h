#pragma once

#include "game/characters/CharacterHuman.h"
#include "game/effects/CharacterEffectTasks.h"

/// Throws a javelin at an enemy, at a gate, or straight ahead. The target can be changed until the javelin leaves the
/// hand.
class CharacterEffectSpearBase
    : public Offers<CharacterEffectSingleTask, ICharacterEffectRotateSpeedChanger, HitChanger,
                    ICharacterEffectUndeflected, ICharacterEffectTargetRedirection> {
public:
    struct SyncData : CharacterEffectSingleTask::SyncData {
        int32_t ThrowingID = -1;
        uint32_t OriginalTargetUID = NoUID;
        WIRE_RECORD(SyncData)
    };

    ActionNative<CharacterEffectSpearBase&> EventSpearTargeted; ///< proposes ThrowTarget; the answer is OnTargetFound
    base::Ref<ITarget> ThrowTarget;

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void OnFinished(FinishMode removeMode, float finishTime) override;
    base::Ref<CharacterEffect::SyncData> ToSyncData() override;
    void ApplySyncData(CharacterEffect::SyncData& data) override;
    bool ProcessAnimations() override;
    /// `target` is null for a throw straight ahead.
    void OnTargetFound(base::Ref<ITarget> target);

    bool CanRedirectTargetTo(const ITarget& target) const override;
    void OnTargetRedirected(ITarget& target) override;
    bool IsRedirectionAllowed() const override;
    bool IsNeedChangeRotateSpeed() const override { return IsTaskActive() && ThrowTarget; }
    float GetRotateSpeed() const override { return SpearDesc().RotateSpeedOnActiveAnimation; }
    bool CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const override;
    HitChange HitChanges() const override;
    float DamagePower() const;

    // Queries that only need the effect's description. Also used by bots.
    static base::Ref<ITarget> FindTarget(const ZR_Core::SpearEffectDesc& desc, const CharacterHuman& owner,
                                         bool findNearest);
    static bool CanBeTarget(const ZR_Core::SpearEffectDesc& desc, const Character& owner, const CharacterHuman& human);
    static bool IsFitSector(const ZR_Core::SpearEffectDesc& desc, const Character& owner, const ITarget& target);
    static bool CheckLineOfSight(const ZR_Core::SpearEffectDesc& desc, const Character& owner, const ITarget& target);
    /// True for a valid target within `bestDistance`, which is then reduced to the target's distance.
    static bool IsValidNextTarget(const ZR_Core::SpearEffectDesc& desc, const Character& owner, const ITarget& target,
                                  float& bestDistance);
    /// True if the effect would be useful now. Its button pulses then.
    static bool IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner);

protected:
    void StartTask() override;
    void PlayTask(int32_t taskId) override;
    int32_t TaskID() const override;
    void ChangeListener(ICharacterEffectListener& listener, bool isSet) override;

private:
    const ZR_Core::SpearEffectDesc& SpearDesc() const { return DescAs<ZR_Core::SpearEffectDesc>(); }
    void ChooseTarget();
    void Watch(ITarget& target);
    void StopWatching() { m_targetSubscriptions.Clear(); }
    bool IsValidLockTarget(const base::Ref<ITarget>& target) const;
    void FaceTarget();
    void LockOn(const base::Ref<ITarget>& target);
    void OnTargetDead(Character&, const PunchInfo&) { ChooseTarget(); }
    void OnTargetRobs(CharacterHuman&) { ChooseTarget(); }
    void OnGateBroken(BreakableBase&, const PunchInfo&) { ChooseTarget(); }
    void OnThrown(CharacterHuman&) { StopWatching(); }
    void OnThrowBroken(CharacterHuman&, ThrowEndReason) { StopWatching(); }
    void OnOwnerDead(Character&, const PunchInfo&) { StopWatching(); }

    base::Ptr<CharacterHuman> m_originalTarget; // the owner's target before the effect
    int32_t m_throwingID = -1;                  // the owner's ThrowingTaskID before the effect
    Subscriptions m_targetSubscriptions;        // events that can change the target
};
