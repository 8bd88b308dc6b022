/*
 * Answers where a point lies in the battle and how to get from one point to another. Init maps the
 * colliders of the zones to their zone entries, and a lookup casts a vertical ray and combines the
 * entries of the colliders it hits. The set of active zones only grows: a broken object or an
 * opened gate adds the zones at its position, and the characters are then told the whole set. Path
 * and obstacle queries use the navigation and physics of the engine and don't depend on the zones.
 */
#include "arena/scenario/ZonesCollector.h"

#include "app/utils/InitUtils.h"
#include "arena/scenario/ScenarioManager.h"
#include "base/Describe.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Keys.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/CharacterManager.h"

namespace Vevozu::Engine {

using BX::Core::Engine::InitUtils;

DESCRIBE(ZonesCollector::Zone, m_type, m_colliders)
DESCRIBE(ZonesCollector::FireZone, Team1AlarmLevel, Team2AlarmLevel, Colliders)
DESCRIBE(ZonesCollector, Base<engine::Component>, m_zones, m_fireZones)

static constexpr int32_t NoAlarm = 3; // outside all fire zones; lower levels are more urgent

/// Returns the level of the other team, whose ships the torchbearer threatens.
int32_t ZonesCollector::FireZone::GetAlarmLevel(TeamType torchbearerTeam) const {
    // With Team1AlarmLevel 0 and Team2AlarmLevel 2, a torchbearer of Team2 gets 0 and one of Team1
    // gets 2. Any other team gets NoAlarm.
    if (torchbearerTeam == TeamType::Team2) return Team1AlarmLevel;
    return torchbearerTeam == TeamType::Team1 ? Team2AlarmLevel : NoAlarm;
}

// The dictionaries keep pointers to the entries of m_zones and m_fireZones, so these lists must
// not change until DeInit has cleared the dictionaries.
void ZonesCollector::Init(Vevozu::Engine::ScenarioManager& scenarioManager) {
    InitUtils::ValidateInit(*this);
    _scenarioManager = &scenarioManager;
    for (const Zone& zone : m_zones) {
        // Zero is what GetZoneInPoint returns for a point outside all zones, so it can't stand for
        // a zone.
        if (zone.m_type == BattleZone{}) throw base::Exception("BattleZone 0 found");
        for (const auto& collider : zone.m_colliders) m_colliderZones.Add(collider, &zone);
    }
    for (const FireZone& zone : m_fireZones)
        for (const auto& collider : zone.Colliders) m_colliderFireZones.Add(collider, &zone);
    const ::BattleController& battle = *GameProgram().BattleController();
    battle.BreakableManager->StartObjectCollection(Method<&ZonesCollector::OnBreakableRegistered>(this),
                                                   Method<&ZonesCollector::OnBreakableDeregister>(this));
    battle.InteractivObjectManager->StartObjectCollection(Method<&ZonesCollector::OnInteractiveRegistered>(this),
                                                          Method<&ZonesCollector::OnInteractiveDeregister>(this));
}

// Uses the same pairs of callbacks as Init. The collections stop before the dictionaries are
// cleared, because a break or an opened gate looks up zones in them.
void ZonesCollector::DeInit() {
    InitUtils::ValidateDeInit(*this);
    const ::BattleController& battle = *GameProgram().BattleController();
    battle.BreakableManager->StopObjectCollection(Method<&ZonesCollector::OnBreakableRegistered>(this),
                                                  Method<&ZonesCollector::OnBreakableDeregister>(this));
    battle.InteractivObjectManager->StopObjectCollection(Method<&ZonesCollector::OnInteractiveRegistered>(this),
                                                         Method<&ZonesCollector::OnInteractiveDeregister>(this));
    m_colliderZones.Clear();
    m_colliderFireZones.Clear();
}

// ---- Zones

/// Casts a ray from high above, on the layer of the zones.
static std::span<const engine::RayHit> FindZoneHits(Vector3f point) {
    // The returned span points into this one buffer, so the next call overwrites it. Callers must
    // be done with the hits before they ask again.
    static std::array<engine::RayHit, 128> hits; // kept to reuse its memory
    static const auto layer = engine::LayerMask::Of({ZonesCollector::ZoneLayerName});
    // The height of the point is ignored. The ray starts at 1000 and is 1000 long, so it ends at
    // height 0, and a zone collider must reach into that range to be found.
    const int32_t count = engine::Physics::CastRayInto(
        {{point.X, ZonesCollector::ZoneMaxHeight, point.Z}, Vector3f::down, ZonesCollector::ZoneMaxHeight, layer},
        hits);
    return {hits.data(), size_t(count)};
}

// Overlapping zones are united: a point inside a Team1 and a Team2 collider gives both flags. The
// ray can also hit colliders of fire zones, hence the ContainsKey test.
BattleZone ZonesCollector::GetZoneInPoint(Vector3f position) const {
    BattleZone zones{};
    for (const engine::RayHit& hit : FindZoneHits(position))
        if (m_colliderZones.ContainsKey(hit.Collider)) zones = zones | m_colliderZones[hit.Collider]->m_type;
    return zones;
}

// The most urgent of the overlapping fire zones wins: levels 2 and 1 give 1. Since the search
// starts at NoAlarm, a point outside them gives 3.
int32_t ZonesCollector::GetFireAlarmLevel(Vector3f point, TeamType torchbearerTeam) const {
    int32_t level = NoAlarm;
    for (const engine::RayHit& hit : FindZoneHits(point))
        if (m_colliderFireZones.ContainsKey(hit.Collider))
            level = std::min(level, m_colliderFireZones[hit.Collider]->GetAlarmLevel(torchbearerTeam));
    return level;
}

// Zones are added and not removed, and characters get the united set rather than just the new
// zones. A position outside all zones passes zero, which leaves the set as it is but still
// notifies the characters.
void ZonesCollector::EnableZone(BattleZone zones) {
    m_activeZones = m_activeZones | zones;
    for (const auto& character : GameProgram().BattleController()->CharacterManager->Objects)
        character->EnableByZone(m_activeZones);
}

// When an object breaks or a gate opens, the zones at its position are enabled.

void ZonesCollector::OnBreakableRegistered(BreakableBase& breakable) {
    breakable.EventBreak += Method<&ZonesCollector::OnBreak>(this);
}
void ZonesCollector::OnBreakableDeregister(BreakableBase& breakable) {
    breakable.EventBreak -= Method<&ZonesCollector::OnBreak>(this);
}
void ZonesCollector::OnBreak(BreakableBase& breakable, const PunchInfo&) { ProcessZone(breakable.Position()); }
void ZonesCollector::OnInteractiveRegistered(InteractiveObject& object) {
    // Of the interactive objects, only gates matter here. The cast gives null for the others,
    // which are skipped on deregistration in the same way.
    if (auto* gate = dynamic_cast<KeyGate*>(&object)) gate->EventOpened += Method<&ZonesCollector::OnOpened>(this);
}
void ZonesCollector::OnInteractiveDeregister(InteractiveObject& object) {
    if (auto* gate = dynamic_cast<KeyGate*>(&object)) gate->EventOpened -= Method<&ZonesCollector::OnOpened>(this);
}
void ZonesCollector::OnOpened(KeyGate& gate) { ProcessZone(gate.Position()); }

// ---- Paths

BXList<Vector3f> ZonesCollector::PatrolPoints() const { return _scenarioManager->Settings->PatrolPoints; }

// When this returns false, distance is -1, so it must not be used as a length. The target is first
// moved to a navigable point near it, while the start is used as given.
bool ZonesCollector::LengthPathToTarget(Vector3f from, Vector3f to, float& distance) const {
    distance = -1;
    const auto target = engine::Navigation::NearestPoint(to, 1);
    static engine::NavigationPath path; // kept to reuse its memory, since bots call this all the time
    if (!target || !engine::Navigation::FindPath(from, *target, /*areas*/ {}, path)) return false;
    // A path that stops short of the target counts as no path.
    if (path.Status != engine::PathStatus::Complete) return false;
    constexpr int32_t MaxCorners = 20; // the rest of a longer path doesn't count
    distance = 0;
    // Corners (0,0,0), (3,0,0) and (3,0,4) add up to 3 + 4 = 7. With the limit of 20 corners, at
    // most 19 segments are added, so a path of 30 corners gives less than its full length. Fewer
    // than two corners give 0.
    for (int32_t i = 1; i < std::min(path.Corners.Count(), MaxCorners); ++i)
        distance += Vector3f::Distance(path.Corners[i - 1], path.Corners[i]);
    return true;
}

// Unlike LengthPathToTarget, this hands the target to the search without moving it to a navigable
// point first.
bool ZonesCollector::HasPath(Vector3f from, Vector3f to) const {
    static engine::NavigationPath path;
    return engine::Navigation::FindPath(from, to, /*areas*/ {}, path) && path.Status == engine::PathStatus::Complete;
}

// True means that something on these layers blocks the straight line between the points, not that
// the line is free.
bool ZonesCollector::HasLocationHit(Vector3f from, Vector3f to) const {
    static const auto layers = engine::LayerMask::Of({"Terrain", "Location", "InteractiveObjects", "Controller"});
    return engine::Physics::CastRay(engine::Physics::Cast::Between(from, to, layers)).has_value();
}

}
