#pragma once

#include "core/collections/BXDictionary.h"
#include "engine/physics/Collider.h"
#include "game/battle/session/SceneServices.h"

namespace Vevozu::Engine {

class ScenarioManager;

/// Finds the zone of a point in the battle, the active zones, and the paths and obstacles between points.
class ZonesCollector final : public engine::Component, public IMapZoneController {
public:
    static constexpr const char* ZoneLayerName = "BattleZone";
    static constexpr float ZoneMaxHeight = 1000;

    struct Zone {
        BattleZone m_type{};
        BXList<engine::Handle<engine::Collider>> m_colliders;
        RECORD(Zone)
    };
    /// How close an enemy with a torch in this zone is to the ships of each team: 0 is the closest.
    struct FireZone {
        int32_t Team1AlarmLevel = 0;
        int32_t Team2AlarmLevel = 0;
        BXList<engine::Handle<engine::Collider>> Colliders;
        int32_t GetAlarmLevel(TeamType torchbearerTeam) const;
        RECORD(FireZone)
    };

    /// Throws for a zone without a type, and for a collider in two zones.
    void Init(Vevozu::Engine::ScenarioManager& scenarioManager);
    void DeInit();

    const BXList<Zone>& Zones() const noexcept { return m_zones; }
    BXList<Vector3f> PatrolPoints() const override;
    BattleZone ActiveZones() const override { return m_activeZones; }
    BattleZone GetZoneInPoint(Vector3f position) const override;
    int32_t GetFireAlarmLevel(Vector3f point, TeamType torchbearerTeam) const override;
    /// Also activates the characters in the zones.
    void EnableZone(BattleZone zones) override;
    void ProcessZone(Vector3f position) { EnableZone(GetZoneInPoint(position)); }
    bool LengthPathToTarget(Vector3f from, Vector3f to, float& distance) const override;
    bool HasPath(Vector3f from, Vector3f to) const;
    bool HasLocationHit(Vector3f from, Vector3f to) const override;
    RECORD(ZonesCollector)

private:
    void OnBreakableRegistered(BreakableBase& breakable);
    void OnBreakableDeregister(BreakableBase& breakable);
    void OnBreak(BreakableBase& breakable, const PunchInfo& punch);
    void OnInteractiveRegistered(InteractiveObject& object);
    void OnInteractiveDeregister(InteractiveObject& object);
    void OnOpened(KeyGate& gate);

    BXList<Zone> m_zones;
    BXList<FireZone> m_fireZones;
    BXDictionary<engine::Handle<engine::Collider>, const Zone*> m_colliderZones;
    BXDictionary<engine::Handle<engine::Collider>, const FireZone*> m_colliderFireZones;
    BattleZone m_activeZones = BattleZone::Team1 | BattleZone::Team2;
    base::Ptr<Vevozu::Engine::ScenarioManager> _scenarioManager;
};

}
