/*
 * Turns the ground's triangles into walkable polygons with Recast and Detour. The constructor
 * prepares a tile cache, a polygon mesh and a query, then goes through a grid of square tiles:
 * AddTiles voxelises the triangles of one square and stores a compact layer per storey in the
 * cache, from which the polygons are built. Obstacles change the cache, and Refresh rebuilds the
 * affected tiles and raises the version. Area numbers are shifted for the library, so the polygon
 * flags, the link flags and the query filters must agree on the same numbering.
 */
#include "engine/navigation/NavigationMesh.h"

#include "base/Errors.h"

#include <recastnavigation/DetourCommon.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/DetourTileCacheBuilder.h>
#include <recastnavigation/Recast.h>

namespace engine {

namespace {
// A tile is 48 cells of 0.2, so 9.6 units wide.
constexpr float CellSize = 0.2f, CellHeight = 0.1f;
constexpr int TileCells = 48;
constexpr int MaxLayers = 8; // on top of each other
constexpr int MaxObstacles = 512;

// The area that isn't walkable has number 1 in the list in project.json, but 0 in the library.
constexpr uint8_t NotWalkable = 1;
// Moves the numbers up by one to keep 0 free: area 0 becomes 1, area 1 becomes 0 and area 2
// becomes 3.
uint8_t ToLibrary(uint8_t area) { return area == NotWalkable ? 0 : uint8_t(area + 1); }

// Recast reports success as a bool and Detour as a status, so there is one overload for each.
void Check(bool isDone) {
    if (!isDone) throw base::InvalidOperationException("The ground is too large for a navigation mesh.");
}
void Check(dtStatus status) { Check(dtStatusSucceed(status)); }

template <class T> using Owned = std::unique_ptr<T, void (*)(T*)>;
}

/// Stores tiles uncompressed, since they are small.
struct NavigationMesh::Copier : dtTileCacheCompressor {
    int maxCompressedSize(const int size) override { return size; }
    dtStatus compress(const unsigned char* buffer, const int size, unsigned char* packed, const int,
                      int* packedSize) override {
        std::copy_n(buffer, size, packed);
        *packedSize = size;
        return DT_SUCCESS;
    }
    dtStatus decompress(const unsigned char* packed, const int packedSize, unsigned char* buffer, const int maxSize,
                        int* size) override {
        // The packed size is the real size here, so this one comparison is enough to protect the
        // buffer.
        if (packedSize > maxSize) return DT_FAILURE;
        std::copy_n(packed, packedSize, buffer);
        *size = packedSize;
        return DT_SUCCESS;
    }
};

/// Sets the flags of the polygons and adds the links to the tiles.
struct NavigationMesh::Process : dtTileCacheMeshProcess {
    // The library gets plain pointers to these arrays whenever it builds a tile, so they must live
    // as long as the tile cache and must not be resized after the constructor.
    std::vector<float> Verts, Radii;
    std::vector<unsigned char> Directions, Areas;
    std::vector<unsigned short> Flags;
    std::vector<unsigned int> Ids;

    explicit Process(const std::vector<Ground::Link>& links) {
        for (const Ground::Link& link : links) {
            // Each link takes six floats, the start before the end, but one entry in each of the
            // other arrays.
            for (const Vector3f end : {link.Start, link.End}) Verts.insert(Verts.end(), {end.X, end.Y, end.Z});
            Radii.push_back(link.Radius);
            Directions.push_back(link.IsBidirectional);
            Areas.push_back(ToLibrary(link.Area));
            // One bit per area with the project's number, as in FilterFor. 16 bits hold areas 0 to
            // 15.
            Flags.push_back(uint16_t(1 << link.Area));
            Ids.push_back(unsigned(Ids.size() + 1));
        }
    }
    void process(dtNavMeshCreateParams* params, unsigned char* areas, unsigned short* flags) override {
        // The areas hold the library's numbers here, so 1 is subtracted to get the project's bit:
        // library area 3 is project area 2 and gets flag 4.
        for (int i = 0; i < params->polyCount; ++i) flags[i] = uint16_t(1 << (areas[i] - 1));
        // Every tile is offered all links. Detour keeps a link in the tile that contains its
        // start.
        params->offMeshConVerts = Verts.data();
        params->offMeshConRad = Radii.data();
        params->offMeshConDir = Directions.data();
        params->offMeshConAreas = Areas.data();
        params->offMeshConFlags = Flags.data();
        params->offMeshConUserID = Ids.data();
        params->offMeshConCount = int(Radii.size());
    }
};

// The tile cache keeps raw pointers to the allocator, the copier and the process. They are
// declared before it in the class, so they are destroyed after it.
NavigationMesh::NavigationMesh(const Ground& ground, const Walker& walker)
    : m_memory(std::make_unique<dtTileCacheAlloc>()), m_copier(std::make_unique<Copier>()),
      m_process(std::make_unique<Process>(ground.Links)), m_mesh(dtAllocNavMesh(), &dtFreeNavMesh),
      m_tiles(dtAllocTileCache(), &dtFreeTileCache), m_query(dtAllocNavMeshQuery(), &dtFreeNavMeshQuery) {
    // Needs at least one vertex. The lowest corner of the bounds becomes the origin of the tile
    // grid.
    Vector3f min, max;
    rcCalcBounds(ToDetour(ground.Vertices[0]), int(ground.Vertices.size()), &min.X, &max.X);
    m_origin = min;
    const float side = TileCells * CellSize;
    // Rounded up, so that the last tiles cover the rest: 20 units need 3 columns of 9.6.
    const int columns = int(std::ceil((max.X - min.X) / side)), rows = int(std::ceil((max.Z - min.Z) / side));
    // Ground without any extent in X or Z gives 0 columns or rows, but the library still needs
    // room for tiles.
    const int tiles = std::max(columns * rows, 1) * MaxLayers;

    dtTileCacheParams cache{};
    std::copy_n(&min.X, 3, cache.orig);
    cache.cs = CellSize;
    cache.ch = CellHeight;
    cache.width = cache.height = TileCells;
    cache.walkableHeight = walker.Height;
    cache.walkableRadius = walker.Radius;
    cache.walkableClimb = walker.Climb;
    cache.maxSimplificationError = 1.3f;
    cache.maxTiles = tiles;
    cache.maxObstacles = MaxObstacles;
    Check(m_tiles->init(&cache, m_memory.get(), m_copier.get(), m_process.get()));

    dtNavMeshParams params{};
    std::copy_n(&min.X, 3, params.orig);
    params.tileWidth = params.tileHeight = side;
    // Tile numbers and polygon numbers share 22 bits.
    const int tileBits = std::min(int(std::bit_width(unsigned(tiles))), 14);
    // 9 squares with 8 layers make 72 tiles. They need 7 bits, which gives 128 tiles and leaves 15
    // bits, or 32768 polygons per tile. The limit of 14 bits leaves at least 256 polygons per
    // tile.
    params.maxTiles = 1 << tileBits;
    params.maxPolys = 1 << (22 - tileBits);
    Check(m_mesh->init(&params));
    // The number of search nodes, which limits how far one path search can spread.
    Check(m_query->init(m_mesh.get(), 2048));

    for (int z = 0; z < rows; ++z)
        for (int x = 0; x < columns; ++x) {
            AddTiles(ground, walker, x, z);
            // Must follow AddTiles, since it builds polygons from the layers that are in the cache
            // at this position.
            m_tiles->buildNavMeshTilesAt(x, z, m_mesh.get());
        }
}

NavigationMesh::~NavigationMesh() = default;

// ---- Tiles

namespace {
/// The ground in a square: the corners of each triangle and the number of its area, or 0 if it is too steep.
struct Patch {
    Vector3f Min, Max;
    std::vector<int> Triangles;
    std::vector<uint8_t> Areas;
};

Patch PatchOf(const Ground& ground, Vector3f corner, float side, float slope) {
    Patch patch{corner, corner + Vector3f(side, 0, side), {}, {}};
    auto& [min, max, triangles, areas] = patch;
    // The steeper a triangle, the smaller the Y of its normal: for a limit of 60 degrees it must
    // be above 0.5.
    const float minNormalY = std::cos(slope * std::numbers::pi_v<float> / 180);
    for (size_t i = 0; i < ground.Areas.size(); ++i) {
        const int32_t* corners = &ground.Triangles[i * 3];
        const Vector3f a = ground.Vertices[corners[0]], b = ground.Vertices[corners[1]],
                       c = ground.Vertices[corners[2]];
        // Compares bounding boxes, so a triangle that just passes near a corner is kept too. The
        // rasteriser clips it.
        if (std::max({a.X, b.X, c.X}) < min.X || std::min({a.X, b.X, c.X}) > max.X) continue;
        if (std::max({a.Z, b.Z, c.Z}) < min.Z || std::min({a.Z, b.Z, c.Z}) > max.Z) continue;
        triangles.insert(triangles.end(), corners, corners + 3);
        // Triangles that are too steep or face down stay in the patch with area 0, so that they
        // still block the way as solid ground.
        areas.push_back(Vector3f::Cross(b - a, c - a).normalized().Y > minNormalY ? ToLibrary(ground.Areas[i]) : 0);
        // The square starts flat at the height of the grid's origin and is stretched to contain
        // its triangles, since the heightfield cuts off what lies outside.
        min.Y = std::min({min.Y, a.Y, b.Y, c.Y});
        max.Y = std::max({max.Y, a.Y, b.Y, c.Y});
    }
    return patch;
}

// The library counts tiles in two dimensions, so its y is the z of the world. The cell counts fit
// into a byte because the border has already been removed from the layer.
dtTileCacheLayerHeader HeaderOf(const rcHeightfieldLayer& layer, int x, int z, int number) {
    dtTileCacheLayerHeader header{};
    header.magic = DT_TILECACHE_MAGIC;
    header.version = DT_TILECACHE_VERSION;
    header.tx = x;
    header.ty = z;
    header.tlayer = number;
    std::copy_n(layer.bmin, 3, header.bmin);
    std::copy_n(layer.bmax, 3, header.bmax);
    header.width = uint8_t(layer.width);
    header.height = uint8_t(layer.height);
    header.minx = uint8_t(layer.minx);
    header.maxx = uint8_t(layer.maxx);
    header.miny = uint8_t(layer.miny);
    header.maxy = uint8_t(layer.maxy);
    header.hmin = uint16_t(layer.hmin);
    header.hmax = uint16_t(layer.hmax);
    return header;
}
}

/// Adds one tile per storey.
void NavigationMesh::AddTiles(const Ground& ground, const Walker& walker, int x, int z) {
    rcContext context(false);
    // Radius and height are rounded up and the climb down, so that rounding doesn't open a way
    // that is too narrow, low or steep. A radius of 0.5 gives 3 cells and a border of 6.
    const int radius = int(std::ceil(walker.Radius / CellSize)), border = radius + 3;
    const int height = int(std::ceil(walker.Height / CellHeight)), climb = int(walker.Climb / CellHeight);
    const int cells = TileCells + border * 2;
    const float side = TileCells * CellSize, borderWidth = float(border) * CellSize;
    // The patch begins outside the tile by the width of the border. Without the neighbouring
    // ground, erosion would treat each tile edge as the end of the ground and leave gaps between
    // tiles.
    const Vector3f corner = m_origin + Vector3f(float(x) * side - borderWidth, 0, float(z) * side - borderWidth);
    const Patch patch = PatchOf(ground, corner, float(cells) * CellSize, walker.Slope);
    if (patch.Areas.empty()) return;

    const Owned<rcHeightfield> solid(rcAllocHeightfield(), &rcFreeHeightField);
    Check(rcCreateHeightfield(&context, *solid, cells, cells, &patch.Min.X, &patch.Max.X, CellSize, CellHeight));
    Check(rcRasterizeTriangles(&context, &ground.Vertices[0].X, int(ground.Vertices.size()), patch.Triangles.data(),
                               patch.Areas.data(), int(patch.Areas.size()), *solid, climb));
    // Makes low steps walkable first, so that the next two filters can still exclude those at
    // ledges or under low ceilings.
    rcFilterLowHangingWalkableObstacles(&context, climb, *solid);
    rcFilterLedgeSpans(&context, height, climb, *solid);
    rcFilterWalkableLowHeightSpans(&context, height, *solid);
    const Owned<rcCompactHeightfield> open(rcAllocCompactHeightfield(), &rcFreeCompactHeightfield);
    Check(rcBuildCompactHeightfield(&context, height, climb, *solid, *open));
    // Moves the edges inwards by the radius, so that a path can treat a character as a point.
    Check(rcErodeWalkableArea(&context, radius, *open));
    const Owned<rcHeightfieldLayerSet> layers(rcAllocHeightfieldLayerSet(), &rcFreeHeightfieldLayerSet);
    Check(rcBuildHeightfieldLayers(&context, *open, border, height, *layers));

    // Storeys above the limit are left out, since the mesh has no room reserved for them.
    for (int i = 0; i < std::min(layers->nlayers, MaxLayers); ++i) {
        const rcHeightfieldLayer& layer = layers->layers[i];
        dtTileCacheLayerHeader header = HeaderOf(layer, x, z, i);
        unsigned char* data = nullptr;
        int size = 0;
        Check(dtBuildTileCacheLayer(m_copier.get(), &header, layer.heights, layer.areas, layer.cons, &data, &size));
        // After success the cache owns the data and frees it. After a failure it still belongs to
        // this function.
        if (dtStatusFailed(m_tiles->addTile(data, size, DT_COMPRESSEDTILE_FREE_DATA, nullptr))) dtFree(data);
    }
}

// ---- Obstacles

/// The library can queue only a few changes, and updates one tile per call.
void NavigationMesh::Refresh() {
    // Runs until the queue is empty, so that callers see the finished polygons right after they
    // add or remove an obstacle.
    for (bool isUpToDate = false; !isUpToDate;) Check(m_tiles->update(0, m_mesh.get(), &isUpToDate));
    ++m_version;
}

uint32_t NavigationMesh::AddObstacle(Vector3f center, Vector3f size, float degrees) {
    const Vector3f halfSize = size * 0.5f;
    dtObstacleRef number = 0;
    const float radians = degrees * std::numbers::pi_v<float> / 180;
    // The library expects half sizes and radians. If it refuses the obstacle, for example because
    // all slots are in use, the result is 0 and the version stays the same.
    if (dtStatusFailed(m_tiles->addBoxObstacle(ToDetour(center), ToDetour(halfSize), radians, &number))) return 0;
    Refresh();
    return number;
}

void NavigationMesh::RemoveObstacle(uint32_t number) {
    // 0 means that there is no obstacle, so callers can pass a number that was never assigned.
    if (number == 0) return;
    m_tiles->removeObstacle(number);
    Refresh();
}

// ---- Queries

dtQueryFilter NavigationMesh::FilterFor(AreaMask areas) {
    dtQueryFilter filter;
    filter.setIncludeFlags(uint16_t(areas.Bits));
    constexpr int32_t Areas = 16;
    // Costs are stored under the library's numbers, so the cost of area 2 goes to 3. They are read
    // at this moment, and an existing filter keeps its old costs.
    for (int32_t area = 0; area < Areas; ++area) filter.setAreaCost(area + 1, Navigation::AreaCost(area));
    return filter;
}

/// Checks the distance again, since the library searches in a box, whose corners are farther away.
std::optional<NavigationMesh::MeshPoint> NavigationMesh::FindPoint(Vector3f near, float maxDistance,
                                                                   const dtQueryFilter& filter) const {
    const Vector3f extents(maxDistance, maxDistance, maxDistance);
    MeshPoint nearest;
    const dtStatus status =
        m_query->findNearestPoly(ToDetour(near), ToDetour(extents), &filter, &nearest.Polygon, &nearest.Point.X);
    // The search also succeeds when it finds nothing and then leaves the polygon at 0. With a
    // distance of 1, a point 0.9 away in both X and Z is inside the box, but 1.27 away and
    // therefore rejected.
    const bool isFound =
        dtStatusSucceed(status) && nearest.Polygon && Vector3f::Distance(near, nearest.Point) <= maxDistance;
    return isFound ? std::optional(nearest) : std::nullopt;
}

}
