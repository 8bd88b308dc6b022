#pragma once

#include "game/battle/combat/HealthController.h"
#include "game/battle/combat/IDamageCalculator.h"
#include "game/battle/combat/Punchable.h"
#include "game/battle/session/EngineCharacter.h"
#include "game/battle/session/ObjectManager.h"
#include "game/data/balance/VillageBalance.h"
#include "game/data/records/CharacterRecords.h"

struct IAbilitiesCalculator;
class CharacterMetascoreCalculator;

ENUM(DrakarCharacterState, int32_t, Wait, PreparingToSpawn, InBattle, Dead)

/// The figurehead of a ship, and its bonus for the crew.
class DrakkarHead : public base::Object {
public:
    explicit DrakkarHead(DrakkarHeadType type) : DrakarHeadType(type) {}

    const DrakkarHeadType DrakarHeadType;
    int32_t Level = 0; ///< the ship's level; the bonus doesn't depend on it
    base::Ptr<Drakar> Owner;
    base::Ref<const ZR_Core::DrakkarHeadBalanceDesc> Desc; // null for the default figurehead

    void Init(Drakar& owner, int32_t level);
    void DeInit();
    void Log(const std::string& message) const;
};

namespace ZR_Core::SyncData {

/// A ship as sent over the network, and the data that a new one is created from.
struct DrakarRespawnData : Interfaces::ITargetConfigurationPoint {
    uint32_t UID = 0;
    float CurrHealth = 0; // -1 for full health
    Vector3f Position;
    Quaternion Rotation;
    int32_t AccountID = 0;
    ::DrakkarHeadType DrakkarHeadType{};
    int32_t DrakkarHeadLevel = 0;
    WIRE_RECORD(DrakarRespawnData)
    uint32_t GetUID() const override { return UID; }
};

}

namespace ZR_Core::World {

using SyncData::DrakarRespawnData;

/// A character in the queue of a ship.
class DrakarCharacter : public base::Object {
public:
    using Items = BXDictionary<int32_t, EquipmentItemDesc>;
    DrakarCharacter(const CharacterDesc& desc, const CharacterEquipmentDesc& equipment,
                    const CharacterDefaultEquipmentDesc& defaultEquipment, const Items& equipmentItems,
                    base::Ref<const DrakkarHeadBalanceDesc> drakkarHead);
    ~DrakarCharacter() override;

    ActionNative<DrakarCharacterState> EventStateChanged;

    const CharacterDesc Desc;
    const int32_t BaseHealth;
    const int32_t BaseDamage;
    bool IsNeedRecovery = false; ///< not used at the moment
    EquipmentItemDesc Helmet, Chest, RightWeapon, LeftWeapon;
    std::unique_ptr<IHealthCalculator> HealthCalculator;
    std::unique_ptr<IDamageCalculator> DamageCalculator;
    std::unique_ptr<IAbilitiesCalculator> AbilitiesCalculator;
    std::unique_ptr<CharacterMetascoreCalculator> MetascoreCalculator;

    int32_t DBID() const { return Desc.DBID; }
    CharacterViewType Type() const { return Desc.Type; }
    int32_t Level() const;
    DrakarCharacterState State() const { return m_state; }
    void SetState(DrakarCharacterState state);
    int32_t GetTotalBonus(EquipmentItemBonusType type) const;

private:
    Items m_equipmentItems;
    CharacterEquipmentDesc m_equipment;
    CharacterDefaultEquipmentDesc m_defaultEquipment;
    DrakarCharacterState m_state = DrakarCharacterState::Wait;
};

/// A player's ship with its characters. Torches set it on fire.
class Drakar : public Punchable, public IConfigurationInitable {
public:
    Drakar();

    // Installed once by arena/bridge. They create and destroy the Controller.
    static inline ActionNative<Drakar&, DrakarRespawnData&> CreateControllerFunc;
    static inline ActionNative<Drakar&> DestroyControllerFunc;

    ActionNative<> EventBreakLate;                            ///< after EventBreak
    ActionNative<Drakar&> EventStartBleeding;                 ///< it has caught fire
    ActionNative<Drakar&, const PunchInfo&, bool> EventBreak; ///< true if it was destroyed before the player joined
    ActionNative<Drakar&, const PunchInfo&> EventMpBreak;
    ActionNative<Drakar&, DrakarCharacterState> EventCharactersChanged;

    int32_t AccountID = 0;
    ::TeamType TeamType = ::TeamType::Neutral;
    base::Ptr<ICollider> Controller;
    const base::Ref<::HealthController> HealthController;
    BXList<base::Ref<DrakarCharacter>> Characters; ///< highest level first
    bool IsDestroyed = false;
    base::Ref<::DrakkarHead> DrakkarHead;
    float DetectionRangeModifier = 1;
    float RespawnTimeMultiplier = 1;

    void Init(IConfigurationPoint& configPoint) override;
    void DeInit() override;
    void Tick() { HealthController->Tick(); }
    void OnBreak(const PunchInfo& punchInfo, bool sync);
    void ApplyRespawnData(const DrakarRespawnData& data);
    DrakarRespawnData ToRespawnData() const;
    void SetCharactersQueue(const AccountGameplayInfo& account);
    /// Throws if the character isn't aboard.
    DrakarCharacter& GetCharacter(int32_t dbid) const;
    bool IsAllCharactersDead() const;
    bool CanRespawn() const;
    int32_t AliveCharacterCount() const;
    void AddEffectToCharacter(CharacterHuman& human);
    /// Only fire hurts a ship, and it burns until it is destroyed. Players who join late only see the damage.
    bool IsOnFire() const { return HealthController->IsBleeding() || !HealthController->IsFull(); }
    /// True while a torch is being thrown at it.
    bool IsUnderAttack() const { return !m_torchAttackers.empty(); }

    uint32_t UID() const override { return m_uid; }
    void SetUID(uint32_t uid) override { m_uid = uid; }
    Vector3f HitPosition() const override { return m_position; }
    ::TargetType TargetType() const override { return ::TargetType::Drakar; }
    bool IsTerrain() const override { return false; }
    bool IsValid() const override { return !IsDestroyed; }
    bool HasValidPosition() const override { return true; }
    /// Only enemies with a torch can interact with it.
    bool IsInteractableBy(const Character& character) const override { return IsPossibleToInteractBy(character); }
    bool IsPossibleToInteractBy(const Character& character) const override;
    Vector3f Position() const override { return m_position; }
    Quaternion Rotation() const override { return m_rotation; }
    std::string ToString() const override;

protected:
    void OnTakeHit() override;

private:
    void ClearCharacters();
    void OnCharacterStateChanged(DrakarCharacterState state) { EventCharactersChanged.SafeInvoke(*this, state); }
    void OnThrowStart(CharacterHuman& human);
    void OnThrowBreak(CharacterHuman& human);
    void OnThrowEnd(Weapons::ThrowingInfo& info);

    uint32_t m_uid = 0;
    Vector3f m_position;
    Quaternion m_rotation;
    BXList<base::Ptr<CharacterHuman>> m_torchAttackers;
    Subscriptions m_subscriptions;
};

}

namespace ZR_Core::Managers {

class DrakarManager : public TargetManager<Drakar> {
public:
    using TargetManager::TargetManager;

    void Tick() override;
    base::Ptr<Drakar> Create(IConfigurationPoint& config) override;
    // Returns null if the account has no ship.
    base::Ptr<Drakar> GetCharacterDrakar(int32_t accountID) const;
    base::Ptr<Drakar> GetCharacterDrakar(const Character& character) const;
    BXList<base::Ptr<Drakar>> GetTeamDrakars(TeamType teamUid) const;
    BXList<base::Ptr<Drakar>> GetEnemyDrakars(TeamType teamUid) const;
    base::Ptr<Drakar> GetDrakar(uint32_t uid) const { return TargetController->GetUidTarget<Drakar>(uid); }
    base::Ptr<Drakar> TryGetDrakar(uint32_t uid) const { return TargetController->TryGetUidTarget<Drakar>(uid); }
    base::Ptr<Drakar> GetDrakarByCharacterDBID(int32_t dbid) const;
    /// The data for a player who joins the battle.
    BXList<SyncData::DrakarRespawnData> GetDrakarInfo() const;
};

}

using ZR_Core::SyncData::DrakarRespawnData;
