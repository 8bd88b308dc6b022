#pragma once

#include "core/math/Quaternion.h"
#include "game/battle/combat/HealthController.h"
#include "game/battle/combat/Punchable.h"
#include "game/battle/targeting/PositionProviders.h"
#include "game/characters/respawn/CharacterRespawnData.h"
#include "game/data/kinds/CharacterKinds.h"

#include <functional>

ENUM(InvisibilityState, int32_t, Visible, Invisible, Detected)
ENUM(InvisibilityChangeReason, int32_t, Detection, Expiration, Initialization)

/// A character in a battle. CharacterHuman is the only subclass; this class holds identity, position, equipment, health
/// and target.
class Character : public Punchable, public IConfigurationInitable, public ITargetGroupDefend {
public:
    Character();
    ~Character() override;

    // Installed by arena/bridge. RaycastCharacterWalls returns true for a wall, the other two raycasts for a free path.
    static inline ActionNative<Character&, CharacterRespawnData&> CreateControllerFunc;
    static inline ActionNative<Character&> DestroyControllerFunc;
    static inline std::function<bool(const Character&, float maxAngleForWallDetect)> RaycastCharacterWalls;
    static inline std::function<bool(const Character&, const ITarget&, float throwHeight, int32_t raycastCount)>
        RaycastWeaponThrowing;
    static inline std::function<bool(const Character&, const ITarget&)> RaycastMeleeHitLineOfSight;
    // A battle host can request these checks from its clients.
    static inline bool NeedLoggingHealthCallstacks = false;
    static inline bool NeedValidateHealthEquality = false;

    /// Beyond this distance (squared) from its position on the host, a character is moved there immediately.
    static constexpr float SynchHostSqrDistance = 25;

    ZRAction<Character&> EventAttackStarted;
    ZRAction<Character&> EventAttackEnd;
    ZRAction<> EventSilenceStateChanged;
    ZRAction<Character&, base::Ptr<ITarget>, base::Ptr<ITarget>> EventChangeTarget; ///< the previous and the new target
    ZRAction<Character&, Character&, PunchInfo&> EventCharacterPunch;               ///< attacker, victim
    ZRAction<Character&, Character&, PunchInfo&> EventCharacterPunched;             ///< victim, attacker
    ZRAction<Character&, Character&, const PunchInfo&> EventCharacterKill;          ///< killer, victim
    ZRAction<Character&, Character&, const PunchInfo&> EventCharacterKilled;        ///< victim, killer
    ZRAction<Character&, const PunchInfo&> EventDead;
    ZRAction<Character&, bool> EventActivated;
    ZRAction<Character&, bool, StunningType> EventCharacterStunChanged;
    ZRAction<InvisibilityState, InvisibilityState, InvisibilityChangeReason> EventInvisibilityStateChanged;
    ZRAction<Character&, bool> EventChangeSoul; ///< true if the soul's previous hero was alive
    ActionNative<Character&, LootObject&> EventLootObjectCollected;
    ActionNative<Character&, RobBuilding&> EventEnteredBuilding;
    ActionNative<Character&, RobBuilding&> EventRobbedBuilding;
    ActionNative<Character&> EventCharacterInit;
    ActionNative<Character&> EventCharacterDeInit;
    ActionNative<Character&, bool> EventFallDown; ///< true if it falls on its face
    ActionNative<Character&, Key&, KeyGate&> EventKeyGateOpened;
    ActionNative<Character&, Character&, CharacterEffect&> EventMPCastCharacterEffect; ///< attacker, target
    ActionNative<Character&, Character&, MissType> EventMPAttackMissed;
    ActionNative<Character&, MissType> EventAttackMissed;
    ActionNative<Character&, float, float> EventMPAbsorbChanged; ///< the change, and the remaining amount
    ActionNative<Character&, float, float> EventAbsorbChanged;
    ActionNative<Character&, const PunchInfo&> EventMpDead;
    ActionNative<> EventPlayerDisconnected;
    ActionNative<> EventPlayerReconnected;
    ActionNative<Character&> EventDetectedChanged;
    ActionNative<Character&> EventRenderVisibleChanged;

    void Init(IConfigurationPoint& config) override;
    void DeInit() override;
    virtual void Tick();
    void LateTick();
    virtual CharacterRespawnData ToRespawnData();
    virtual void ApplyRespawnData(const CharacterRespawnData& data);
    /// Restores the character's target. Called once all characters exist.
    virtual void PostApplyRespawnData(const CharacterRespawnData& data);

    // Identity.
    uint32_t UID() const override { return m_uid; }
    void SetUID(uint32_t uid) override { m_uid = uid; }
    int32_t DBID = 0; ///< ID of the hired character
    CharacterViewType ViewType{};
    base::Ptr<::SessionInfo> SessionInfo; ///< of the player who controls it; null for NPCs
    CharacterControlType ControlType{};
    std::string Name;
    std::string TemplateName;
    int32_t AccountID() const;
    TeamType TeamUID() const;
    bool IsLocalPlayer() const { return ControlType == CharacterControlType::LocalPlayer; }
    bool IsPlayerAI() const { return ControlType == CharacterControlType::PlayerAI; }
    bool IsRemotePlayer() const { return ControlType == CharacterControlType::RemotePlayer; }
    bool IsNPC() const { return ControlType == CharacterControlType::NPC; }
    bool IsBot() const { return ControlType == CharacterControlType::Bot; }
    bool IsPlayer() const { return ZR_Core::Enums::IsPlayer(ControlType); }
    bool IsPlayerOrCompanion() const { return IsPlayer() || IsPlayerAI(); }
    bool IsBotAccountCharacter() const;
    bool IsHuman() const { return true; }
    virtual bool IsControlledByAI() const { return false; }
    bool IsRegistered() const { return m_registered; }
    static std::string GetTemplateName(CharacterViewType viewType);

    bool TutorialMode = false;
    bool NeedDeregister = false; ///< it is about to be removed and is no longer updated
    bool ForcedDespawn = false;  ///< its body disappears at once
    bool Active() const { return m_active; }
    void SetActive(bool value);
    bool RenderVisible() const { return m_renderVisible; }
    void SetRenderVisible(bool value);

    base::Ptr<ICharacterController> CharacterController;
    base::Ptr<INavMeshAgent> NavMeshAgent;

    // Equipment.
    base::Ptr<Weapon> RightWeapon;
    base::Ptr<Weapon> LeftWeapon;
    base::Ptr<Weapon> MainWeapon() const { return RightWeapon ? RightWeapon : LeftWeapon; }
    bool HasTorch() const;
    base::Ptr<Weapon> HidenWeapon; ///< put away while the character carries a torch or a javelin
    base::Ptr<Weapon> HiddenSecondaryWeapon;
    bool HasUniqueWeapon = false;
    ZR_Core::InventoryItemInfo HelmetInfo;
    ZR_Core::InventoryItemInfo ChestInfo;
    virtual void AttachWeapon(Weapon& weapon, WeaponHandType hand, bool updateArmingType) {}
    virtual void AttachHidenWeapon(Weapon& weapon) {}
    virtual void AttachHiddenSecondaryWeapon(Weapon& weapon) {}
    virtual void DetachWeapon(base::Ptr<Weapon> weapon);

    // The parts of the character's health, and its bonuses in combat.
    float BaseHealth = 0;
    float ChestHealth = 0;
    float HelmetHealth = 0;
    float ShieldHealth = 0;
    float RPGHealth = 0; ///< what the hero's dice add to BaseHealth
    float RPGDamage = 0; ///< the hero's own damage, without weapons
    float ExtraDefence = 0;
    float ExtraAttack = 0;
    float LuckyChance = 0;
    base::Ref<CharacterHealthController> HealthController;
    float Absorb = 0; ///< damage that protective effects can still absorb
    void RecalculateAbsorb(bool sync);
    void ModifyAbsorb(float deltaAmount, float finalAmount);
    virtual bool GodMode() const { return HealthController->GodMode; }
    virtual void SetGodMode(bool value) { HealthController->GodMode = value; }
    bool Alive = false;
    bool Dead() const { return !Alive; }
    bool IsAliveHuman() const { return Alive; }

    // Targeting.
    const base::Ref<ITarget>& Target() const { return m_opponentProvider->GetTarget(); }
    void SetTarget(base::Ref<ITarget> value);
    bool IsFighting() const { return static_cast<bool>(Target()); }
    Vector3f TargetPoint; ///< zero to aim at the target itself
    Vector3f GetTargetPos() const;
    uint32_t LastTargetId = NoUID;
    ObjectPositionProvider& OpponentProvider() const { return *m_opponentProvider; }
    Vector3f TargetDirection; ///< the direction in which the character turns

    // Position. After a rotation, Direction() may be outdated until the next tick.
    Vector3f Position() const override { return GetPosition(); }
    void SetPosition(Vector3f value);
    Quaternion Rotation() const override { return GetRotation(); }
    void SetRotation(Quaternion value);
    Vector3f Direction() const { return GetDirection(); }
    void SetDirection(Vector3f value);
    void Move(Vector3f movement);
    void Rotate(float angleY);
    /// Turns one step towards TargetDirection. Returns by how many degrees.
    float RotateToTargetDir(float speed);
    virtual void Teleport(Vector3f position, Quaternion rotation);
    /// Like Teleport, but keeps the direction.
    void Relocate(Vector3f position);
    Vector3f HitPosition() const override;
    Vector3f TagDetected() const; ///< usually the head; used for lines of sight
    Vector3f DropLootPosition() const;

    // The position of the character on the battle host, if the battle runs there.
    bool UseHostPosition = false;
    Vector3f HostPosition() const { return UseHostPosition ? m_hostPosition : Position(); }
    void SetHostPosition(Vector3f value) { m_hostPosition = value; }
    /// Follows HostPosition smoothly while the character isn't displayed. Position() is out of date then.
    Vector3f HostPositionBlended;
    Vector3f LocalScale;

    // Visibility to the teams. Detected contains all teams that see the character.
    TeamType Detected() const { return m_detected; }
    void SetDetected(TeamType value);
    bool DetectedByEffect = false;
    bool ForceDetected = false;
    TeamType NextDetected{}; ///< the next value of Detected, while the host's message about it is handled
    ::InvisibilityState InvisibilityState() const { return m_invisibilityState; }
    void ModifyInvisibilityState(::InvisibilityState state, InvisibilityChangeReason reason);
    float InvisibilityRangeModifier = 0; ///< Init sets it to 1; below 1, the character is harder to see

    // The character as a target.
    ::TargetType TargetType() const override { return ::TargetType::Character; }
    bool IsTerrain() const override { return false; }
    bool IsValid() const override;
    bool HasValidPosition() const override { return m_registered; }
    bool IsInteractableBy(const Character& character) const override { return IsValid(); }
    bool IsPossibleToInteractBy(const Character& character) const override { return IsValid(); }
    std::string ToString() const override;

    virtual bool IsCanAttack(base::Ptr<const ITarget> target) const;
    /// True if the character accepts this input now.
    bool CanSetState(CharacterAction action, float value) const;
    bool CanSetStateForTarget(CharacterAction action, float value, base::Ptr<const ITarget> target) const;

    // Current actions.
    virtual bool StateIsAttacking() const { return false; }
    virtual bool StateIsHit() const { return false; }
    virtual bool StateIsMoving() const { return false; }
    virtual bool StateIsRobbing() const { return false; }
    virtual bool StateIsStanding() const { return false; }
    virtual bool StateIsThrowing() const { return false; }
    virtual bool StateIsBlocking() const { return false; }
    virtual bool StateIsFunny() const { return false; }
    virtual bool StateIsFalling() const { return false; }
    virtual bool StateIsInteracting() const { return false; }
    virtual bool IsFireplaceInteractionAllowed() const { return false; }
    virtual bool IsAnimatedAbilityAnimate() const { return false; }
    virtual bool IsContinualInteractBlocked() const { return false; } ///< can't rob houses now
    virtual bool IsContinualInteracting() const { return false; }     ///< is robbing a house
    virtual bool IsHaveGrail() const { return false; }
    virtual bool IsStunned() const = 0;
    virtual void SetIsStunned(bool value) = 0;

    void AddPassiveEffect(const ZR_Core::InventoryItemInfo& item);
    void AddPassiveEffect(const ZR_Core::PassiveAbilityDesc& desc);
    void AddCardEffect(base::Ref<EffectBalanceDesc> desc);
    /// Returns the character of `accountId` whose effect helps this one to kill, and reduces `score` to the helper's
    /// share. Returns null if there is no helper.
    base::Ptr<CharacterHuman> MayAssistTarget(int32_t accountId, int32_t& score) const;

    /// Called when the character has no health left and the battle has decided that it dies.
    virtual void OnDead(const PunchInfo& punch);
    void OnAttackMissed(MissType type) { EventAttackMissed.SafeInvoke(*this, type); }
    void EnteredBuilding(RobBuilding& building) { EventEnteredBuilding.SafeInvoke(*this, building); }
    void RobbedBuilding(RobBuilding& building) { EventRobbedBuilding.SafeInvoke(*this, building); }
    /// Opens the gate with the first matching key of the character's account.
    void OpenGate(KeyGate& gate);
    void DisconnectedPlayer() { EventPlayerDisconnected.SafeInvoke(); }
    void ReconnectedPlayer() { EventPlayerReconnected.SafeInvoke(); }
    void ChangeSoul(::SessionInfo& info, bool previousWasAlive);
    void EnableByZone(BattleZone zone);

    CharacterLocomotion& Locomotion() const { return GetLocomotionInside(); }
    CharacterComboController& ComboController() const { return *m_comboController; }
    const ::AttacksInfo& AttacksInfo() const { return *m_attacksInfo; }

    void Log(const std::string& message) const;
    void OnLoggingHealthCallstacks(Character& owner, const CharacterHealthController::HealthLogInfo& info);
    void LogHealthCallstacksBattleHost(const std::string& text);
    std::string GetLoggingCallstacks() const;

protected:
    void OnTakeHit() override;
    virtual void InitLocomotion() = 0;
    virtual CharacterLocomotion& GetLocomotionInside() const = 0;
    bool IsTicking() const { return m_enableTick || m_firstTick; }

    float m_minAngleForRotateToTargetDir = 4; // smaller angles in degrees don't start a turn

private:
    template <class T> struct TransformCacheItem {
        bool IsValid = false;
        T Value{};
    };
    Vector3f GetPosition() const;
    Quaternion GetRotation() const;
    Vector3f GetDirection() const;
    void ChooseOpponentProvider();

    uint32_t m_uid = 0;
    bool m_registered = false;
    bool m_active = true;
    bool m_renderVisible = true;
    bool m_isTurning = true;
    Vector3f m_hostPosition;
    mutable TransformCacheItem<Vector3f> m_positionCache;
    mutable TransformCacheItem<Quaternion> m_rotationCache;
    mutable TransformCacheItem<Vector3f> m_directionCache;
    TeamType m_detected{};
    ::InvisibilityState m_invisibilityState{};
    BattleZone m_battleZone{};
    bool m_enableTick = false;
    bool m_firstTick = true; // outside the active zones, the character runs only one tick
    base::Ref<ObjectPositionProvider> m_objectPositionProvider;
    base::Ref<MoveTargetProvider> m_moveTargetProvider;
    base::Ptr<ObjectPositionProvider> m_opponentProvider;
    const base::Ref<CharacterComboController> m_comboController;
    base::Ptr<const ::AttacksInfo> m_attacksInfo;
    std::string m_healthCallstacksHost;
    std::string m_healthCallstacksClient;
};
