#pragma once

#include "game/characters/CharacterHuman.h"
#include "game/effects/CharacterEffectTasks.h"

/// Throws a javelin at an enemy, at a gate, or straight ahead. Until it leaves the hand it can get another target.
class CharacterEffectSpearBase
    : public Offers<CharacterEffectSingleTask, ICharacterEffectRotateSpeedChanger, HitChanger,
                    ICharacterEffectUndeflected, ICharacterEffectTargetRedirection> {
public:
    struct SyncData : CharacterEffectSingleTask::SyncData {
        int32_t ThrowingID = -1;
        uint32_t OriginalTargetUID = NoUID;
        WIRE_RECORD(SyncData)
    };

    ActionNative<CharacterEffectSpearBase&> EventSpearTargeted;
    base::Ref<ITarget> ThrowTarget;

    void Init(IConfigurationPoint& point) override;
    void DeInit() override;
    void OnFinished(FinishMode removeMode, float finishTime) override;
    base::Ref<CharacterEffect::SyncData> ToSyncData() override;
    void ApplySyncData(CharacterEffect::SyncData& rd) override;
    bool ProcessAnimations() override;
    /// None: straight ahead.
    void OnTargetFound(base::Ref<ITarget> target);

    bool CanRedirectTargetTo(const ITarget& target) const override;
    void OnTargetRedirected(ITarget& target) override;
    bool IsRedirectionAllowed() const override;
    bool IsNeedChangeRotateSpeed() const override { return IsTaskActive() && ThrowTarget; }
    float GetRotateSpeed() const override { return SpearDesc().RotateSpeedOnActiveAnimation; }
    bool CheckForHitImmune(const Weapon& forWeapon, const PunchInfo& punchInfo) const override;
    HitChange HitChanges() const override;
    float DamagePower() const;

    // What its description answers, for bots too.
    static base::Ref<ITarget> FindTarget(const ZR_Core::SpearEffectDesc& desc, const CharacterHuman& owner,
                                         bool findNear);
    static bool CanBeTarget(const ZR_Core::SpearEffectDesc& desc, const Character& owner, const CharacterHuman& human);
    static bool IsFitSector(const ZR_Core::SpearEffectDesc& desc, const Character& owner, const ITarget& target);
    static bool CheckLineOfSight(const ZR_Core::SpearEffectDesc& desc, const Character& owner, const ITarget& target);
    /// Shortens the distance to that of a target that will do.
    static bool IsValidNextTarget(const ZR_Core::SpearEffectDesc& desc, const Character& owner, const ITarget& target,
                                  float& bestDistance);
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
    void StopWatching() { m_watch.Clear(); }
    bool IsValidLockTarget(const base::Ref<ITarget>& target) const;
    void FaceTarget();
    void LockOn(const base::Ref<ITarget>& target);
    void OnTargetDead(Character&, const PunchInfo&) { ChooseTarget(); }
    void OnTargetRobs(CharacterHuman&) { ChooseTarget(); }
    void OnGateBroken(BreakableBase&, const PunchInfo&) { ChooseTarget(); }
    void OnThrown(CharacterHuman&) { StopWatching(); }
    void OnThrowBroken(CharacterHuman&, ThrowEndReason) { StopWatching(); }
    void OnOwnerDead(Character&, const PunchInfo&) { StopWatching(); }

    base::Ptr<CharacterHuman> m_originalTarget; // whom the owner had before
    int32_t m_throwingID = -1;                  // what the owner throws with otherwise
    Subscriptions m_watch;                      // of what changes the target
};
