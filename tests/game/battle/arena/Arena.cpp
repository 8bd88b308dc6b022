/*
 * Loads the layout of an arena from JSON and answers geometric questions about it: how high the
 * ground is, whether a character fits somewhere, and which zones cover a point. Load fills the
 * records through the DESCRIBE lists, and the queries then read those lists directly without
 * caching anything, so a test may also fill an Arena by hand. The helpers work on the flat X/Z
 * plane. Rotated objects are tested by turning the point into the object's own space, where the
 * box is no longer rotated.
 */
#include "game/battle/arena/Arena.h"

#include "base/Describe.h"
#include "base/File.h"
#include "base/RecordJson.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace ZR_Core::World {

DESCRIBE(ArenaPoint, X, Z)
DESCRIBE(ArenaWay, HalfWidth, Points)
DESCRIBE(ArenaYard, Radius, At)
DESCRIBE(ArenaGround, Shore, Heights, Field, Ways, Yards)
DESCRIBE(ArenaWall, Height, Points)
DESCRIBE(ArenaObject, Name, At, Height, Turn)
DESCRIBE(ArenaHouse, Base<ArenaObject>, Id, Length, Width, Look, BuildingType, AllowKeyGeneration, GuardSpawnCooldown)
DESCRIBE(ArenaDrakkar, Base<ArenaObject>, Team)
DESCRIBE(ArenaPlayerPoint, Base<ArenaObject>, Team, Drakkar, IsDefaultTutorialPoint)
DESCRIBE(ArenaNpc, Base<ArenaObject>, ViewType, UniqueBehaviourType, MaxPatrolRadius, CountPatrolPoints,
         MinDistBetweenPatrolPoints, Route, Owner, Defends)
DESCRIBE(ArenaRoute, Name, Points)
DESCRIBE(ArenaBreakable, Base<ArenaObject>, BreakableType, Look, Team, Durability, DestroyLevels)
DESCRIBE(ArenaInteractive, Base<ArenaObject>, InteractiveType, IsPrespawned, ScenarioId, IsBurning, RespawnTime,
         CooldownTime, LootType)
DESCRIBE(ArenaArea, Corners)
DESCRIBE(ArenaZone, Base<ArenaArea>, Type)
DESCRIBE(ArenaFireZone, Base<ArenaArea>, Team1AlarmLevel, Team2AlarmLevel)
DESCRIBE(ArenaProps::Place, X, Z, Turn)
DESCRIBE(ArenaProps, Kind, Radius, Team, Places)
DESCRIBE(Arena, Ground, Walls, Houses, Drakkars, PlayerPoints, Npcs, Routes, PointsOfInterest, Breakables, Jars,
         Interactives, Zones, FireZones, Props, ControlPoints, Defenders)

namespace {

/// Interpolates Z along points that are sorted by X. The line is level beyond its ends.
float InterpolateZ(const BXList<ArenaPoint>& line, float x) {
    // The comparison is strict, so from.X <= x < after->X holds below and the divisor is positive
    // even if two points share an X.
    const auto after = std::ranges::find_if(line, [x](ArenaPoint point) { return point.X > x; });
    // In an empty list, begin() equals end(), so this line must come before the one that reads the
    // last point.
    if (after == line.begin()) return line.empty() ? 0 : line[0].Z;
    if (after == line.end()) return line.Last().Z;
    const ArenaPoint from = *std::prev(after);
    // For the heights {0, 0} and {10, 2}, x = 5 gives 0 + 2 * 5 / 10 = 1.
    return from.Z + (after->Z - from.Z) * (x - from.X) / (after->X - from.X);
}

/// True if a horizontal ray from the point to the right crosses the outline an odd number of times.
bool IsInside(const BXList<ArenaPoint>& outline, ArenaPoint point) {
    bool isInside = false;
    for (size_t i = 0; i < outline.size(); ++i) {
        // The modulo joins the last corner to the first, so an outline doesn't repeat its first
        // corner.
        const ArenaPoint a = outline[i], b = outline[(i + 1) % outline.size()];
        // The first condition skips edges that don't cross the point's Z. It also keeps b.Z - a.Z
        // from being zero. A corner exactly at that Z counts as below the ray, so two edges that
        // meet there aren't counted twice by mistake.
        if ((a.Z > point.Z) != (b.Z > point.Z) && point.X < a.X + (b.X - a.X) * (point.Z - a.Z) / (b.Z - a.Z))
            isInside = !isInside;
    }
    return isInside;
}

// Measures to the nearest point of the segment, not of the endless line. From {0, 0} to {10, 0},
// the point {13, 4} has the fraction 1.3, which is clamped to 1, so the distance is hypot(3, 4) =
// 5. The two ends must differ, because their squared distance is the divisor.
float DistanceToLine(ArenaPoint from, ArenaPoint to, ArenaPoint point) {
    const float x = to.X - from.X, z = to.Z - from.Z;
    const float fraction = Mathf::Clamp01(((point.X - from.X) * x + (point.Z - from.Z) * z) / (x * x + z * z));
    return std::hypot(point.X - from.X - fraction * x, point.Z - from.Z - fraction * z);
}

// Treats the points as an open chain, so a caller with a closed outline must test the closing edge
// itself. With fewer than two points the result is the largest float, which means that nothing is
// near.
float DistanceToLines(const BXList<ArenaPoint>& points, ArenaPoint point) {
    float distance = std::numeric_limits<float>::max();
    for (size_t i = 1; i < points.size(); ++i)
        distance = std::min(distance, DistanceToLine(points[i - 1], points[i], point));
    return distance;
}

/// Returns the point relative to the object's centre, in metres to its right and to its front.
ArenaPoint ToObjectSpace(const ArenaObject& object, ArenaPoint point) {
    // This is the inverse of the rotation in ArenaHouse::InFront, and the two must stay in step.
    // With a Turn of 90, a point 1 m to the right on the map becomes {0, 1}, straight ahead of the
    // object.
    const float turn = object.Turn / Mathf::Rad2Deg, sin = Mathf::Sin(turn), cos = Mathf::Cos(turn);
    const float x = point.X - object.At.X, z = point.Z - object.At.Z;
    return {x * cos - z * sin, x * sin + z * cos};
}

/// True if the point is within `radius` of the box. The point is relative to the box's centre.
bool IsNear(ArenaPoint point, float width, float length, float radius) {
    // Each term is how far the point lies outside the box along one axis, and 0 within it. The
    // area around a corner is therefore round, not square.
    return std::hypot(std::max(std::abs(point.X) - width / 2, 0.0f), std::max(std::abs(point.Z) - length / 2, 0.0f)) <
           radius;
}

bool TouchesBox(const ArenaObject& object, float width, float length, ArenaPoint point, float radius) {
    return IsNear(ToObjectSpace(object, point), width, length, radius);
}

/// A gate has a tower on each side.
bool TouchesTower(const ArenaObject& gate, ArenaPoint point, float radius) {
    constexpr float TowerDistance = 3.5f, Width = 2.4f;
    const ArenaPoint relative = ToObjectSpace(gate, point);
    // Taking the absolute value folds both towers onto one. Each covers 2.3 to 4.7 m from the
    // gate's centre, which leaves a passage 4.6 m wide.
    return IsNear({std::abs(relative.X) - TowerDistance, relative.Z}, Width, Width, radius);
}

constexpr float WallHalfWidth = 0.5f, DrakkarWidth = 3.6f, DrakkarLength = 12;

// Collects mistakes instead of throwing at the first one, so that Load can list them together.
// Each starts on a new line below the file's path.
struct DesignErrors : base::IDesignFile {
    /// Never called, because arenas refer to their objects with plain strings.
    void ResolveReference(const base::ReferenceAccess&, void*, std::string_view) override {}
    void Report(std::string mistake) override { Text += "\n" + mistake; }
    std::string Text;
};

}

ArenaPoint ArenaHouse::InFront(float right, float forward) const {
    const float turn = Turn / Mathf::Rad2Deg, sin = Mathf::Sin(turn), cos = Mathf::Cos(turn);
    // Callers measure from the front wall, but At is the centre of the house.
    forward += Length / 2;
    return {At.X + right * cos + forward * sin, At.Z - right * sin + forward * cos};
}

Arena Arena::Load(const std::filesystem::path& path) {
    DesignErrors mistakes;
    Arena arena;
    base::Populate(arena, base::ReadTextFile(path), {.Design = &mistakes});
    // The check comes after Populate has gone through the whole text, so that one exception names
    // every reported mistake.
    if (!mistakes.Text.empty()) throw base::JsonException(path.string() + ":" + mistakes.Text);
    return arena;
}

float Arena::GroundHeight(ArenaPoint point) const {
    // The distance inland is measured along Z, not at a right angle to the shore. It then serves
    // as the X of the height profile.
    const float metresInland = point.Z - InterpolateZ(Ground.Shore, point.X);
    return InterpolateZ(Ground.Heights, metresInland);
}

bool Arena::IsFree(ArenaPoint point, float radius) const {
    const auto& field = Ground.Field;
    // IsInside must come first: it is false for an empty field, so Last() and field[0] are never
    // reached without points. The closing edge is tested separately because DistanceToLines leaves
    // it out.
    if (!IsInside(field, point) || DistanceToLines(field, point) < radius ||
        DistanceToLine(field.Last(), field[0], point) < radius)
        return false;
    for (const ArenaWall& wall : Walls)
        if (DistanceToLines(wall.Points, point) < WallHalfWidth + radius) return false;
    for (const ArenaHouse& house : Houses)
        if (TouchesBox(house, house.Width, house.Length, point, radius)) return false;
    for (const ArenaDrakkar& drakkar : Drakkars)
        if (TouchesBox(drakkar, DrakkarWidth, DrakkarLength, point, radius)) return false;
    for (const ArenaBreakable& breakable : Breakables)
        if (breakable.BreakableType == BreakableViewType::Gate && TouchesTower(breakable, point, radius)) return false;
    // Props are circles with one radius for the whole group, so the Turn of a place has no
    // influence.
    for (const ArenaProps& props : Props)
        for (const auto& place : props.Places)
            if (std::hypot(place.X - point.X, place.Z - point.Z) < props.Radius + radius) return false;
    return true;
}

BattleZone Arena::ZonesAt(ArenaPoint point) const {
    BattleZone zones{};
    // Zones may overlap, in which case their flags are combined. Outside all of them the result
    // has no flags.
    for (const ArenaZone& zone : Zones)
        if (IsInside(zone.Corners, point)) zones |= zone.Type;
    return zones;
}

int32_t Arena::FireAlarmLevel(ArenaPoint point, TeamType torchbearerTeam) const {
    int32_t level = 3; // outside all fire zones
    // Where fire zones overlap, the lowest level wins: a torchbearer of team 1 in two zones with a
    // Team2AlarmLevel of 2 and 0 gets 0.
    for (const ArenaFireZone& zone : FireZones) {
        if (!IsInside(zone.Corners, point)) continue;
        // A torch endangers the ships of the other team.
        if (IsTeam2(torchbearerTeam)) level = std::min(level, zone.Team1AlarmLevel);
        if (IsTeam1(torchbearerTeam)) level = std::min(level, zone.Team2AlarmLevel);
    }
    return level;
}

}
