#pragma once

#include "game/battle/combat/CharacterConfiguration.h"
#include "game/battle/combat/ComboData.h"
#include "game/battle/combat/Punchable.h"
#include "game/battle/combat/ThrowingInfo.h"

#include <algorithm>
#include <vector>

namespace ZR_Core::Weapons {

/// A weapon in a battle. It finds the targets that an attack of its owner hits between two animation markers, and deals
/// the hits. A thrown torch or javelin hits what it lands on.
class Weapon : public base::Object, public IThrowing {
public:
    using Type = ::WeaponType;
    using HandType = WeaponHandType;
    enum class Category : int32_t { Normal, Rare, Unique };
    enum class SourceType : int32_t {
        Native,
        Executor,
        Inventory,
        RespawnPointAI,
        RespawnPointPlayer,
        CrowdAward,
        MaclerShop,
        Number
    };

    explicit Weapon(Type type) : m_type(type) {}

    ActionNative<Weapon&> EventWeaponDropped; ///< it is no longer in its owner's hand
    ActionNative<Weapon&> EventStartAttack;
    ActionNative<Weapon&> EventEndAttack;
    ActionNative<Weapons::ThrowingInfo&> EventThrowingStart;
    ActionNative<Weapons::ThrowingInfo&> EventThrowingEnd;

    void Init() { m_registered = true; }
    void DeInit();
    void Attach(CharacterHuman& character);
    void Detach();
    void OnStartAttack(CharacterTask& taskAttack, float attackAmplifier,
                       const CharacterComboControllerDesc::GoreGroup* goreOnDead, CharacterAction action);
    void OnEndAttack();
    void Tick();

    uint32_t UID() const override { return m_uid; }
    void SetUID(uint32_t uid) { m_uid = uid; }
    Vector3f Position() const override { return m_position; }
    void SetPosition(Vector3f position) override { m_position = position; }
    Quaternion Rotation() const { return m_rotation; }
    void SetRotation(Quaternion rotation) override { m_rotation = rotation; }
    bool Throwing() const override { return m_isThrowing; }
    void SetThrowing(bool throwing) override;
    base::Ref<Weapons::ThrowingInfo> ThrowingInfo; ///< while it is thrown

    ZR_Core::WeaponInfo WeaponInfo; ///< what it was created from
    std::string Name;
    ::CharacterViewType CharacterViewType{}; ///< the character type it was created for
    EquipmentItemType Hand = EquipmentItemType::AnyHandWeapon;

    Type WeaponType() const { return m_type; }
    bool IsSword() const { return m_type == Type::Sword; }
    bool IsSpear() const { return m_type == Type::Spear; }
    bool IsTorch() const { return m_type == Type::Torch; }
    bool IsShield() const { return m_type == Type::Shield; }
    bool IsJavelin() const { return m_type == Type::Javelin; }
    bool IsThrowable() const { return IsJavelin() || IsTorch(); }
    bool HasGlowEffect() const { return !IsShield() && !IsTorch(); }
    /// The range of a thrown torch.
    static float TorchThrowDistance();

    base::Ptr<Character> HidenOwner; ///< the character that has put it away
    bool IsHiden() const { return static_cast<bool>(HidenOwner); }
    base::Ptr<CharacterHuman> GetOwner() const { return m_owner; }
    bool IsRightHand() const { return m_rightHand; }
    void SetRightHand(bool rightHand) { m_rightHand = rightHand; }
    bool IsRegistered() const { return m_registered; }
    float GetDamage() const { return m_damage; }
    void SetDamage(float damage) { m_damage = damage; }
    float GetSectorRange() const { return m_sectorRange; }
    void SetSectorRange(float range) { m_sectorRange = range; }
    float GetSectorAngle() const { return m_sectorAngle; }
    void SetSectorAngle(float degrees) { m_sectorAngle = degrees; }
    SourceType GetSourceType() const { return m_sourceType; }
    void SetSourceType(SourceType type) { m_sourceType = type; }

    // The current attack.

    /// The few targets that one attack reaches. The memory is reused for the next attack.
    class Targets {
    public:
        bool contains(const Punchable* target) const { return std::ranges::find(m_targets, target) != m_targets.end(); }
        bool empty() const { return m_targets.empty(); }
        size_t size() const { return m_targets.size(); }
        void clear() { m_targets.clear(); }
        /// Returns false if it is already included.
        bool insert(const Punchable* target) {
            if (contains(target)) return false;
            m_targets.push_back(target);
            return true;
        }

    private:
        std::vector<const Punchable*> m_targets;
    };
    const Targets& HitTargets() const { return m_hitTargets; }
    const Targets& HandledTargets() const { return m_handledTargets; }
    int32_t GetPunchedCount() const { return static_cast<int32_t>(m_hitTargets.size()); }
    base::Ptr<CharacterTask> CurTask() const { return m_curTask; }
    float SectorRangeCache() const { return m_sectorRangeCache; }
    float GetAttackPower() const { return m_attackPower; }
    bool IsFatalityAttack = false;
    bool IsAbilityAttack() const { return m_isAbilityAttack; }
    bool IsAlreadyActivated() const { return m_alreadyActivated; }
    bool IsAlreadyDeactivated() const { return m_alreadyDeactivated; }
    float GetAbilityChance() const { return 0; }
    bool HasAbilityHitReaction() const;
    /// Seconds until the attack begins to hit; -1 if there is no attack.
    float GetAttackTimeStart() const;
    bool IsStartingToAttack() const;
    bool IsPlayingAttackTask() const;
    bool HasAttack() const { return static_cast<bool>(m_curTask); }
    /// True if the animation contains an attack with this weapon.
    bool HasAttack(const CharacterTask& attackTask) const;
    int32_t GetColliderIndex(int32_t taskId) const { return 0; }
    int32_t GetActiveColliderIndex() const { return 0; }

private:
    void TickMelee();
    void TryToHit();
    base::Ptr<CharacterHuman> FindNearestHittable();
    bool CanHit(CharacterHuman& target); // has a side effect: the target may deflect the attack
    bool CanHitByThrow(const CharacterHuman& target) const;
    bool IsAIFriendlyFire(const CharacterHuman& target) const;
    bool IsInSector(const CharacterHuman& target) const;
    bool CanHit(BreakableBase& breakable) const;
    bool IsDeflect(CharacterHuman& target);
    void AttemptToHitCharacter(CharacterHuman& target);
    PunchInfo NewHit() const;
    void OnCharacterHit(CharacterHuman& target);
    void OnBreakableHit(BreakableBase& breakable);
    void SetHitDamage(PunchInfo& hit, Punchable& target, bool isThrown);
    void SetHitGore(PunchInfo& hit, const CharacterHuman& target) const;
    void CountCombo(PunchInfo& hit, const CharacterHuman& target);
    void DetectReaction(PunchInfo& hit, CharacterHuman& target);
    void MarkHitEffect();
    void Reflect(const PunchInfo& hit, CharacterHuman& target);
    void StealLife(const PunchInfo& hit);
    void TickThrowing();
    void Land();
    void OnThrowingEnded();

    const Type m_type;
    uint32_t m_uid = NoUID;
    Vector3f m_position;
    Quaternion m_rotation;
    Targets m_hitTargets;
    Targets m_handledTargets; // whether hit or not
    base::Ptr<CharacterTask> m_curTask;
    std::string_view m_mrkHitStart;
    std::string_view m_mrkHitEnd;
    // The part of the animation in which the weapon hits, as fractions of its length; -1 if it has no such marker.
    float m_mrkAttackStartFrame = -1;
    float m_mrkAttackEndFrame = -1;
    float m_damage = 20;
    float m_sectorRange = 0.6f;
    float m_sectorAngle = 135;
    bool m_alreadyActivated = false;   // the weapon has begun to hit
    bool m_alreadyDeactivated = false; // the weapon has stopped hitting
    base::Ptr<CharacterHuman> m_owner;
    float m_sectorRangeCache = 0; // of the current attack
    float m_sectorAngleCache = 0; // half of the current attack's angle
    float m_attackPower = 0;
    bool m_registered = false;
    bool m_rightHand = true;
    bool m_isThrowing = false;
    bool m_isAbilityAttack = false;
    bool m_isAbilityAttackSingle = false; // the ability hits only one character
    PunchInfoFlags m_extraPunchFlags{};
    const CharacterComboControllerDesc::GoreGroup* m_goreOnDead = nullptr;
    SourceType m_sourceType = SourceType::Number;
    PunchType m_punchType = PunchType::Default;
};

}
