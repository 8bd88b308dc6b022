#pragma once

#include "game/characters/animation/CharacterComboController.h"
#include "game/characters/animation/CharacterTaskDispatcher.h"
#include "game/characters/animation/CharacterTaskIDsHuman.h"
#include "game/characters/locomotion/CharacterModeController.h"

/// The state of a character's current task, and its markers.
class CharacterLocomotionStateHuman : public base::Object {
public:
    void Init(CharacterLocomotionHuman& locomotion);
    void UpdateTaskIDs();
    void OnTaskStarted(CharacterTask& task);
    void OnTaskQueued(CharacterTask& task);
    LocomotionStateSyncData ToSyncData() const;
    void ApplySyncData(const LocomotionStateSyncData& data);
    float GetActiveDustFallDownMarker() const;

    bool IsAttack() const { return m_isAttackTask; }
    bool IsAttackNext() const { return m_isAttackTaskNext; }
    bool IsHit() const { return m_isHitTask; }
    bool IsHitNext() const { return m_isHitTaskNext; }
    bool IsDead() const { return m_isDeadTask; }
    bool IsStand() const;
    bool IsFalling() const;
    bool IsMove() const;
    bool IsMoveNext() const;
    bool IsAbility() const; ///< only the second ability; the first is called SuperAbility
    bool IsAbilityNext() const;
    bool IsStun() const;
    bool IsThrow() const { return IsThrow(m_ids.m_curID); }
    bool IsThrowNext() const { return IsThrow(m_ids.m_nextID); }
    bool IsThrow(int32_t taskId) const;
    bool IsBlocking() const;
    bool IsInteract() const;
    bool IsInteractNext() const;
    bool IsRobbing() const;
    bool IsRobbingStart() const;
    bool IsRobbingEnd() const;
    bool IsFunnyStand() const;
    bool IsFunnyRunToEnemy() const;
    bool IsDustFallDown() const;

    PunchToHitInfo& GetPunchToHitInfo() const { return *m_punchToHitInfo; }
    const DispatcherTasks& Tasks() const { return m_ids; }

    // Markers of the current task, from 0 to 1; 0 or -1 if they don't apply to it.
    float m_mrkCanBreakCombo = -1;
    float m_mrkNohitStart = -1;
    float m_mrkNohitEnd = -1;
    float m_mrkCanRotateBefore = -1;
    float m_mrkCanRotateAfter = -1;
    float m_mrkDustFallDown = -1;      // when the character hits the ground
    float m_mrkDustFallDownFront = -1; // the same, if it falls on its face
    bool m_dustFallDownIsFell = false; // the fall has been reported, or there is none
    // Periods in battle time. While the character is immune, usual hits don't interrupt it. During a shock, it must
    // finish its reaction to a hit before it can act.
    float m_hitImmuneTimeStart = 0;
    float m_hitImmuneTimeEnd = 0;
    float m_shockTimeStart = 0;
    float m_shockTimeEnd = 0;
    bool m_hitImmuneStartBlock = false; // set by some blocks; no rule uses it
    bool m_hitImmuneIsBlocking = false; // a block during a shock, which the current rules don't allow

private:
    DispatcherTasks m_ids;
    bool m_isAttackTask = false;
    bool m_isAttackTaskNext = false;
    bool m_isHitTask = false;
    bool m_isHitTaskNext = false;
    bool m_isDeadTask = false;
    base::Ptr<PunchToHitInfo> m_punchToHitInfo;
    base::Ptr<CharacterLocomotionHuman> m_locomotion;
};

/// Moves a character: plays its tasks, switches between its modes, and applies the movement of its animations.
class CharacterLocomotion : public base::Object {
public:
    static constexpr float GravitationCoefficient = -20;
    static constexpr float MoveToTargetPosLerpInvisibleCoef = 4;
    static constexpr float AgentDefaultSpeed = 1;
    static constexpr float AgentSteeringSpeed = 3;
    static constexpr float AgentSteeringSpeedAngleThreshold = 3;

    ActionNative<CharacterHuman&, CharacterTask&> EventTaskStarted;
    ActionNative<CharacterHuman&, CharacterTask&> EventTaskEnded;
    ActionNative<CharacterHuman&, CharacterTask&> EventLoopTaskLooped;
    ActionNative<CharacterHuman&, CharacterTask&, float> EventTaskCrossFade;
    ActionNative<CharacterHuman&, CharacterTask&> EventTaskTimeSet;
    ActionNative<CharacterHuman&, CharacterTask&> EventTaskSpeedSet;

    base::Ptr<CharacterHuman> Character;
    Vector3f MovementCorrection;      ///< additional movement in this frame
    bool ApplyStrelaToCapsule = true; ///< lets animations move the character; "strela" means arrow
    bool Immobilized = false;
    float m_moveToTargetPosLerp = 4; ///< how fast the character approaches its position on the battle host
    float MagnetSpeed() const { return m_moveToTargetPosLerp; }
    void SetMagnetSpeed(float speed) { m_moveToTargetPosLerp = speed; }

    virtual void Init(CharacterHuman& character);
    virtual void DeInit();
    void Tick();
    void CalculateMovement();
    /// Moves a character that isn't visible and whose position a battle host controls.
    void HackCalculateMovement();
    virtual LocomotionSyncData ToSyncData();
    virtual void ApplySyncData(const LocomotionSyncData& data);

    // Called by the dispatcher.
    virtual void OnTaskStarted(CharacterTask& task);
    virtual void OnTaskEnd(CharacterTask& task);
    virtual void OnTaskQueued(CharacterTask& task) {}
    virtual void OnDispatherStateChanged();
    virtual void OnLoopTaskLooped(CharacterTask& task);
    virtual float GetTaskNormalSpeed(const CharacterTask& task) const { return m_speed; }

    int32_t GetActiveMode() const { return m_activeMode; }
    CharacterModeController& GetActiveModeController() const { return *m_modeControllers[m_activeMode]; }
    const CharacterLocomotionDesc& GetDesc() const { return *m_desc; }
    base::Ptr<INavMeshAgent> GetNavMeshAgent() const { return m_navMeshAgent; }
    CharacterTaskDispatcher& TaskDispatcher() const { return *m_dispather; }
    CharacterTask& GetInitTask() const { return *m_initTask; }
    const BXList<base::Ref<CharacterTask>>& Tasks() const { return m_tasks; }
    /// Returns null for an unknown ID.
    base::Ptr<CharacterTask> FindTask(int32_t id) const;
    const BXList<base::Ref<CharacterTaskTransit>>& GetTransitTasks() const { return m_transitTasks; }
    int32_t GetCurAnimationSet() const { return m_curAnimationsSet; }
    float GetCharacterRadius() const { return m_characterRadius; }
    /// Changes the set of animations: 1 for characters with a torch, 0 for all others.
    void SwitchAnimationsInSwitchTask(int32_t index);
    float Speed() const { return m_speed; }
    void SetSpeed(float value);

protected:
    /// Creates a CharacterTask for each task of the animation system.
    void InitTasks();

    BXList<base::Ptr<CharacterModeController>> m_modeControllers; // by mode
    float m_arrowZSpeedCoef = 1;
    base::Ptr<const CharacterLocomotionDesc> m_desc;
    float m_speed = 1;

private:
    /// How far the current animation has moved and turned the character at one moment, see ICharacterArrow.
    struct ArrowSample {
        Vector3f Position;
        float Angle = 0;
    };
    ArrowSample Sample(float time) const;
    void AnchorArrow();
    void ContinueAcrossWrap(const CharacterTask& task);
    void MoveBody(float turn, bool isMovingFrame);
    bool IsCutOffFromHost();
    bool ApproachHostPosition(bool isMovingFrame);
    void OnRenderVisibleChanged(::Character& character);

    base::Ptr<CharacterTask> m_initTask;
    BXList<base::Ref<CharacterTask>> m_tasks; // by ID
    BXList<base::Ref<CharacterTaskTransit>> m_transitTasks;
    base::Ref<CharacterTaskDispatcher> m_dispather;
    int32_t m_activeMode = 0;
    base::Ptr<CharacterTask> m_curTask;
    base::Ptr<const ICharacterArrow> m_curArrow;
    ArrowSample m_lastArrow;
    float m_lastStateTime; // when the arrow was last read; the maximum value if that is no longer valid
    Vector3f m_lastDeltaPosition;
    float m_cutOffTime = 0; // how long, in seconds, an obstacle has been between the character and its host position
    int32_t m_curAnimationsSet = 0;
    base::Ptr<INavMeshAgent> m_navMeshAgent;
    float m_characterRadius = 0;
};

class CharacterLocomotionHuman : public CharacterLocomotion {
public:
    INNER_FLAGS(Tags, int32_t, General = 0, Torch = 1, Sword = 2, Axe = 4, SwordSword = 8, SwordShield = 16,
                AxeShield = 32, SpearShield = 64, Attacks = 127, Stands = 256, Hits = 512, Deaths = 1024, Other = 2048,
                Moves = 4096, All = 8063, Number = 16384)

    CharacterLocomotionHuman();
    ~CharacterLocomotionHuman() override;

    /// Includes the input that triggered the task.
    ActionNative<CharacterTask&, CharacterAction> EventTaskStartedAction;
    ActionNative<> EventStepProcessed;

    base::Ref<CharacterTaskIDsHuman> TaskIDs;
    base::Ref<CharacterLocomotionStateHuman> State;
    base::Ref<CharacterModeControllerHumanNormal> ModeNormal;
    base::Ref<CharacterModeControllerHumanDead> ModeDead;
    float ArrowMovementSpeed = 0; ///< speed of the normal run in m/s
    float StepLength = 0;

    void Init(CharacterHuman& character) override;
    void DeInit() override;
    LocomotionSyncData ToSyncData() override;
    void ApplySyncData(const LocomotionSyncData& data) override;
    void OnTaskStarted(CharacterTask& task) override;
    void OnTaskEnd(CharacterTask& task) override;
    void OnTaskQueued(CharacterTask& task) override;
    void OnDispatherStateChanged() override;
    float GetTaskNormalSpeed(const CharacterTask& task) const override;

    float MovementSpeed() const { return ArrowMovementSpeed * CurrentMovementCoef(); }
    float MovementSpeedCoef() const { return m_movementSpeedCoef; }
    void SetMovementSpeedCoef(float value);
    float AttackSpeed() const { return m_attackSpeed; }
    void SetAttackSpeed(float value);
    // Factors of the running speed. The first speeds up only the animation, the second also the character's movement.
    // Both have the same value.
    float CurrentAnimationCoef() const { return m_movementSpeedCoef; }
    float CurrentMovementCoef() const { return m_movementSpeedCoef; }
    float CalculateFollowSpeedCoef(float ownerMovementSpeed) const;
    bool IsMoveTask(const CharacterTask& task) const;
    CharacterAction GetTaskAction(int32_t taskId, const CharacterComboController::Cursor* cursor) const;
    CharacterAction GetCurComboTaskAction() const;
    CharacterAction GetNextComboTaskAction() const;
    /// True while throwing, using an object or robbing.
    bool IsIntercatWithSomeThing() const;
    void UpdateMovementTaskSpeed();
    /// Returns General and logs an assertion for an unknown name.
    static int32_t GetTagByName(std::string_view name);

private:
    void UpdateMovementTaskSpeed(CharacterTask& task);
    void OnWeaponAttached(CharacterHuman& character, Weapon& weapon, bool);

    float m_movementSpeedCoef = 1;
    float m_attackSpeed = 1;
};
