#pragma once

#include "game/characters/Character.h"
#include "game/characters/animation/CharacterTaskIDsHuman.h"
#include "game/characters/locomotion/CharacterLocomotion.h"
#include "game/characters/locomotion/CharacterModeControllerHumanNormal.h"
#include "game/characters/locomotion/CharacterStateControllerHuman.h"

namespace base {
class Json;
}

namespace ZR_Core {

/// Acts on the proposals of a character. Implemented by the battle session on the side that decides.
struct ICharacterHumanListener {
    virtual ~ICharacterHumanListener() = default;
    virtual void OnSignificantChangeMove(CharacterHuman& human, Vector2f move, bool moveByStick,
                                         bool needResetRunToTarget) = 0;
    virtual void OnReachMovePoint(CharacterHuman& human) = 0;
    virtual void OnSetCharacterState(CharacterHuman& human, CharacterAction action, float value) = 0;
    virtual void OnProcessNextAction(CharacterHuman& human, int32_t actionProcessIndex) = 0;
    virtual void OnComboReset(CharacterHuman& human) = 0;
    virtual void OnBeginProcessInteract(CharacterHuman& human, InteractiveObject& interactiveObject) = 0;
    virtual void OnEndProcessInteract(CharacterHuman& human, InteractiveObject& interactiveObject, bool isSuccess) = 0;
    virtual void OnDropFire(CharacterHuman& human) = 0;
    virtual void OnBreakMoveToTarget(Character& character) = 0;
    virtual void OnSetTarget(CharacterHuman& human, const base::Ref<ITarget>& target, bool runToTarget) = 0;
    virtual void OnIncreaseHealth(Character& character, float healthCount) = 0;
    virtual void OnTakeHit(Punchable& victim, PunchInfo& punchInfo) = 0;
    virtual void OnDodgeTriggered(CharacterEffect& effect, Character& attacker, CharacterHuman& human) = 0;
    virtual void OnCounterblowTriggered(CharacterEffect& effect, Character& attacker, base::Ptr<ITarget> oldTarget,
                                        CharacterHuman& human) = 0;
    virtual void OnParryTriggered(CharacterEffect& effect, Character& attacker, base::Ptr<ITarget> oldTarget,
                                  CharacterHuman& human) = 0;
    virtual void OnSpringboardJump(CharacterHuman& human) = 0;
    virtual void OnCastCharacterEffect(Character& attacker, Character& target, CharacterEffect& primaryEffect) = 0;
    virtual void OnAbsorbChanged(Character& target, float delta, float final) = 0;
    virtual void OnCharacterDead(Character& target, const PunchInfo& punchInfo) = 0;
    virtual void OnThrowStart(CharacterHuman& human) = 0;
    virtual void OnThrowWeapon(CharacterHuman& human, ThrowEndReason reason, bool isSuccess) = 0;
    virtual void OnSetStateThrow(CharacterHuman& human) = 0;
    virtual void OnAutoRunToTarget(CharacterHuman& human) = 0;
    virtual void OnRobbingStart(CharacterHuman& human, RobBuilding& building) = 0;
    virtual void OnRobbingDoorBreak(CharacterHuman& human, RobBuilding& building) = 0;
    virtual void OnRobbingHouseEnter(CharacterHuman& human, RobBuilding& building) = 0;
    virtual void OnRobbingHouseLeave(CharacterHuman& human, RobBuilding& building) = 0;
    virtual void OnLoggingHealthCallstacks(Character& character,
                                           const CharacterHealthController::HealthLogInfo& info) = 0;
    virtual void OnAttackMissed(Character& attacker, Character& target, MissType type) = 0;
};

}

using ZR_Core::ICharacterHumanListener;

/// Plays a funny animation when a character has been standing still for a long time.
class FunnyStatesController {
public:
    // The maximum value means never.
    float m_minTimeForFunnyIdle = std::numeric_limits<float>::max();
    float m_maxTimeForFunnyIdle = std::numeric_limits<float>::max();

    void Init(CharacterHuman& character) { m_character = &character; }
    void DeInit() { m_character = nullptr; }
    void Tick();
    /// Only logs messages about companions.
    void Log(const std::string& message) const;

private:
    base::Ptr<CharacterHuman> m_character;
    float m_countdownForFunnyIdle = -1;
};

/// The characters of a battle: those of players and bots, and NPCs.
class CharacterHuman : public Character {
public:
    /// Weapon combinations. Number means none.
    INNER_ENUM(ArmingType, int32_t, Torch, Sword, Axe, Pitchfork, SwordSword, SwordShield, AxeShield, SpearShield,
               Javelin, Staff, Number)

    CharacterHuman();
    ~CharacterHuman() override;

    ActionNative<CharacterHuman&, Weapon&, bool> EventAttachWeapon; ///< the last value is always false
    ActionNative<CharacterHuman&, Weapon&> EventBeforeDetachWeapon;
    ActionNative<CharacterHuman&, Weapon&> EventAfterDetachWeapon;
    ActionNative<bool> EventWeaponStateChanged; ///< false hides its weapons after a throw, true shows them again
    ActionNative<CharacterHuman&, Grail&> EventGrailCollected;
    ActionNative<CharacterHuman&> EventReachMovePoint;
    ActionNative<CharacterHuman&> EventActiveState; ///< every second while it is alive
    ActionNative<CharacterHuman&> EventShocked;
    ActionNative<CharacterHuman&> EventGainedHitImmune;
    ActionNative<CharacterEffect&, Character&, CharacterHuman&> EventMPDodgeTriggered;
    ActionNative<CharacterEffect&, Character&, base::Ptr<ITarget>, CharacterHuman&> EventMPCounterblowTriggered;
    ActionNative<CharacterEffect&, Character&, base::Ptr<ITarget>, CharacterHuman&> EventMPParryTriggered;
    ActionNative<CharacterHuman&> EventMPSpringboardJump;

    /// Sets the members that designers define for each character type.
    void ApplyTemplate(const base::Json& characterHuman);

    void Init(IConfigurationPoint& config) override;
    void DeInit() override;
    void Tick() override;
    CharacterRespawnData ToRespawnData() override;
    void ApplyRespawnData(const CharacterRespawnData& data) override;
    void PostApplyRespawnData(const CharacterRespawnData& data) override;

    void Teleport(Vector3f position, Quaternion rotation) override;

    void SetListener(ICharacterHumanListener& listener);
    void RemoveListener();

    CharacterLocomotionHuman& Locomotion() const { return *m_locomotion; }
    CharacterStateControllerHuman& StateController() const { return *m_stateController; }
    ArmingType CharacterArmingType() const { return m_armingType; }
    int32_t NPCLevel = -1;
    ::CompanionMode CompanionMode{};

    // Abilities. The fatality is in both tables but not in the list.
    BXList<base::Ref<Ability>> Abilities;
    BXDictionary<AbilityType, base::Ptr<IAbility>> AbilitiesByAbilityType;
    BXDictionary<CharacterEffectType, base::Ptr<IAbility>> AbilitiesByEffectType;
    base::Ref<::Fatality> Fatality;

    // Weapons.
    void AttachWeapon(Weapon& weapon, WeaponHandType hand, bool updateArmingType) override;
    void DetachWeapon(base::Ptr<Weapon> weapon) override;
    void AttachHidenWeapon(Weapon& weapon) override;
    void AttachHiddenSecondaryWeapon(Weapon& weapon) override;
    void DetachHidenWeapon();
    void DetachHiddenSecondaryWeapon();
    /// Puts the hidden weapons back into the character's hands.
    void SwitchHiddenWeapons();
    // Put one of them back into its hand, after removing the weapon that is there now.
    void RestoreHidenWeapon();
    void RestoreHiddenSecondaryWeapon();
    void AttachThrowable(Weapon& weapon);
    void AttachTorch(Weapon& torch);
    /// Called when the weapon is thrown or dropped.
    void DropWeapon();
    /// Drops the torch. It only stays on the ground if `createTorch` is set.
    void TryDropFire(bool createTorch);
    void UpdateArmingType();
    static ArmingType GetArmingType(WeaponType left, WeaponType right);
    // These don't refer to ArmingType, but to the two sets of animations: 0 for "Main" and 1 for "Torch".
    static int32_t GetArmingTypeByName(std::string_view name);
    static int32_t GetArmingTypeNumber() { return 2; }

    // Stuns, in remaining seconds.
    float StunningTime() const;
    void SetStunningTime(float value);
    bool IsCanBeStunned() const;
    bool IsStunned() const override { return m_isStunned; }
    void SetIsStunned(bool value) override;
    ZR_Core::StunningType StunningType{};

    bool IsHaveGrail() const override { return static_cast<bool>(m_grail); }
    void CollectGrail(Grail& grail) { EventGrailCollected.SafeInvoke(*this, grail); }
    void DropGrail(Vector3f position);

    bool IsValid() const override;
    bool IsControlledByAI() const override;
    /// True if the player has companions in the battle.
    bool HasAnyValidAI() const;
    bool StateIsAttacking() const override;
    bool StateIsHit() const override;
    bool StateIsMoving() const override;
    bool StateIsRobbing() const override;
    bool StateIsStanding() const override;
    bool StateIsThrowing() const override;
    bool StateIsBlocking() const override;
    bool StateIsFunny() const override;
    bool StateIsFalling() const override;
    bool StateIsInteracting() const override { return m_locomotion->IsIntercatWithSomeThing(); }
    bool IsFireplaceInteractionAllowed() const override;
    /// True while an ability with animations is active, even if it doesn't animate the character now.
    bool IsAnimatedAbilityInProcess() const;
    bool IsAnimatedAbilityAnimate() const override;
    bool IsContinualInteractBlocked() const override;
    bool IsContinualInteracting() const override { return StateIsRobbing(); }

    void OnDead(const PunchInfo& punch) override;
    void OnFallDown(bool isFront) { EventFallDown.SafeInvoke(*this, isFront); }
    void UpdateHitImmunes(const PunchInfo& punch);

protected:
    void OnBeforeCallEventMPTakeHit(PunchInfo& punch) override;
    void OnTakeHit() override;
    void InitLocomotion() override { m_locomotion->Init(*this); }
    CharacterLocomotion& GetLocomotionInside() const override { return *m_locomotion; }

private:
    void AbsorbByShields(PunchInfo& punch);
    void AddSpawnEffects(const CharacterRespawnData& data);

    base::Ref<CharacterLocomotionHuman> m_locomotion;
    base::Ref<CharacterStateControllerHuman> m_stateController;
    FunnyStatesController m_funnyStatesController;
    ArmingType m_armingType = ArmingType::Number;
    bool m_isStunned = false;
    float m_stunFinishTime = 0;
    base::Ptr<Grail> m_grail;
    base::Ptr<ICharacterHumanListener> m_listener;
};
