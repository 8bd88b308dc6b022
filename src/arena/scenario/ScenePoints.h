#pragma once

#include "engine/assets/Asset.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"
#include "game/battle/loot/LootObject.h"
#include "game/battle/robbing/RobBuilding.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/ThorHammer.h"

// The designers' markers in the scene of a battle, from which its objects are created.

class ScenarioPoint : public engine::Component {
public:
    Vector3f ScenePosition() const { return GetObject().Position(); }
    Quaternion SceneRotation() const { return GetObject().Rotation(); }
    RECORD(ScenarioPoint)
};

/// An object that NPCs can defend, in groups.
struct ISceneGroup {
    virtual ~ISceneGroup() = default;
    /// The groups that defend it. The scenario adds them to this list.
    virtual BXList<int32_t>& MutableDefendersGroupIds() = 0;
};

class BreakablePoint final : public ScenarioPoint, public IBreakablePoint, public ISceneGroup {
public:
    // Assigned by the scenario; see IBreakablePoint.
    int32_t m_defenseGroupId = 0;
    BXList<int32_t> m_defendersGroupIds;

    Vector3f Position() const override { return ScenePosition(); }
    Quaternion Rotation() const override { return SceneRotation(); }
    uint32_t GetUID() const override { return NoUID; }
    const std::string& Name() const override { return m_breakableName; }
    ::BreakableViewType BreakableType() const override { return m_breakableType; }
    int32_t Durability() const override { return m_durability; }
    TeamType TeamID() const override { return m_teamID; }
    int32_t DefenseGroupId() const override { return m_defenseGroupId; }
    const BXList<int32_t>& DefendersGroupIds() const override { return m_defendersGroupIds; }
    BXList<int32_t>& MutableDefendersGroupIds() override { return m_defendersGroupIds; }
    const BXList<int32_t>& DestroyLevels() const { return m_destroyLevels; }
    RECORD(BreakablePoint)

private:
    ::BreakableViewType m_breakableType{};
    std::string m_breakableName;
    int32_t m_durability = 0;
    BXList<int32_t> m_destroyLevels; // the durability at which each stage of the damage becomes visible
    TeamType m_teamID{};
};

class DrakarPoint final : public ScenarioPoint {
public:
    int32_t AccountID = 0; ///< 0 until it is assigned
    ::DrakkarHeadType DrakkarHeadType{};
    int32_t DrakkarHeadLevel = 0;
    ::TeamType TeamType = ::TeamType::Neutral;
    /// Returns the data of an intact ship.
    ZR_Core::SyncData::DrakarRespawnData ToRespawnData() const;
    RECORD(DrakarPoint)
};

/// The point of an interactive object. Fireplaces, loot and Thor's hammer have derived classes.
class InteractivObjectPoint : public ScenarioPoint {
public:
    uint32_t UID = NoUID;
    bool IsSynced = false; ///< true if the object existed before the player joined
    uint32_t ScenarioInteractivePointId() const noexcept { return _scenarioId; }
    ::InteractiveType InteractiveType() const noexcept { return m_interactivObjectType; }
    /// The data from which the object is created.
    base::Ref<InteractiveObjectRespawnData> ToRespawnData() const;
    RECORD(InteractivObjectPoint)

protected:
    virtual base::Ref<InteractiveObjectRespawnData> MakeRespawnData() const {
        return InteractiveFactory::CreateRespawnData(m_interactivObjectType);
    }
    virtual void Fill(InteractiveObjectRespawnData& data) const {}

private:
    uint32_t _scenarioId = 0;
    std::string m_interactivObjectName;
    ::InteractiveType m_interactivObjectType{};
};

class FireplacePoint final : public InteractivObjectPoint {
    bool m_isBurning = true;
    float m_respawnTime = 5;
    float m_interactCooldown = 5; // has no effect
    base::Ref<InteractiveObjectRespawnData> MakeRespawnData() const override;
    void Fill(InteractiveObjectRespawnData& data) const override;
    RECORD(FireplacePoint)
};

class LootPoint final : public InteractivObjectPoint {
    ZR_Core::LootType _lootType{};
    int32_t SilverCount = 0;
    int32_t GoldCount = 0;
    BXList<ZR_Core::MaterialDesc> Materials;
    BXList<ZR_Core::RuneDesc> Runes;
    void Fill(InteractiveObjectRespawnData& data) const override;
    RECORD(LootPoint)
};

/// An effect with its own values. Made by designers: { "type": "CharacterEffectItem", "_characterEffectType":
/// "Healing", "_characterEffectJson": "{...}" }.
class CharacterEffectItem final : public engine::Asset {
public:
    CharacterEffectType EffectType() const noexcept { return _characterEffectType; }
    /// Returns the same object each time.
    base::Ref<ZR_Core::EffectBalanceDesc> BalanceDesc() const;
    RECORD(CharacterEffectItem)

private:
    CharacterEffectType _characterEffectType{};
    std::string _characterEffectJson; // the description of the effect
    mutable base::Ref<ZR_Core::EffectBalanceDesc> _balanceDesc;
};

class ThorHammerPoint final : public InteractivObjectPoint {
    BXList<base::Ref<CharacterEffectItem>> _characterEffectItems;
    float _cooldownTime = 0;
    void Fill(InteractiveObjectRespawnData& data) const override;
    RECORD(ThorHammerPoint)
};

/// Breaks when a character walks into it. Only changes the scene, not the battle.
class SimpleBreakablePoint final : public engine::Component, public engine::ITriggerListener {
public:
    ActionNative<> EventBreak;
    ActionNative<bool> EventIsBrokenChanged;
    bool IsBroken() const noexcept { return m_isBroken; }
    void SetBroken(bool isBroken);
    void Break();
    void OnTriggerEnter(engine::Collider& other) override;
    RECORD(SimpleBreakablePoint)

private:
    bool m_isBroken = false;
};

/// A patrol path for NPCs.
class WayPoints final : public engine::Component {
public:
    const BXList<Vector3f>& Points() const noexcept { return m_wayPoints; }
    Vector3f GetCurrentPoint() const { return m_wayPoints[m_currentPoint]; }
    int32_t GetCurrentPointIndex() const noexcept { return m_currentPoint; }
    /// Has to be called once to reach the first point.
    int32_t GoToNextPoint() noexcept { return ++m_currentPoint; }
    int32_t GetTotalPoints() const { return m_wayPoints.Count(); }
    RECORD(WayPoints)

private:
    BXList<Vector3f> m_wayPoints;
    int32_t m_currentPoint = -1;
};

/// Marks a place where NPCs can patrol.
class PointOfInterest final : public engine::Component {
    RECORD(PointOfInterest)
};

namespace Vevozu::Engine {

/// A building that can be robbed.
class RobBuildingSettings final : public engine::Component {
public:
    int32_t Id() const noexcept { return _id; }
    ZR_Core::RobBuildingType BuildingType() const noexcept { return _buildingType; }
    bool AllowKeyGeneration() const noexcept { return _allowKeyGeneration; }
    const engine::SceneObject& Door() const { return *_door; }
    const engine::SceneObject& WayPoint() const { return *_wayPoint; }
    const engine::SceneObject& SpawnPoint() const { return *_spawnPoint; }
    float GuardSpawnCooldown() const noexcept { return _guardSpawnCooldown; }
    RECORD(RobBuildingSettings)

private:
    int32_t _id = 1;
    ZR_Core::RobBuildingType _buildingType{};
    bool _allowKeyGeneration = false; // it may contain the battle's key
    engine::Handle<engine::SceneObject> _door;
    engine::Handle<engine::SceneObject> _wayPoint;   // in front of the door
    engine::Handle<engine::SceneObject> _spawnPoint; // where guards appear
    float _guardSpawnCooldown = 2;
};

/// The building's settings as the logic reads them.
class RobBuildingPoint final : public base::Object, public ZR_Core::Rob::IRobBuildingPoint {
public:
    explicit RobBuildingPoint(RobBuildingSettings& settings);

    const engine::Handle<RobBuildingSettings> Settings;
    int32_t ID() const override { return Settings->Id(); }
    Vector3f Position() const override { return m_position; }
    Quaternion Rotation() const override { return m_rotation; }
    Vector3f WayPointPosition() const override { return m_wayPointPosition; }
    Quaternion WayPointRotation() const override { return m_wayPointRotation; }
    Vector3f SpawnNpcPosition() const override { return m_spawnNpcPosition; }
    Quaternion SpawnNpcRotation() const override { return m_spawnNpcRotation; }
    ZR_Core::RobBuildingType BuildingType() const override { return Settings->BuildingType(); }
    bool AllowKeyGeneration() const override { return Settings->AllowKeyGeneration(); }
    float TimeBetweenSpawnGuards() const override { return Settings->GuardSpawnCooldown(); }
    const std::string& Name() const override { return m_name; }

private:
    std::string m_name;
    Vector3f m_position, m_wayPointPosition, m_spawnNpcPosition;
    Quaternion m_rotation, m_wayPointRotation, m_spawnNpcRotation;
};

}
