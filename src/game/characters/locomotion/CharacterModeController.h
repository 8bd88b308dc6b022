#pragma once

#include "game/battle/combat/CharacterConfiguration.h"
#include "game/battle/robbing/LocomotionSyncData.h"
#include "game/characters/animation/CharacterTaskDispatcher.h"

/// The tasks of a dispatcher, as they were when it last changed.
struct DispatcherTasks {
    // -1 for none.
    int32_t m_prevID = -1;
    int32_t m_curID = -1;
    int32_t m_nextID = -1;
    int32_t m_fromID = -1; // of a transit
    int32_t m_toID = -1;
    base::Ptr<CharacterTask> m_prevTask;
    base::Ptr<CharacterTask> m_curTask;
    base::Ptr<CharacterTask> m_nextTask;
    base::Ptr<CharacterTaskTransit> m_transitTask;

    void Update(const CharacterTaskDispatcher& dispatcher);
};

/// Turns input, effects and hits into tasks, in one of the modes of a character.
class CharacterModeController : public base::Object, protected DispatcherTasks {
public:
    virtual int32_t DetermineCurrentMode() const = 0;
    virtual void Init(CharacterLocomotion& locomotion);
    virtual void DeInit();
    virtual void OnActivate() {}
    virtual void OnDeactivate() {}
    virtual ModeControllerSyncData ToSyncData();
    virtual void ApplySyncData(const ModeControllerSyncData& data) {}
    virtual void Tick() = 0;
    virtual bool IsAnimationNotHit() const { return false; }

    /// False when the dispatcher refuses it, or for a number that is no task.
    bool PlayTask(int32_t taskId) { return Play(taskId, false); }
    bool PlayTaskQueued(int32_t taskId) { return Play(taskId, true); }
    base::Ptr<CharacterTask> GetCurTask() const { return m_curTask; }
    void UpdateTaskIDs() { Update(*m_dispatcher); }
    bool IsActive() const;

protected:
    explicit CharacterModeController(int32_t type) : m_type(type) {}

    const int32_t m_type;
    base::Ptr<CharacterLocomotion> m_locomotion;
    base::Ptr<CharacterTaskDispatcher> m_dispatcher;

private:
    bool Play(int32_t taskId, bool queued);
};

/// What both modes of a human share: how he reacts to hits.
class CharacterModeControllerHuman : public CharacterModeController {
public:
    enum Type : int32_t { Normal, Dead, Number };

    int32_t DetermineCurrentMode() const override;
    void Init(CharacterLocomotion& locomotion) override;
    void DeInit() override;
    void Tick() override;
    virtual bool ProcessHit(bool forced);
    virtual void OnTaskStarted(CharacterHuman& character, CharacterTask& task);
    virtual void OnTaskEnded(CharacterHuman& character, CharacterTask& task);

    int32_t GetModeType() const { return m_type; }
    CharacterHuman& Character() const { return *m_character; }
    bool ProcessBreakAttack(const PunchInfo& punchInfo);
    bool ProcessEnemyHit();
    void ProcessStep();
    void ActiveStateTime();
    void ProcessHitDrop();

    // Windows after a hit, on the clock of the battle.
    bool IsHitImmuneTimeActive() const;
    bool IsHitShockTimeActive() const;
    bool IsHitImmuneBlockableTimeActive() const;
    bool IsHitImmuneBlocking() const;
    float HitShockTimeStart() const;
    float HitShockTimeEnd() const;
    float HitImmuneTimeStart() const;
    float HitImmuneTimeEnd() const;
    bool IsAnimationNotHit() const override;

protected:
    explicit CharacterModeControllerHuman(Type type) : CharacterModeController(type) {}

    base::Ptr<CharacterLocomotionStateHuman> m_ls;
    base::Ptr<CharacterTaskIDsHuman> m_id;
    base::Ptr<CharacterHuman> m_character;
    base::Ptr<CharacterStateControllerHuman> m_input;
    int32_t m_mrkStepIndex = 0;
    float m_mrkLastStep = -1;
    float m_curActiveTime = 0;

private:
    base::Ptr<CharacterTask> BeginStun(const PunchInfo& punch);
    base::Ptr<CharacterTask> BeginReaction(const PunchInfo& punch);
};

class CharacterModeControllerHumanDead : public CharacterModeControllerHuman {
public:
    CharacterModeControllerHumanDead() : CharacterModeControllerHuman(Dead) {}

    ActionNative<CharacterHuman&> EventDropGold;
    ActionNative<CharacterHuman&> EventEnableRagdoll;
    ActionNative<CharacterHuman&> EventMrkLeftWeaponDrop; ///< who goes limp lets go
    ActionNative<CharacterHuman&> EventMrkRightWeaponDrop;

    bool ReadyForDeregister = false; ///< he has lain there long enough

    void OnActivate() override;
    void OnDeactivate() override;
    void Tick() override;

private:
    int32_t m_deadTasksID = -1;
    float m_mrkDropGoldFrame = -1;
    float m_mrkEnableRagdollFrame = 0.8f;
    bool m_alreadyAnimStarted = false;
    bool m_alreadyAnimFinished = false;
    bool m_alreadyDroped = false;
    bool m_alreadyRagdollEnabled = false;
};
