#pragma once

#include "game/battle/combat/Capabilities.h"
#include "game/battle/robbing/ModeControllerProcess.h"
#include "game/characters/animation/CharacterComboController.h"
#include "game/characters/locomotion/AutoAttackController.h"
#include "game/characters/locomotion/CharacterModeController.h"
#include "game/characters/locomotion/SpringboardController.h"

/// The mode of living characters. Each tick, it turns the character and then runs a chain of processes. The first one
/// that uses the tick plays its task: effects, robbing, hits, throwing, interaction, block, attack, movement, standing.
///
/// Source files:
/// - CharacterModeControllerHumanNormal.cpp: the chain
/// - CharacterModeControllerHumanNormalDirection.cpp: direction, targets and movement
/// - CharacterModeControllerHumanNormalAttacks.cpp: attacks, combos, blocks and the magnet
/// - CharacterModeControllerHumanNormalInteraction.cpp: throwing, interaction and robbing
class CharacterModeControllerHumanNormal : public CharacterModeControllerHuman {
public:
    static constexpr float SpringboardGraceTime = 1;

    CharacterModeControllerHumanNormal();

    ActionNative<CharacterHuman&> EventMPComboReset;
    ActionNative<CharacterHuman&, int32_t> EventMPProcessNextAction;
    ActionNative<CharacterHuman&> EventThrowWeapon;
    ActionNative<CharacterHuman&, ThrowEndReason, bool> EventMPThrowWeapon;
    ActionNative<CharacterHuman&> EventThrowStart;
    ActionNative<CharacterHuman&> EventMPThrowStart;
    ActionNative<CharacterHuman&> EventMPSetStateThrow;
    ActionNative<CharacterHuman&, ThrowEndReason> EventThrowBreak;
    ActionNative<CharacterHuman&, InteractiveObject&> EventBeginProcessInteract;
    ActionNative<CharacterHuman&, InteractiveObject&, bool> EventEndProcessInteract;
    ActionNative<CharacterHuman&> EventDropFire;
    ActionNative<CharacterHuman&, CharacterAction, float> EventSetState;
    ActionNative<CharacterHuman&, base::Ref<ITarget>, bool> EventSetTarget;
    ActionNative<::Character&> EventBreakMoveToTarget;
    ActionNative<CharacterHuman&> EventAutoRunToTarget;
    ActionNative<CharacterHuman&> EventMPReachMovePoint;
    ActionNative<CharacterHuman&, RobBuilding&> EventMPRobbingStart;
    ActionNative<CharacterHuman&> EventRobbingStart;
    ActionNative<CharacterHuman&, RobBuilding&> EventMPRobbingDoorBreak;
    ActionNative<> EventRobbingDoorBreak;
    ActionNative<CharacterHuman&, RobBuilding&> EventMPRobbingHouseEnter;
    ActionNative<> EventRobbingHouseEnter;
    ActionNative<CharacterHuman&, RobBuilding&> EventMPRobbingHouseLeave;
    ActionNative<> EventRobbingHouseLeave;

    void Init(CharacterLocomotion& locomotion) override;
    void DeInit() override;
    void OnActivate() override;
    void OnDeactivate() override;
    void Tick() override;
    ModeControllerSyncData ToSyncData() override;
    void ApplySyncData(const ModeControllerSyncData& data) override;
    bool ProcessHit(bool forced) override;
    void OnTaskStarted(CharacterHuman& character, CharacterTask& task) override;

    // Effects that animate the character.
    bool IsProcessingCharacterEffect() const { return m_curCharacterEffect != nullptr; }
    /// Like IsProcessingCharacterEffect, but false while the effect is being updated.
    bool IsCharacterEffectPresent() const { return m_isCharacterEffectPresent; }
    // Changes to the combo that the battle host has sent. They wait while an effect prevents combos.
    void MPResetCombo(bool isPenalized);
    bool MPSetComboControllerProcess(int32_t attack);

    // Direction, targets and movement.
    bool NeedRotateToTargetInStand = false;
    bool GamepadLockActive = false; ///< the player is aiming: the character turns to its target, but doesn't run there
    float CurrentAgentSteeringAngle = 0;
    bool CanChangeTargetWhileChangingAttackDirection = true;
    float m_playerRotVelAttack = 5;
    float m_playerRotVelMove = 2.5f;
    float m_playerRotVelStand = 1;
    float m_rotateDistanceMelee = 6;
    float m_springMagnetSpeed = 0;            ///< designers can set it, but it has no effect
    bool m_needApplyFirstDestination = false; ///< the path to the target must be updated at once
    int32_t MoveTaskId() const;
    float UpdateDirection();
    base::Ref<ITarget> TryFoundDirectionTarget(bool isFirstSearch, Vector3f& targetDirection);
    /// The target that an attack would hit now, or that the current attack is hitting. Null if there is none in reach.
    base::Ptr<ITarget> NextTarget();
    /// Starts the run to the target, or ends it if `run` is false.
    void RunToTarget(bool run, float hostTime = -1, bool isResetTarget = false);
    void UpdateMoveDirToTargetPos();
    /// The number of frames between path updates, depending on the distance.
    static int32_t GetEveryFrameBySqrDistance(float sqrDist);
    using Targets = BXList<base::Ptr<ITarget>>;
    /// Finds visible enemies in reach that the character is allowed to attack. Also returns the nearest one by walking
    /// distance if `nearestEnemy` is set.
    void FindTargets(const Targets& objects, Targets& found, base::Ptr<ITarget>* nearestEnemy = nullptr) const;
    /// The target with the best combination of distance and angle.
    base::Ptr<ITarget> GetMinAngleTarget(const Targets& targets, Vector3f targetDirection) const;
    bool CheckCharacterTargetVisibility(const ::Character& from, const ITarget& to) const;
    bool CheckCharacterVisibility(const ::Character& from, const ::Character& to) const;
    /// True if the character has a faster run, for speed effects.
    bool HasMoveHi() const;

    // Attacks, combos, blocks, and the magnet that pulls a character towards its target.
    bool ProcessAttack(bool sync);
    bool ProcessBlock();
    /// True for a player's attack that has to wait for the end of an ability's or finishing move's animation.
    bool CanFollowAbility(CharacterAction action, float value) const;
    /// Sets an input. If it is an attack that can follow an ability, it starts after that.
    void SetOrDelayState(CharacterAction action, float value);
    /// True during an attack that can't be followed by another one yet.
    bool ProcessAttackBeforeCanBreakCombo() const;
    /// Repeats the current attack if it is a loop and no other attack follows.
    bool QueueLoop();
    bool ProcessComboCanBreakOrQueueLoop() { return ProcessAttackBeforeCanBreakCombo() || QueueLoop(); }
    /// With `sync` or `force`, the attack has already been decided, and isn't proposed again.
    bool QueueNextCombo(bool sync, bool force);
    void CancelAttack();
    void ActivateMagnet(float magnetTargetDist, float magnetPower, base::Ptr<CharacterTask> task,
                        Vector3f lastTargetPos);
    bool IsMagnetic() const { return m_magnetTask && !m_magnetTask->IsFinished(); }
    bool IsMagnetDone() const { return m_magnetDone; }
    Vector3f LastMagnetTargetPos() const { return m_lastMagnetTargetPos; }
    float MagnetDistanceLeft() const;
    float MagnetTimeLeft() const { return MagnetDistanceLeft() / MagnetPower; }
    float MagnetPower = 0; ///< the speed of an ability's magnet, in m/s
    float MagnetTargetDist = 0;
    bool UpdateMagnetTargetPosByDir = false;

    // Throwing.
    int32_t ThrowingTaskID = -1;
    /// True if there is a target in reach for a torch.
    bool CanThrowTorch() const;
    void StartThrowing(bool isAbility);
    bool ProcessThrowing(bool isAbilityThrowing);
    void ThrowWeaponBreaked(ThrowEndReason endReason);
    void OnThrowStart(bool isAbility);
    void OnThrowedWeapon(bool isSuccess, ThrowEndReason endReason);
    void OnSetStateThrow(CharacterHuman& character);

    // Interaction and robbing.
    CharacterAction GetInteractAction(const ::Character& character, const ITarget& target) const;
    void InteractWithTarget(CharacterHuman& character, ITarget& target);
    void OnEndProcessInteract(InteractiveObject& interactiveObject, bool isSuccess);
    bool IsRobbing() const { return m_robbingStage != RobbingStage::None; }
    bool StateBetweenRobbingStartAndHouseLeave() const { return IsRobbing(); }
    bool RobbingDoorBreaked() const { return m_robbingStage >= RobbingStage::DoorBroken; }
    bool RobbingHouseEntered() const { return m_robbingStage >= RobbingStage::Inside; }
    bool StartFinishingRobbing() const { return m_robbingStage >= RobbingStage::Done; }
    void OnStartRobbing(RobBuilding& robBuilding);
    void OnRobbingDoorBreak(RobBuilding& building);
    void OnRobbingHouseEnter(RobBuilding& building);
    void OnStartFinishingRobbing(RobBuilding& building);
    void OnRobbingHouseLeave(RobBuilding& building);
    bool UpdateProcessRobbingEndState(bool onStartTask);

    // Automatic attacks.
    void SetEnableAutoAttack(bool value);
    void BreakAutoAttack();
    void OnLockOnSameTarget();
    bool ForceAutoAttack() const { return m_autoAttackController->ForceAutoAttack(); }
    void SetForceAutoAttack(bool value) { m_autoAttackController->SetForceAutoAttack(value); }
    bool Obstructed() const { return m_autoAttackController->Obstructed; }
    /// Sets AutoAttackController::AutoLockActive: true while this class itself changes the target.
    void SetAutoAttackControllerIgnoreBlock(bool value);

    ::SpringboardController& SpringboardController() const { return *m_springboardController; }
    /// True while on a springboard and shortly afterwards.
    bool WasFallingRecently() const;

private:
    void SwitchTo(ModeControllerProcess& process);
    // Processes of the chain, and their helpers.
    bool ProcessCharacterEffect();
    bool ProcessCurrentCharacterEffect();
    void ProcessActionQueue();
    bool IsComboBlocked() const;
    bool ProcessRobbingStart();
    bool ProcessRobbingEnd();
    bool ProcessRobbing();
    bool ProcessInteract();
    void BreakProcessInteract();
    bool ProcessMoveTask();
    bool ProcessStandTask();
    void ProcessDropFire();

    // Direction, targets and movement.
    bool HasMoveInput() const;
    Vector3f MoveInputDirection() const;
    Vector3f DirectionTo(Vector3f position) const;
    /// Turns the character in the direction that its effects require. Returns false if they don't require any.
    bool ApplyEffectDirection();
    void ChooseAttackDirection();
    void ChooseMoveDirection(bool isMovementPrevented);
    void ContinueRun();
    bool IsTargetUnusable() const;
    float TurningSpeed() const;
    void ProposeTarget(const base::Ref<ITarget>& target);
    base::Ptr<ITarget> FindInDirection(Vector3f direction);
    bool IsMeleeTarget(const BreakableBase& breakable) const;
    bool IsSkipAttackRotation() const;
    void StopMoving(int32_t leftFootTask, int32_t rightFootTask);
    void OnChangeTarget(::Character& character, base::Ptr<ITarget> oldTarget, base::Ptr<ITarget> newTarget);
    void OnWantLock();
    void OnNeedMoveToTarget();

    // Attacks.
    void RememberAttack(CharacterAction attack);
    CharacterAction TakeLateAttack();
    bool TryProcessPressedAttack(CharacterAction inputAction);
    void ContinueCombo(bool sync);
    bool QueueCombo(const CharacterComboController::Cursor& cursor);
    void ProcessMagnet();
    void ProcessAbilityMagnet();
    void ProcessAttackMagnet();
    bool IsSkipAttackMagnet() const;

    void EndInteract(bool isSuccess);
    int32_t RobbingEndTask() const;

    const base::Ref<AutoAttackController> m_autoAttackController;
    Subscriptions m_subscriptions;
    base::Ref<::SpringboardController> m_springboardController;
    BXList<base::Ref<ModeControllerProcess>> m_processes;
    base::Ptr<ModeControllerProcess> m_curProcess;
    BXList<base::Ref<CharacterEffect>> m_curCharacterEffects;
    base::Ref<CharacterEffect> m_curCharacterEffect;
    bool m_isCharacterEffectPresent = false;
    BXList<int32_t> m_actionProcessQueue; // waiting combo changes from the battle host: attacks, or -1 for a reset
    /// An attack that didn't fit into the combo or an ability, and follows it. Number means none.
    CharacterAction m_lateAttack = CharacterAction::Number;
    float m_lateAttackTime = 0;
    base::Ptr<CharacterComboController> m_comboController;

    Targets m_candidates; // reused to avoid allocations
    Targets m_foundTargets;
    Vector3f m_stickTargetDirection;
    bool m_isAttackTargetFound = false;
    bool m_foundFirstOnStartAttack = false; // an attack has begun, but hasn't searched for a target yet
    bool m_targetIsStaticObject = false;
    int32_t m_lastFrameAgentApplied = -1;

    // The magnet's speed during attacks, in m/s.
    float m_magnetToTargetStep = 3;
    float m_magnetToTargetStepFirstAttack = 6;

    // The magnet of an ability.
    bool m_magnetDone = true;
    float m_mrkMagnetStart = -1; // markers of m_magnetTask, from 0 to 1
    float m_mrkMagnetEnd = -1;
    base::Ptr<CharacterTask> m_magnetTask;
    Vector3f m_lastMagnetCharacterPos;
    Vector3f m_lastMagnetTargetPos;
    int32_t m_magnetStuckCount = 0;

    bool m_throwingStarted = false;
    bool m_interactStarted = false;
    base::Ptr<InteractiveObject> m_curInteractiveObject;
    enum class RobbingStage : uint8_t {
        None,
        Begun,
        EntryRequested, ///< until the animation begins
        AtDoor,
        DoorBroken,
        Inside,
        Done,
        ExitRequested, ///< until the animation begins
        Leaving
    };
    RobbingStage m_robbingStage = RobbingStage::None;
    base::Ptr<RobBuilding> m_robbingBuilding;
};
