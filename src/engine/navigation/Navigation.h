#pragma once

#include "base/Enum.h"
#include "core/collections/BXList.h"
#include "engine/scene/SceneObject.h"

#include <span>

namespace engine {

ENUM(PathStatus, int32_t, Complete, Partial, Invalid)

/// A way over the ground. A partial one ends as near to its target as it goes.
struct NavigationPath {
    PathStatus Status = PathStatus::Invalid;
    BXList<Vector3f> Corners; // with start and end
    std::vector<uint32_t> Polygons;

    void Clear() noexcept;
};

/// A set of areas, by number.
struct AreaMask {
    uint32_t Bits = ~0u;
    bool Has(int32_t area) const noexcept { return Bits >> area & 1; }
};

/// Asks where one can walk. The mesh for it is made of the colliders of the scene's NavigationSurface; without one
/// there is no way anywhere. Main thread only.
struct Navigation {
    static constexpr float Everywhere = 500;

    static std::optional<Vector3f> NearestPoint(Vector3f to, float maxDistance, AreaMask areas = {});
    /// False when it can't even begin. A path that is used again keeps its memory.
    static bool FindPath(Vector3f from, Vector3f to, AreaMask areas, NavigationPath& path);
    /// Where a straight walk is stopped. None when it isn't.
    static std::optional<Vector3f> FindBlock(Vector3f from, Vector3f to, AreaMask areas = {});
    struct Edge {
        Vector3f Point;
        float Distance;
    };
    static std::optional<Edge> ClosestEdge(Vector3f to, AreaMask areas = {});

    /// The place of an area in the project's list. -1 for an unknown name.
    static int32_t AreaNumber(std::string_view name);
    /// How much longer a way through an area counts than it is.
    static float AreaCost(int32_t area);
    static void SetAreaCost(int32_t area, float cost);
};

/// The ground of a scene: all fixed colliders of some layers.
class NavigationSurface : public Component {
public:
    // The measures of those who walk on it.
    float Radius = 0.4f, Height = 1.8f, Climb = 0.35f, Slope = 45;
    BXList<std::string> Layers{"Default", "Terrain", "Location"};
    /// After changes of its colliders. Otherwise it is made when somebody first asks for a way.
    void Rebuild();
    RECORD(NavigationSurface)

private:
    void OnEngineEnabled() final { Rebuild(); }
    void OnEngineDisabled() final;
};

/// Gives the colliders on its object and below an area of their own.
class NavigationArea : public Component {
public:
    std::string Area = "NotWalkable";
    RECORD(NavigationArea)
};

/// A box that nobody walks through while it is switched on.
class NavigationObstacle : public Component {
public:
    Vector3f Center, Size{1, 1, 1};
    RECORD(NavigationObstacle)

private:
    friend class NavigationWorld;
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
    uint32_t m_number = 0; // in the mesh; 0: not there
    uint32_t m_placeVersion = 0;
};

/// Leads from one place to another where there is no ground between.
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
