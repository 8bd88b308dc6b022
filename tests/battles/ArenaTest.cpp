#include "arena/bridge/SceneController.h"
#include "battles/LoadedArena.h"

namespace Vevozu::Engine {
namespace {

struct ArenaTest : LoadedArena {
    /// True if there is a path from the first player's spawn point. The gates don't exist yet.
    bool HasWayTo(Vector3f place) const {
        engine::NavigationPath path;
        engine::Navigation::FindPath(Settings->_respawnPoints[0]->Position(), place, {}, path);
        return path.Status == engine::PathStatus::Complete;
    }
    void ExpectWayTo(const std::string& name, Vector3f place) const {
        const auto ground = engine::Navigation::NearestPoint(place, 1);
        if (!ground) {
            ADD_FAILURE() << name << " at " << place.ToString() << " is nowhere that one could go";
            return;
        }
        EXPECT_TRUE(HasWayTo(*ground)) << name << " at " << place.ToString();
    }
    template <class T> void ExpectWaysTo(const BXList<engine::Handle<T>>& points) const {
        for (const auto& point : points) ExpectWayTo(point->Name(), point->GetObject().Position());
    }
};

TEST_P(ArenaTest, HasAllPointsOfItsList) {
    ASSERT_TRUE(Settings);
    const auto expectAll = [](const auto& points, const auto& listed) {
        ASSERT_EQ(points.Count(), listed.Count());
        for (int32_t i = 0; i < points.Count(); ++i) {
            EXPECT_EQ(points[i]->GetObject().Name(), listed[i].Name);
            const Vector3f place = points[i]->GetObject().Position();
            EXPECT_EQ(Vector3f(place.X, 0, place.Z), Vector3f(listed[i].At.X, 0, listed[i].At.Z));
        }
    };
    expectAll(Settings->_robBuildings, List.Houses);
    expectAll(Settings->_drakkarPoints, List.Drakkars);
    expectAll(Settings->_breakablePoints, List.Breakables);
    expectAll(Settings->_interactives, List.Interactives);
    EXPECT_EQ(Settings->_respawnPoints.Count(),
              List.PlayerPoints.Count() + List.Npcs.Count() + 2 * List.Defenders.Count());
    EXPECT_EQ(Settings->PatrolPoints.Count(), List.PointsOfInterest.Count());
    EXPECT_EQ(Settings->_simpleBreakables.Count(), List.Jars.Count());
    EXPECT_EQ(Settings->_controlPoints.Count(), List.ControlPoints.Count());
    for (int32_t i = 0; i < List.Houses.Count(); ++i) {
        const RobBuildingPoint house(*Settings->_robBuildings[i]);
        EXPECT_LT(Vector3f::Distance(house.WayPointPosition(), List.OnGround(List.Houses[i].WayPoint())), 0.01f);
        EXPECT_LT(Vector3f::Distance(house.SpawnNpcPosition(), List.OnGround(List.Houses[i].SpawnPoint())), 0.01f);
    }
}

TEST_P(ArenaTest, IsThereForEveryBattle) {
    EXPECT_EQ(Settings->_drakkarPoints.Count(), 6);
    for (const TeamType team : {TeamType::Team1, TeamType::Team2})
        EXPECT_TRUE(Settings->_respawnPoints.Exists([=](const auto& point) {
            return point->IsDefaultTutorialPoint() && point->Team() == team;
        })) << "nobody could come into a tutorial battle";
}

TEST_P(ArenaTest, LeadsEverywhere) {
    ExpectWaysTo(Settings->_respawnPoints);
    ExpectWaysTo(Settings->_patrolPoints);
    for (const auto& point : Settings->_interactives)
        if (point->InteractiveType() != InteractiveType::Keygate) ExpectWayTo(point->Name(), point->PlacePosition());
    for (const auto& house : Settings->_robBuildings)
        ExpectWayTo(house->engine::Component::Name(), house->WayPoint().Position());
    for (float x = -50; x <= 50; x += 2)
        for (float z = -30; z <= 50; z += 2)
            if (List.IsFree({x, z}, 1)) ExpectWayTo("The ground", List.OnGround({x, z}));
}

/// Characters in a closed area sleep until its gate opens, and can't be hit.
TEST_P(ArenaTest, LeadsToNobodyWhoSleeps) {
    std::vector<engine::SceneObject*> gates;
    const auto close = [&](const auto& gate) {
        engine::SceneObject& object = *gates.emplace_back(&engine::Scene::Create(gate.Name));
        object.SetPosition(List.OnGround(gate.At));
        object.SetRotation(Quaternion::AngleAxis(gate.Turn, Vector3f::up));
        object.Add<engine::NavigationObstacle>().Size = {12, 6, 0.6f}; // it may overlap the walls
    };
    for (const auto& breakable : List.Breakables)
        if (breakable.BreakableType == BreakableViewType::Gate) close(breakable);
    for (const auto& thing : List.Interactives)
        if (thing.InteractiveType == InteractiveType::Keygate) close(thing);

    const ZonesCollector& zones = *Settings->_zoneCollector;
    BattleZone awake = zones.ActiveZones();
    for (size_t open = 0;; ++open) {
        for (const auto& npc : List.Npcs) {
            const Vector3f place = List.OnGround(npc.At);
            if (HasWayTo(place)) EXPECT_TRUE(ContainsZone(awake, zones.GetZoneInPoint(place))) << npc.Name;
        }
        if (open == gates.size()) break;
        awake = awake | zones.GetZoneInPoint(gates[open]->Position());
        engine::Destroy(*gates[open]);
        App->Step(0.02);
    }
}

IN_EACH_ARENA(ArenaTest)

}
}
