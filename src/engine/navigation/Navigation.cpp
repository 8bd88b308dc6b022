#include "engine/navigation/Navigation.h"

#include "base/Describe.h"
#include "engine/navigation/NavigationWorld.h"
#include "engine/scene/Project.h"

namespace engine {

DESCRIBE(NavigationSurface, Base<Component>, Radius, Height, Climb, Slope, Layers)
DESCRIBE(NavigationArea, Base<Component>, Area)
DESCRIBE(NavigationObstacle, Base<Component>, Center, Size)
DESCRIBE(NavigationLink, Base<Component>, Start, End, IsBothWays, Radius, Area)

namespace {
constexpr int32_t MaxPolygons = 256, MaxCorners = 128;
/// The maximum distance from an object on the ground to the mesh, which is slightly imprecise.
constexpr float MaxDistanceToMesh = 1;

std::vector<float>& Costs() {
    static auto& costs = *new std::vector<float>([] {
        std::vector<float> designedCosts;
        for (const Project::Area& area : Project::Current().NavigationAreas) designedCosts.push_back(area.Cost);
        return designedCosts;
    }());
    return costs;
}
}

void NavigationPath::Clear() noexcept {
    Status = PathStatus::Invalid;
    Corners.Clear();
    Polygons.clear();
}

// ---- Areas

int32_t Navigation::AreaNumber(std::string_view name) {
    const auto& areas = Project::Current().NavigationAreas;
    const auto found = std::ranges::find(areas, name, &Project::Area::Name);
    return found == areas.end() ? -1 : int32_t(found - areas.begin());
}
float Navigation::AreaCost(int32_t area) { return area >= 0 && area < int32_t(Costs().size()) ? Costs()[area] : 1; }
void Navigation::SetAreaCost(int32_t area, float cost) {
    if (area < 0 || area >= int32_t(Costs().size())) throw base::ArgumentOutOfRangeException("area");
    Costs()[area] = std::max(cost, 1.f);
}

// ---- Paths

std::optional<Vector3f> Navigation::NearestPoint(Vector3f to, float maxDistance, AreaMask areas) {
    const NavigationMesh* mesh = NavigationWorld::Current().UpdatedMesh();
    const auto nearest = mesh ? mesh->FindPoint(to, maxDistance, mesh->FilterFor(areas)) : std::nullopt;
    return nearest ? std::optional(nearest->Point) : std::nullopt;
}

bool Navigation::FindPath(Vector3f from, Vector3f to, AreaMask areas, NavigationPath& path) {
    path.Clear();
    const NavigationMesh* mesh = NavigationWorld::Current().UpdatedMesh();
    if (!mesh) return false;
    const dtQueryFilter filter = mesh->FilterFor(areas);
    const auto start = mesh->FindPoint(from, MaxDistanceToMesh, filter),
               end = mesh->FindPoint(to, MaxDistanceToMesh, filter);
    if (!start || !end) return false;
    path.Polygons.resize(MaxPolygons);
    int count = 0;
    const dtStatus status =
        mesh->Query().findPath(start->Polygon, end->Polygon, ToDetour(start->Point), ToDetour(end->Point), &filter,
                               path.Polygons.data(), &count, MaxPolygons);
    path.Polygons.resize(size_t(count));
    if (dtStatusFailed(status) || count == 0) return false;

    const bool isComplete = path.Polygons.back() == end->Polygon;
    Vector3f target = end->Point;
    if (!isComplete) mesh->Query().closestPointOnPoly(path.Polygons.back(), ToDetour(end->Point), &target.X, nullptr);
    std::array<Vector3f, MaxCorners> corners;
    int cornerCount = 0;
    mesh->Query().findStraightPath(ToDetour(start->Point), ToDetour(target), path.Polygons.data(), count, &corners[0].X,
                                   nullptr, nullptr, &cornerCount, MaxCorners);
    for (int i = 0; i < cornerCount; ++i) path.Corners.Add(corners[i]);
    path.Status = isComplete ? PathStatus::Complete : PathStatus::Partial;
    return true;
}

std::optional<Vector3f> Navigation::FindBlock(Vector3f from, Vector3f to, AreaMask areas) {
    const NavigationMesh* mesh = NavigationWorld::Current().UpdatedMesh();
    if (!mesh) return from;
    const dtQueryFilter filter = mesh->FilterFor(areas);
    const auto start = mesh->FindPoint(from, MaxDistanceToMesh, filter);
    if (!start) return from;
    dtRaycastHit hit{};
    mesh->Query().raycast(start->Polygon, ToDetour(start->Point), ToDetour(to), &filter, 0, &hit);
    return hit.t >= 1 ? std::nullopt : std::optional(start->Point + (to - start->Point) * hit.t);
}

std::optional<Navigation::Edge> Navigation::ClosestEdge(Vector3f to, AreaMask areas) {
    const NavigationMesh* mesh = NavigationWorld::Current().UpdatedMesh();
    if (!mesh) return {};
    const dtQueryFilter filter = mesh->FilterFor(areas);
    const auto start = mesh->FindPoint(to, MaxDistanceToMesh, filter);
    if (!start) return {};
    Edge edge{};
    Vector3f normal;
    const dtStatus status = mesh->Query().findDistanceToWall(start->Polygon, ToDetour(start->Point), AnyDistance,
                                                             &filter, &edge.Distance, &edge.Point.X, &normal.X);
    return dtStatusSucceed(status) ? std::optional(edge) : std::nullopt;
}

// ---- Components

void NavigationSurface::Rebuild() { NavigationWorld::Current().SetSurface(*this); }
void NavigationSurface::OnEngineDisabled() { NavigationWorld::Current().Remove(*this); }
void NavigationObstacle::OnEngineEnabled() { NavigationWorld::Current().Add(*this); }
void NavigationObstacle::OnEngineDisabled() { NavigationWorld::Current().Remove(*this); }
void NavigationLink::OnEngineEnabled() { NavigationWorld::Current().Add(*this); }
void NavigationLink::OnEngineDisabled() { NavigationWorld::Current().Remove(*this); }

}
