#pragma once

#include "engine/navigation/Navigation.h"

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshQuery.h>
#include <recastnavigation/DetourTileCache.h>

namespace engine {

/// The geometry of the ground.
struct Ground {
    std::vector<Vector3f> Vertices;
    std::vector<int32_t> Triangles; // three vertex indices each
    std::vector<uint8_t> Areas;     // one per triangle
    /// See NavigationLink.
    struct Link {
        Vector3f Start, End;
        float Radius;
        bool IsBidirectional;
        uint8_t Area;
    };
    std::vector<Link> Links;
};

/// The size of the characters, and the highest step and the steepest slope that they can climb.
struct Walker {
    float Radius, Height, Climb, Slope;
};

/// The walkable polygons, in tiles that are updated when obstacles change.
class NavigationMesh {
public:
    NavigationMesh(const Ground& ground, const Walker& walker);
    ~NavigationMesh();

    const dtNavMesh& Polygons() const { return *m_mesh; }
    dtNavMeshQuery& Query() const { return *m_query; }
    static dtQueryFilter FilterFor(AreaMask areas);

    struct MeshPoint {
        dtPolyRef Polygon = 0;
        Vector3f Point;
    };
    /// Returns the nearest walkable point, or nullopt if there is none within that distance.
    std::optional<MeshPoint> FindPoint(Vector3f near, float maxDistance, const dtQueryFilter& filter) const;

    /// Returns a number for RemoveObstacle. Both functions take effect immediately.
    uint32_t AddObstacle(Vector3f center, Vector3f size, float degrees);
    void RemoveObstacle(uint32_t number);
    /// Incremented with each change.
    uint32_t Version() const noexcept { return m_version; }

private:
    struct Copier;
    struct Process;
    void AddTiles(const Ground& ground, const Walker& walker, int x, int z);
    void Refresh();

    template <class T> using Owned = std::unique_ptr<T, void (*)(T*)>;
    std::unique_ptr<dtTileCacheAlloc> m_memory;
    std::unique_ptr<Copier> m_copier;
    std::unique_ptr<Process> m_process;
    Owned<dtNavMesh> m_mesh;
    Owned<dtTileCache> m_tiles;
    Owned<dtNavMeshQuery> m_query;
    Vector3f m_origin;
    uint32_t m_version = 0;
};

inline const float* ToDetour(const Vector3f& v) { return &v.X; }
inline Vector3f FromDetour(const float* v) { return {v[0], v[1], v[2]}; }

}
