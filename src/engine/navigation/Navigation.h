#pragma once

#include "base/Enum.h"
#include "core/collections/BXList.h"
#include "engine/scene/SceneObject.h"

#include <span>

namespace engine {

ENUM(PathStatus, int32_t, Complete, Partial, Invalid)

/// A path over the ground. A partial path ends as close to the target as possible.
struct NavigationPath {
    PathStatus Status = PathStatus::Invalid;
    BXList<Vector3f> Corners; // including start and end
    std::vector<uint32_t> Polygons;

    void Clear() noexcept;
};

/// A set of areas, by number.
struct AreaMask {
    uint32_t Bits = ~0u;
    bool Has(int32_t area) const noexcept { return Bits >> area & 1; }
};

/// Pathfinding. The navigation mesh is built from the colliders of the scene's NavigationSurface; without a surface,
/// there are no paths. Main thread only.
struct Navigation {
    static constexpr float AnyDistance = 500; ///< in practice, no limit

    static std::optional<Vector3f> NearestPoint(Vector3f to, float maxDistance, AreaMask areas = {});
    /// Returns false if there is no path at all. Reusing `path` also reuses its memory.
    static bool FindPath(Vector3f from, Vector3f to, AreaMask areas, NavigationPath& path);
    /// Returns the point where a straight walk is blocked, or nullopt if it isn't.
    static std::optional<Vector3f> FindBlock(Vector3f from, Vector3f to, AreaMask areas = {});
    struct Edge {
        Vector3f Point;
        float Distance;
    };
    static std::optional<Edge> ClosestEdge(Vector3f to, AreaMask areas = {});

    /// The index of an area in the project's list, or -1 if the name is unknown.
    static int32_t AreaNumber(std::string_view name);
    /// The factor by which an area lengthens paths through it.
    static float AreaCost(int32_t area);
    static void SetAreaCost(int32_t area, float cost);
};

/// The ground of a scene: all static colliders on certain layers.
class NavigationSurface : public Component {
public:
    // The dimensions and abilities of the agents.
    float Radius = 0.4f, Height = 1.8f, Climb = 0.35f, Slope = 45;
    BXList<std::string> Layers{"Default", "Terrain", "Location"};
    /// Call it after changing the colliders. The mesh is then built again when it is next used.
    void Rebuild();
    RECORD(NavigationSurface)

private:
    void OnEngineEnabled() final { Rebuild(); }
    void OnEngineDisabled() final;
};

/// Assigns an area to the colliders of its object and the object's children.
class NavigationArea : public Component {
public:
    std::string Area = "NotWalkable";
    RECORD(NavigationArea)
};

/// A box that blocks paths while it is enabled.
class NavigationObstacle : public Component {
public:
    Vector3f Center, Size{1, 1, 1};
    RECORD(NavigationObstacle)

private:
    friend class NavigationWorld;
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
    uint32_t m_number = 0; // its number in the mesh; 0: not added
    uint32_t m_transformVersion = 0;
};

/// Connects two points that have no walkable ground between them.
class NavigationLink : public Component {
public:
    Handle<SceneObject> Start, End;
    bool IsBothWays = true;
    float Radius = 0.6f;
    std::string Area = "Jump";
    RECORD(NavigationLink)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
};

}
