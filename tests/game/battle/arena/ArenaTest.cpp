/*
 * Checks the arena files that the game uses, and then the geometry and error reporting of Arena
 * with small made-up data. The ArenaContent tests run once for each arena name at the end of the
 * suite, and each run loads its file into a new fixture. Their checks rely mostly on IsFree,
 * ZonesAt and FireAlarmLevel, so a mistake in those can look like a mistake in the content. Most
 * failures don't stop a test, so one run can list many misplaced objects.
 */
#include "game/battle/arena/Arena.h"

#include "TempFolder.h"
#include "base/File.h"
#include "base/Json.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

namespace ZR_Core::World {
namespace {

using testing::HasSubstr;

// Checks that the game's arenas have everything that a battle needs.
struct ArenaContent : testing::TestWithParam<const char*> {
    // The path is relative, so the tests must run in the folder that contains content. An unknown
    // member in the file makes Load throw here, before the body of the test starts.
    Arena arena = Arena::Load(fmt::format("content/arenas/{}.json", GetParam()));
    BXList<std::string> Names;

    void ExpectFree(const std::string& name, ArenaPoint at) {
        if (!arena.IsFree(at, 0.5f)) ADD_FAILURE() << name << " overlaps an obstacle";
    }
    // Names is shared by the calls, so a name must be unique across the lists and not just within
    // one.
    template <class T> void AddNames(const BXList<T>& objects) {
        for (const ArenaObject& object : objects) {
            EXPECT_FALSE(std::ranges::count(Names, object.Name)) << "several objects are named " << object.Name;
            Names.Add(object.Name);
        }
    }
    // An empty name means that there is no reference, which is valid.
    void ExpectNameExists(const std::string& name) {
        EXPECT_TRUE(name.empty() || std::ranges::count(Names, name)) << "nothing is named " << name;
    }
};

TEST_P(ArenaContent, HasUniqueNamesAndValidReferences) {
    // The names must be collected before the first lookup, because an object may refer to one from
    // a later list, such as an NPC that defends a breakable object.
    AddNames(arena.Houses);
    AddNames(arena.Drakkars);
    AddNames(arena.PlayerPoints);
    AddNames(arena.Npcs);
    AddNames(arena.Breakables);
    AddNames(arena.Interactives);
    // Routes aren't ArenaObjects, so AddNames can't take them.
    for (const ArenaRoute& route : arena.Routes) Names.Add(route.Name);
    for (const ArenaPlayerPoint& point : arena.PlayerPoints) ExpectNameExists(point.Drakkar);
    for (const ArenaNpc& npc : arena.Npcs) {
        ExpectNameExists(npc.Route);
        ExpectNameExists(npc.Owner);
        for (const std::string& name : npc.Defends) ExpectNameExists(name);
    }
}

TEST_P(ArenaContent, HasRoomWhereCharactersStandOrWalk) {
    for (const ArenaPlayerPoint& point : arena.PlayerPoints) {
        const float turn = point.Turn * std::numbers::pi_v<float> / 180;
        // Tests 30 positions, from 0 to 14.5 m along the direction in which the hero faces.
        for (float ahead = 0; ahead < 15; ahead += 0.5f) // characters start to run as soon as they have spawned
            ExpectFree(point.Name, {point.At.X + ahead * std::sin(turn), point.At.Z + ahead * std::cos(turn)});
    }
    for (const ArenaNpc& npc : arena.Npcs) ExpectFree(npc.Name, npc.At);
    // Keygates are left out, so they may stand closer to an obstacle than a character could.
    for (const ArenaInteractive& interactive : arena.Interactives)
        if (interactive.InteractiveType != InteractiveType::Keygate) ExpectFree(interactive.Name, interactive.At);
    // A gate isn't blocked by its own towers, because they begin 2.3 m from its centre.
    for (const ArenaBreakable& breakable : arena.Breakables) ExpectFree(breakable.Name, breakable.At);
    for (const ArenaHouse& house : arena.Houses) {
        // Both points are 1.4 m in front of the house, beyond the reach of its own walls, so a
        // failure points to some other obstacle or the edge of the field.
        ExpectFree(house.Name + ", way point", house.WayPoint());
        ExpectFree(house.Name + ", spawn point", house.SpawnPoint());
    }
    for (const ArenaRoute& route : arena.Routes)
        for (const ArenaPoint point : route.Points) ExpectFree(route.Name, point);
    for (const ArenaPoint point : arena.PointsOfInterest) ExpectFree("a point of interest", point);
    for (const ArenaPoint point : arena.ControlPoints) ExpectFree("a control point", point);
    for (const ArenaPoint point : arena.Defenders) ExpectFree("a defender", point);
}

TEST_P(ArenaContent, HasGatesAndSpawnPointsInTheirZones) {
    // The gate must stand inside the zone, while a point 1.5 m in front of it lies outside. The
    // zone's border therefore runs just before the gate, and its Turn must point out of the zone.
    const auto expectGate = [&](const ArenaObject& gate, BattleZone zone) {
        const float turn = gate.Turn * std::numbers::pi_v<float> / 180;
        const ArenaPoint inFront{gate.At.X + 1.5f * std::sin(turn), gate.At.Z + 1.5f * std::cos(turn)};
        EXPECT_TRUE(HasAnyFlag(arena.ZonesAt(gate.At), zone)) << gate.Name;
        EXPECT_FALSE(HasAnyFlag(arena.ZonesAt(inFront), zone)) << gate.Name << " faces away from approaching players";
    };
    for (const ArenaBreakable& breakable : arena.Breakables)
        if (breakable.BreakableType == BreakableViewType::Gate) expectGate(breakable, BattleZone::Village);
    for (const ArenaInteractive& interactive : arena.Interactives)
        if (interactive.InteractiveType == InteractiveType::Keygate) expectGate(interactive, BattleZone::Casern);
    for (const ArenaPlayerPoint& point : arena.PlayerPoints) {
        // Compares for equality, so a spawn point that also lies in another kind of zone fails.
        EXPECT_EQ(arena.ZonesAt(point.At), IsTeam1(point.Team) ? BattleZone::Team1 : BattleZone::Team2);
        // The alarm level of a torchbearer is 0 next to the enemy's ships, and 3 far away from them.
        EXPECT_EQ(arena.FireAlarmLevel(point.At, point.Team), 3);
        // The same place seen by the other team's torchbearer: a team spawns beside its own ships,
        // which are the enemy's target.
        EXPECT_EQ(arena.FireAlarmLevel(point.At, IsTeam1(point.Team) ? TeamType::Team2 : TeamType::Team1), 0);
    }
}

/// In battles for control points, ships are only decoration, but bots with a torch would burn them anyway.
TEST_P(ArenaContent, HasNoTorchesWhereNoShipCanBurn) {
    if (arena.ControlPoints.empty()) return;
    for (const ArenaInteractive& interactive : arena.Interactives)
        EXPECT_NE(interactive.InteractiveType, InteractiveType::Fireplace) << interactive.Name;
}

// The last argument names each test after its arena. GoogleTest accepts only letters, digits and
// underscores there, so the names of new arenas must keep to them.
INSTANTIATE_TEST_SUITE_P(All, ArenaContent,
                         testing::Values("breendalen", "lindisfarne", "trollheim", "paris", "nemeton"),
                         [](const auto& info) { return std::string(info.param); });

TEST(Arena, KnowsHeightsFreeSpaceAndDoors) {
    Arena arena;
    // The shore is slanted: at X = 0, halfway between its two points, the water's edge is at Z =
    // -15.
    arena.Ground = {.Shore = {{-10, -20}, {10, -10}},
                    .Heights = {{-5, -1}, {0, 0}, {10, 2}},
                    .Field = {{-10, -30}, {-10, 30}, {10, 30}, {10, -30}}};
    EXPECT_FLOAT_EQ(arena.GroundHeight({0, -10}), 1); // 5 m inland
    // Beyond the right end the shore stays at Z = -10, so this is 40 m inland, past the last
    // height. The next point is 79 m out in the water, before the first height.
    EXPECT_FLOAT_EQ(arena.GroundHeight({99, 30}), 2);
    EXPECT_FLOAT_EQ(arena.GroundHeight({-99, -99}), -1);

    ArenaHouse house;
    house.At = {0, 10};
    house.Turn = 90;
    house.Length = 6;
    house.Width = 2;
    // With a Turn of 90 the front faces right, so the door is half the length, 3 m, to the right
    // of the centre.
    EXPECT_EQ(arena.OnGround(house.Door()), Vector3f(3, 2, 10));
    // The right-hand side of someone who faces right is towards the water, so Z falls by 1.5 to
    // 8.5. X is 3 + 1.4.
    EXPECT_EQ(arena.OnGround(house.SpawnPoint()), Vector3f(4.4f, 2, 8.5f));
    arena.Houses.Add(house);
    // The front wall is at X = 3, which leaves 0.4 m here and 0.6 m in the next check, for a
    // radius of 0.5 m.
    EXPECT_FALSE(arena.IsFree({3.4f, 10}, 0.5f));
    EXPECT_TRUE(arena.IsFree({3.6f, 10}, 0.5f));
    // The turned house is only 2 m deep along Z, so its side wall is at Z = 11.
    EXPECT_TRUE(arena.IsFree({0, 11.6f}, 0.5f));
    EXPECT_FALSE(arena.IsFree({9.6f, 10}, 0.5f)); // too near to the edge of the field
    EXPECT_FALSE(arena.IsFree({11, 10}, 0.5f));   // outside the field
}

TEST(Arena, ReportsEachErrorInItsFile) {
    TempFolder folder;
    const auto path = folder / "arena.json";
    // Contains two unknown members at different depths. Finding both in one message shows that
    // Load doesn't stop at the first.
    base::WriteFile(path, base::AsBytes(R"({"Npcs":[{"Name":"a","Hieght":1}],"Gates":[]})"));
    try {
        Arena::Load(path);
        FAIL();
    } catch (const base::JsonException& error) {
        EXPECT_THAT(error.what(), testing::AllOf(HasSubstr("Npcs[0].Hieght"), HasSubstr("Gates")));
    }
}

}
}
