/*
 * Compares the loaded scene of an arena with the design it should follow, and checks where
 * characters can walk. Settings holds the points found in the scene, while Design holds the
 * expected ones. Path tests start at the first respawn point: without gates, everything must be
 * reachable, and with closed gates, only characters in active zones may be. The macro at the end
 * runs each test in the arenas.
 */
#include "arena/bridge/SceneController.h"
#include "battles/LoadedArena.h"

namespace Vevozu::Engine {
namespace {

struct ArenaTest : LoadedArena {
    /// True if there is a path from the first player's spawn point. There are no gates, unless the test adds them.
    bool HasPathTo(Vector3f position) const {
        engine::NavigationPath path;
        engine::Navigation::FindPath(Settings->_respawnPoints[0]->Position(), position, /*areas*/ {}, path);
        // A path that ends before its target has another status and counts as no path.
        return path.Status == engine::PathStatus::Complete;
    }
    void ExpectPathTo(const std::string& name, Vector3f position) const {
        // Points may lie slightly off the walkable ground, so the path leads to the nearest ground
        // within a distance of 1.
        const auto ground = engine::Navigation::NearestPoint(position, 1);
        if (!ground) {
            ADD_FAILURE() << name << " at " << position.ToString() << " can't be reached";
            return;
        }
        EXPECT_TRUE(HasPathTo(*ground)) << name << " at " << position.ToString();
    }
    template <class T> void ExpectPathsTo(const BXList<engine::Handle<T>>& points) const {
        for (const auto& point : points) ExpectPathTo(point->Name(), point->GetObject().Position());
    }
};

TEST_P(ArenaTest, HasAllPointsOfItsDesign) {
    // Stops the test here, since everything below dereferences Settings.
    ASSERT_TRUE(Settings);
    const auto expectAll = [](const auto& points, const auto& designed) {
        // A failed ASSERT only leaves this lambda. The loop then can't index past the end of a
        // shorter list, and the other lists are still compared.
        ASSERT_EQ(points.Count(), designed.Count());
        for (int32_t i = 0; i < points.Count(); ++i) {
            EXPECT_EQ(points[i]->GetObject().Name(), designed[i].Name);
            const Vector3f position = points[i]->GetObject().Position();
            // Heights are left out: only X and Z have to agree with the design.
            EXPECT_EQ(Vector3f(position.X, 0, position.Z), Vector3f(designed[i].At.X, 0, designed[i].At.Z));
        }
    };
    expectAll(Settings->_robBuildings, Design.Houses);
    expectAll(Settings->_drakkarPoints, Design.Drakkars);
    expectAll(Settings->_breakablePoints, Design.Breakables);
    expectAll(Settings->_interactives, Design.Interactives);
    // Either team may have to defend the village, so each place for a defender has two points.
    EXPECT_EQ(Settings->_respawnPoints.Count(),
              Design.PlayerPoints.Count() + Design.Npcs.Count() + 2 * Design.Defenders.Count());
    EXPECT_EQ(Settings->PatrolPoints.Count(), Design.PointsOfInterest.Count()); // the positions of _patrolPoints
    EXPECT_EQ(Settings->_simpleBreakables.Count(), Design.Jars.Count());
    EXPECT_EQ(Settings->_controlPoints.Count(), Design.ControlPoints.Count());
    for (int32_t i = 0; i < Design.Houses.Count(); ++i) {
        const RobBuildingPoint house(*Settings->_robBuildings[i]);
        EXPECT_LT(Vector3f::Distance(house.WayPointPosition(), Design.OnGround(Design.Houses[i].WayPoint())), 0.01f);
        EXPECT_LT(Vector3f::Distance(house.SpawnNpcPosition(), Design.OnGround(Design.Houses[i].SpawnPoint())), 0.01f);
    }
}

TEST_P(ArenaTest, HasPointsForEveryTypeOfBattle) {
    EXPECT_EQ(Settings->_drakkarPoints.Count(), 6) << "each player needs a ship";
    for (const TeamType team : {TeamType::Team1, TeamType::Team2})
        EXPECT_TRUE(Settings->_respawnPoints.Exists([=](const auto& point) {
            return point->IsDefaultTutorialPoint() && point->Team() == team;
        })) << "players couldn't spawn in a tutorial battle";
}

TEST_P(ArenaTest, HasPathsToAllPoints) {
    ExpectPathsTo(Settings->_respawnPoints);
    ExpectPathsTo(Settings->_patrolPoints);
    for (const auto& point : Settings->_interactives)
        if (point->InteractiveType() != InteractiveType::Keygate) ExpectPathTo(point->Name(), point->ScenePosition());
    for (const auto& house : Settings->_robBuildings)
        ExpectPathTo(house->engine::Component::Name(), house->WayPoint().Position());
    // Samples the ground in steps of 2, which makes 51 * 41 = 2091 places. Those without enough
    // free space around them are skipped.
    for (float x = -50; x <= 50; x += 2)
        for (float z = -30; z <= 50; z += 2)
            if (Design.IsFree({x, z}, 1)) ExpectPathTo("The ground", Design.OnGround({x, z}));
}

/// Characters in a closed area sleep until its gate opens, and can't be hit.
TEST_P(ArenaTest, HasNoPathToSleepingCharacters) {
    // Gates are opened in this order: first the breakable ones, then those with a key.
    std::vector<engine::SceneObject*> gates;
    const auto addClosedGate = [&](const auto& gate) {
        engine::SceneObject& object = *gates.emplace_back(&engine::Scene::Create(gate.Name));
        object.SetPosition(Design.OnGround(gate.At));
        object.SetRotation(Quaternion::AngleAxis(gate.Turn, Vector3f::up));
        object.Add<engine::NavigationObstacle>().Size = {12, 6, 0.6f}; // it may overlap the walls
    };
    for (const auto& breakable : Design.Breakables)
        if (breakable.BreakableType == BreakableViewType::Gate) addClosedGate(breakable);
    for (const auto& interactive : Design.Interactives)
        if (interactive.InteractiveType == InteractiveType::Keygate) addClosedGate(interactive);

    const ZonesCollector& zones = *Settings->_zoneCollector;
    BattleZone activeZones = zones.ActiveZones();
    // The loop has no condition because the characters must also be checked after the last gate
    // has opened. With two gates, there are three rounds.
    for (size_t openGates = 0;; ++openGates) {
        for (const auto& npc : Design.Npcs) {
            const Vector3f position = Design.OnGround(npc.At);
            // Works in one direction only: a reachable character must be in an active zone, but an
            // unreachable one may be in any zone.
            if (HasPathTo(position)) EXPECT_TRUE(ContainsZone(activeZones, zones.GetZoneInPoint(position))) << npc.Name;
        }
        if (openGates == gates.size()) break;
        // Zones add up, as opened gates stay open. The position must be read before the gate is
        // destroyed in the next line.
        activeZones = activeZones | zones.GetZoneInPoint(gates[openGates]->Position());
        engine::Destroy(*gates[openGates]);
        // Lets the engine process the removal of the obstacle before the next round searches for
        // paths.
        App->Step(0.02);
    }
}

IN_EACH_ARENA(ArenaTest)

}
}
