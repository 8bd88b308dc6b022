/*
 * Moves a capsule with the size of a hero through each arena and compares where it ends up with
 * the arena's design. Push looks for bodies that get through walls or onto obstacles, the second
 * test for places where a body gets stuck, and the third for places that can be walked to but lie
 * too far from any path. The design tells where walls, ground and free space are, while
 * CapsuleMover meets the loaded scene. Bodies are placed with SetPosition, which may put them
 * anywhere, and only Move is under test.
 */
#include "battles/LoadedArena.h"
#include "engine/physics/CapsuleMover.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"

#include <fmt/format.h>

namespace {

using engine::CapsuleMover;
using ZR_Core::World::ArenaPoint;

/// A hero's body that is pushed around, as in the long frames of a slow machine.
struct WallsTest : LoadedArena {
    static CapsuleMover& AddBody() {
        engine::SceneObject& object = engine::Scene::Create("hero");
        object.SetLayer(engine::Layers::Number("ControllerCharacter"));
        auto& body = object.Add<CapsuleMover>();
        // Half of the height of 1.8, so the position of the object is at its feet and can be set
        // to a point on the ground.
        body.SetCenter({0, 0.9f, 0});
        body.SetRadius(0.35f);
        body.SetHeight(1.8f);
        body.StepHeight = 0.4f;
        body.SlopeLimit = 50;
        return body;
    }
    // The sign of a cross product tells the side, seen along the line with X to the right. From
    // (0, 0) to (0, 1), the point (-1, 0) gives 0 > -1, so it is left. Points on the line don't
    // count as left.
    static bool IsLeft(ArenaPoint from, ArenaPoint to, ArenaPoint point) {
        return (to.X - from.X) * (point.Z - from.Z) > (to.Z - from.Z) * (point.X - from.X);
    }
    bool IsWallBetween(ArenaPoint a, ArenaPoint b) const {
        for (const auto& wall : Design.Walls)
            for (size_t i = 1; i < wall.Points.size(); ++i) {
                const ArenaPoint from = wall.Points[i - 1], to = wall.Points[i];
                // Two segments cross if the ends of each lie on different sides of the other.
                // Testing one direction alone would also report walls that merely point towards
                // the body's way.
                if (IsLeft(from, to, a) != IsLeft(from, to, b) && IsLeft(a, b, from) != IsLeft(a, b, to)) return true;
            }
        return false;
    }
    /// Pushes the body repeatedly in the same direction. It must stay in the area that it could have reached on foot.
    void Push(CapsuleMover& body, ArenaPoint start, Vector3f by) const {
        engine::SceneObject& object = body.GetObject();
        object.SetPosition(Design.OnGround(start));
        // The way is checked push by push, because a straight line from the start could cross a
        // wall that the body has walked around.
        Vector3f before = object.Position();
        for (int i = 0; i < 16; ++i) {
            body.Move(by + Vector3f(0, -0.2f, 0));
            const Vector3f now = object.Position();
            const ArenaPoint at{now.X, now.Z};
            // Height is a fault only if the body has risen in this push and is now more than 1.5
            // above the ground. Slopes and steps are thus allowed, and so is falling.
            const char* const fault = IsWallBetween({before.X, before.Z}, at)                      ? "through a wall"
                                      : now.Y > std::max(before.Y, Design.GroundHeight(at) + 1.5f) ? "up something"
                                                                                                   : nullptr;
            if (fault) {
                ADD_FAILURE() << "From " << Design.OnGround(start).ToString() << " by " << by.ToString() << " to "
                              << now.ToString() << ", " << fault;
                // One report is enough, as further pushes would start from a place where the body
                // shouldn't be.
                return;
            }
            before = now;
        }
    }
};

/// A battle host may place a character slightly inside an obstacle.
TEST_P(WallsTest, StopCharactersThatArePushedAgainstThem) {
    constexpr float MaxDepth = 0.2f, Grid = 1.3f;
    CapsuleMover& body = AddBody();
    // Each column of the grid turns the four directions by another 45 degrees, so that walls are
    // hit straight as well as at an angle.
    float turn = 0;
    for (float x = -46; x < 46; x += Grid, turn += 45)
        for (float z = -16; z < 42; z += Grid) {
            // Keeps only places where the body of radius 0.35 overlaps something, but one of 0.35
            // - 0.2 = 0.15 would still fit.
            if (Design.IsFree({x, z}, body.Radius()) || !Design.IsFree({x, z}, body.Radius() - MaxDepth)) continue;
            for (int quarter = 0; quarter < 4; ++quarter) {
                const Quaternion direction = Quaternion::AngleAxis(turn + float(quarter) * 90, Vector3f::up);
                // Even quarters push by 2, farther than the body is wide, and odd ones by 0.3.
                Push(body, {x, z}, direction * Vector3f(0, 0, quarter % 2 ? 0.3f : 2));
            }
        }
}

/// The character steers slightly against the wall. Banners, barrels and towers next to the gate mustn't stop it either.
TEST_P(WallsTest, LeadCharactersAlongThemToTheGate) {
    constexpr float Begin = 4, Aside = 0.9f, Corner = 1, Step = 0.17f;
    CapsuleMover& body = AddBody();
    engine::SceneObject& object = body.GetObject();
    for (const auto& wall : Design.Walls) {
        auto points = wall.Points;
        // The character walks towards the middle of the arena.
        if (std::abs(points[0].X) < std::abs(points[points.size() - 1].X)) std::ranges::reverse(points);
        for (size_t i = 1; i < points.size(); ++i) {
            const Vector3f from(points[i - 1].X, 0, points[i - 1].Z), to(points[i].X, 0, points[i].Z);
            const Vector3f along = (to - from).normalized(), across(along.Z, 0, -along.X);
            // Inner corners needn't be reached, so the way ends 1 before them. The last segment
            // must be walked to its very end.
            const float end = (to - from).magnitude() - (i + 1 < points.size() ? Corner : 0);
            for (const float side : {-1.f, 1.f}) {
                const Vector3f start = from + along * Begin + across * (side * Aside);
                // The minus sign points from the chosen side back to the wall: 0.35 sideways for
                // each 1 ahead, scaled to a length of 0.17.
                const Vector3f step = (along - across * (side * 0.35f)).normalized() * Step;
                object.SetPosition(Design.OnGround({start.X, start.Z}));
                const auto getDistance = [&] { return Vector3f::Dot(object.Position() - from, along); };
                // The budget of twice the distance shrinks even when the body doesn't move, so a
                // stuck body ends the loop and fails below.
                for (float remaining = 2 * end; remaining > 0 && getDistance() < end; remaining -= Step)
                    body.Move(step + Vector3f(0, -0.2f, 0));
                EXPECT_GE(getDistance(), end) << "stuck at " << object.Position().ToString();
            }
        }
    }
}

/// Players mustn't be able to hide where no path leads: bots would run against the walls without ever reaching them.
TEST_P(WallsTest, HideNoPlayerFromBots) {
    constexpr float Grid = 0.25f, Reach = 1.25f; // of an attacker who stands on the path
    using GridCell = std::pair<int, int>;
    const auto toPosition = [&](GridCell cell) {
        return Design.OnGround({float(cell.first) * Grid, float(cell.second) * Grid});
    };
    CapsuleMover& body = AddBody();
    // Tries a single move between neighbouring cells. Only the horizontal distance to the goal
    // counts, and sliding aside by 0.05 or more is a failure.
    const auto canWalk = [&](GridCell from, GridCell to) {
        engine::SceneObject& object = body.GetObject();
        object.SetPosition(toPosition(from));
        body.Move(toPosition(to) - toPosition(from));
        return std::hypot(object.Position().X - toPosition(to).X, object.Position().Z - toPosition(to).Z) < 0.05f;
    };
    const Vector3f start = Settings->_respawnPoints[0]->Position();
    engine::NavigationPath path;
    // A point on the navigation mesh isn't enough: it must also be connected with the first
    // respawn point by a complete path.
    const auto isNearPath = [&](Vector3f position, float reach) {
        const auto nearest = engine::Navigation::NearestPoint(position, reach);
        return nearest && engine::Navigation::FindPath(start, *nearest, {}, path) &&
               path.Status == engine::PathStatus::Complete;
    };

    std::vector<GridCell> reachedCells;
    std::set<GridCell> cellsOffPath; // with enough room for a character, but no path
    for (int x = -200; x <= 200; ++x)
        for (int z = -120; z <= 190; ++z)
            if (const Vector3f position = toPosition({x, z}); Design.IsFree({position.X, position.Z}, body.Radius())) {
                if (isNearPath(position, Grid))
                    reachedCells.emplace_back(x, z);
                else
                    cellsOffPath.emplace(x, z);
            }
    std::string hidingPlaces;
    // Spreads from the cells on paths to those off them. A cell leaves the set when it is reached,
    // so it is visited once and the loop ends.
    while (!reachedCells.empty()) {
        const auto [x, z] = reachedCells.back();
        reachedCells.pop_back();
        for (const GridCell to : {GridCell{x - 1, z}, {x + 1, z}, {x, z - 1}, {x, z + 1}}) {
            // A cell that can't be entered from here stays in the set, since another neighbour may
            // still lead to it.
            if (!cellsOffPath.contains(to) || !canWalk({x, z}, to)) continue;
            cellsOffPath.erase(to);
            reachedCells.push_back(to);
            // Off the path by up to 1.25 is harmless, because an attacker reaches that far. The
            // search goes on from either kind of cell.
            if (!isNearPath(toPosition(to), Reach))
                hidingPlaces += fmt::format(" {:.2f},{:.2f}", toPosition(to).X, toPosition(to).Z);
        }
    }
    EXPECT_EQ(hidingPlaces, "");
}

IN_EACH_ARENA(WallsTest)

}
