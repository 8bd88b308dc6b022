/*
 * Turns the markers in a battle's scene into the data from which the objects are created, and runs
 * the scenery that breaks on touch. For interactive objects the base class drives the work:
 * ToRespawnData gets a data object from MakeRespawnData, sets the shared fields, then lets Fill of
 * the derived class add its own. RobBuildingPoint copies the name, positions and rotations when it
 * is constructed, so moving the building later doesn't change them, while its other values are
 * read from the settings on each call.
 */
#include "arena/scenario/ScenePoints.h"

#include "arena/bridge/PhysicCharactersController.h"
#include "base/Describe.h"
#include "base/RecordJson.h"
#include "game/battle/world/Fires.h"

using ZR_Core::Interactive::FireplaceRespawnData;

// Only the listed fields are described. State that changes in battle, such as the current index of
// WayPoints, is left out.
DESCRIBE(ScenarioPoint, Base<engine::Component>)
DESCRIBE(BreakablePoint, Base<ScenarioPoint>, m_breakableType, m_breakableName, m_durability, m_destroyLevels, m_teamID)
DESCRIBE(DrakarPoint, Base<ScenarioPoint>, Named(TeamType, "m_teamType"))
DESCRIBE(InteractivObjectPoint, Base<ScenarioPoint>, _scenarioId, m_interactivObjectName, m_interactivObjectType)
DESCRIBE(FireplacePoint, Base<InteractivObjectPoint>, m_isBurning, m_respawnTime, m_interactCooldown)
DESCRIBE(LootPoint, Base<InteractivObjectPoint>, _lootType, SilverCount, GoldCount, Materials, Runes)
DESCRIBE(CharacterEffectItem, Base<engine::Asset>, _characterEffectType, _characterEffectJson)
DESCRIBE(ThorHammerPoint, Base<InteractivObjectPoint>, _characterEffectItems, _cooldownTime)
DESCRIBE(SimpleBreakablePoint, Base<engine::Component>)
DESCRIBE(WayPoints, Base<engine::Component>, m_wayPoints)
DESCRIBE(PointOfInterest, Base<engine::Component>)

ZR_Core::SyncData::DrakarRespawnData DrakarPoint::ToRespawnData() const {
    ZR_Core::SyncData::DrakarRespawnData data;
    data.UID = NoUID;
    data.CurrHealth = -1; // full health
    data.Position = ScenePosition();
    data.Rotation = SceneRotation();
    data.AccountID = AccountID;
    data.DrakkarHeadType = DrakkarHeadType;
    data.DrakkarHeadLevel = DrakkarHeadLevel;
    return data;
}

// ---- Interactive objects

base::Ref<InteractiveObjectRespawnData> InteractivObjectPoint::ToRespawnData() const {
    // The real type of this object must match the cast in Fill, which runs last and so could also
    // replace a shared value.
    const auto data = MakeRespawnData();
    data->UID = UID;
    data->IsSynced = IsSynced;
    data->Position = ScenePosition();
    data->Rotation = SceneRotation();
    data->ScenarioInteractivePointId = _scenarioId;
    data->Name = m_interactivObjectName;
    data->InteractiveType = m_interactivObjectType;
    Fill(*data);
    return data;
}

base::Ref<InteractiveObjectRespawnData> FireplacePoint::MakeRespawnData() const {
    // Fixes the type in code, so the cast in Fill holds whatever type the designer entered for the
    // point.
    return base::Make<FireplaceRespawnData>();
}
void FireplacePoint::Fill(InteractiveObjectRespawnData& data) const {
    auto& fireplace = dynamic_cast<FireplaceRespawnData&>(data);
    fireplace.IsBurning = m_isBurning;
    fireplace.RespawnTime = m_respawnTime;
}

void LootPoint::Fill(InteractiveObjectRespawnData& data) const {
    // MakeRespawnData isn't overridden here, so the object's type follows from
    // m_interactivObjectType. If that doesn't yield loot data, this cast throws std::bad_cast.
    auto& loot = dynamic_cast<LootRespawnData&>(data);
    loot.LootType = _lootType;
    loot.SilverCount = SilverCount;
    loot.GoldCount = GoldCount;
    loot.Materials = Materials;
    loot.Runes = Runes;
}

base::Ref<ZR_Core::EffectBalanceDesc> CharacterEffectItem::BalanceDesc() const {
    // Created on first use and then shared: hammers that list the same item get the same object,
    // so changing it through one affects them all.
    if (_balanceDesc) return _balanceDesc;
    _balanceDesc = ZR_Core::CreateEffectBalanceDesc(_characterEffectType);
    if (!_characterEffectJson.empty()) base::Populate(_balanceDesc->AsRecord(), _characterEffectJson, {});
    return _balanceDesc;
}

void ThorHammerPoint::Fill(InteractiveObjectRespawnData& data) const {
    auto& hammer = dynamic_cast<ThorHammerRespawnData&>(data);
    for (const auto& item : _characterEffectItems) hammer.CharacterEffects.Add(item->BalanceDesc());
    hammer.CooldownTime = _cooldownTime;
}

// ---- Scenery

void SimpleBreakablePoint::SetBroken(bool isBroken) {
    // Setting the current state again does nothing. From false to true, exchange returns false,
    // which differs from true, so the change goes on with m_isBroken already updated for
    // listeners.
    if (std::exchange(m_isBroken, isBroken) == isBroken) return;
    if (const auto collider = GetObject().Get<engine::Collider>(); isBroken && collider) collider->SetOn(false);
    EventIsBrokenChanged.SafeInvoke(isBroken);
}

void SimpleBreakablePoint::Break() {
    SetBroken(true);
    // Raised on every call, even if the object was broken before, and after EventIsBrokenChanged.
    EventBreak.SafeInvoke();
}

void SimpleBreakablePoint::OnTriggerEnter(engine::Collider& other) {
    if (Vevozu::Engine::PhysicCharactersController::CharacterOf(other)) Break();
}

namespace Vevozu::Engine {

DESCRIBE(RobBuildingSettings, Base<engine::Component>, _id, _buildingType, _allowKeyGeneration, _door, _wayPoint,
         _spawnPoint, _guardSpawnCooldown)

RobBuildingPoint::RobBuildingPoint(RobBuildingSettings& settings)
    : Settings(settings), m_name(settings.GetObject().Name()), m_position(settings.GetObject().Position()),
      m_wayPointPosition(settings.WayPoint().Position()), m_spawnNpcPosition(settings.SpawnPoint().Position()),
      m_rotation(settings.GetObject().Rotation()), m_wayPointRotation(settings.WayPoint().Rotation()),
      m_spawnNpcRotation(settings.SpawnPoint().Rotation()) {}

}
