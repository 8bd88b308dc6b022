#pragma once

#include "game/battle/combat/CharacterConfiguration.h"
#include "game/battle/robbing/LocomotionSyncData.h"
#include "game/characters/animation/CharacterTaskDispatcher.h"

/// The tasks of a dispatcher at the time of its last change.
struct DispatcherTasks {
    // -1 if there is none.
    int32_t m_prevID = -1;
    int32_t m_curID = -1;
    int32_t m_nextID = -1;
    int32_t m_fromID = -1; // start of a transit
    int32_t m_toID = -1;
    base::Ptr<CharacterTask> m_prevTask;
    base::Ptr<CharacterTask> m_curTask;
    base::Ptr<CharacterTask> m_nextTask;
    base::Ptr<CharacterTaskTransit> m_transitTask;

    void Update(const CharacterTaskDispatcher& dispatcher);
};

/// Turns input, effects and hits into tasks. Each mode of a character has its own controller.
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
    /// True during the part of an animation in which the character doesn't react to hits.
    virtual bool IsAnimationNotHit() const { return false; }

    /// Returns false if the dispatcher rejects the task or if the ID is unknown.
    bool PlayTask(int32_t taskId) { return Play(taskId, /*queued*/ false); }
    bool PlayTaskQueued(int32_t taskId) { return Play(taskId, /*queued*/ true); }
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

/// The behaviour that both modes of a human share: reactions to hits.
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
    void ProcessStep();     ///< raises an event for each footstep in the animation
    void ActiveStateTime(); ///< raises EventActiveState every second
    void ProcessHitDrop();  ///< called when a hit has thrown the character to the ground

    // Time windows after a hit, in battle time.
    bool IsHitImmuneTimeActive() const;
    bool IsHitShockTimeActive() const;
    bool IsHitImmuneBlockableTimeActive() const; ///< the part of a shock in which blocking is possible
    bool IsHitImmuneBlocking() const;            ///< the character is blocking in that part
    float HitShockTimeStart() const;
    float HitShockTimeEnd() const;
    float HitImmuneTimeStart() const;
    float HitImmuneTimeEnd() const;

    bool IsAnimationNotHit() const override;

protected:
    explicit CharacterModeControllerHuman(Type type) : CharacterModeController(type) {}

    base::Ptr<CharacterLocomotionStateHuman> m_ls; // the state of the locomotion
    base::Ptr<CharacterTaskIDsHuman> m_id;         // the IDs of all tasks
    base::Ptr<CharacterHuman> m_character;
    base::Ptr<CharacterStateControllerHuman> m_input;
    int32_t m_mrkStepIndex = 0; // the next footstep in the animation's markers
    float m_mrkLastStep = -1;   // the time of the previous one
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
    ActionNative<CharacterHuman&> EventMrkLeftWeaponDrop; ///< characters drop their weapons when they go limp
    ActionNative<CharacterHuman&> EventMrkRightWeaponDrop;

    bool ReadyForDeregister = false; ///< the animation of its death has ended

    void OnActivate() override;
    void OnDeactivate() override;
    void Tick() override;

private:
    int32_t m_deadTasksID = -1; // the task that plays the death
    // Markers in the animation: fractions of its length, not frame numbers.
    float m_mrkDropGoldFrame = -1;
    float m_mrkEnableRagdollFrame = 0.8f;
    bool m_alreadyAnimStarted = false;
    bool m_alreadyAnimFinished = false;
    bool m_alreadyDroped = false; // the gold
    bool m_alreadyRagdollEnabled = false;
};
