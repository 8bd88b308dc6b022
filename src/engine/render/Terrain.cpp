/*
 * Answers how high the ground is at a point, using the triangles in the first part of the
 * terrain's mesh. The first query sorts them into a square grid over X and Z, and later ones reuse
 * it, so that only the triangles of one cell need testing. Grid and tests work in the mesh's own
 * space; HeightAt converts the point on the way in and the height on the way out.
 */
#include "engine/render/Terrain.h"

#include "base/Describe.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(Terrain, Base<Component>, Mesh, TreeDistance, TreeBillboardDistance, DetailDistance, PixelError, HasDetails,
         WavingGrassAmount)

/// Returns the index of the cell that contains a position along one axis.
static int32_t CellOf(float position, float center, float extent, int32_t side) {
    // With a centre of 0, an extent of 100 and 64 cells, position 25 gives 125 / 200 = 0.625 and
    // thus cell 40. The upper edge would give 64 and is clamped to 63. A mesh without extent uses
    // cell 0.
    const float fraction = extent > 0 ? (position - center + extent) / (2 * extent) : 0;
    return int32_t(std::clamp(fraction * float(side), 0.0f, float(side - 1))); // the position may be outside the grid
}

// Enters each triangle in all cells that its bounding box touches. This may include cells that the
// triangle itself misses, but HeightAt tests exactly. The stored number is a position in the index
// list, not a vertex.
void Terrain::SortTriangles() const {
    m_cells.resize(size_t(Side) * Side);
    const Bounds& box = Mesh->Box();
    const std::vector<uint32_t>& corners = Mesh->Parts[0];
    for (uint32_t i = 0; i + 2 < corners.size(); i += 3) {
        Bounds around{Mesh->Vertices[corners[i]].Position, {}};
        around.Enclose(Mesh->Vertices[corners[i + 1]].Position);
        around.Enclose(Mesh->Vertices[corners[i + 2]].Position);
        const auto cell = [&](Vector3f position) {
            return std::pair(CellOf(position.X, box.Center.X, box.Extents.X, Side),
                             CellOf(position.Z, box.Center.Z, box.Extents.Z, Side));
        };
        const auto [left, near] = cell(around.Min());
        const auto [right, far] = cell(around.Max());
        for (int32_t z = near; z <= far; ++z)
            for (int32_t x = left; x <= right; ++x) m_cells[size_t(z) * Side + x].push_back(i);
    }
}

float Terrain::HeightAt(Vector3f point) const {
    const SceneObject& object = GetObject();
    if (!Mesh || Mesh->Parts.empty()) return object.Position().Y;
    if (m_cells.empty()) SortTriangles();
    const Vector3f localPoint = object.PointToLocal(point);
    const Bounds& box = Mesh->Box();
    const size_t cell = size_t(CellOf(localPoint.Z, box.Center.Z, box.Extents.Z, Side)) * Side +
                        CellOf(localPoint.X, box.Center.X, box.Extents.X, Side);
    // Triangles can lie above each other, for example at overhangs; the highest one wins.
    std::optional<float> highest;
    for (const uint32_t first : m_cells[cell]) {
        const auto corner = [&](uint32_t i) { return Mesh->Vertices[Mesh->Parts[0][first + i]].Position; };
        const Vector3f a = corner(0), b = corner(1), c = corner(2);
        // Twice the signed area of the triangle seen from above. It is 0 for vertical triangles,
        // which have no single height at a point. The sign cancels out in the divisions below, so
        // the winding doesn't matter.
        const float area = (b.X - a.X) * (c.Z - a.Z) - (c.X - a.X) * (b.Z - a.Z);
        if (area == 0) continue;
        // The weights of b and c; a gets the rest. For a = (0, 0), b = (4, 0), c = (0, 4) and the
        // point (1, 1), the area is 16 and both weights are 0.25. Heights of 0, 8 and 4 then give
        // 2 + 1 = 3.
        const float toB = ((localPoint.X - a.X) * (c.Z - a.Z) - (c.X - a.X) * (localPoint.Z - a.Z)) / area;
        const float toC = ((b.X - a.X) * (localPoint.Z - a.Z) - (localPoint.X - a.X) * (b.Z - a.Z)) / area;
        if (toB < 0 || toC < 0 || toB + toC > 1) continue;
        const float height = a.Y + (b.Y - a.Y) * toB + (c.Y - a.Y) * toC;
        if (!highest || height > *highest) highest = height;
    }
    // The whole point is transformed back, because the object's rotation and scale affect the
    // height as well.
    return highest ? object.PointToWorld({localPoint.X, *highest, localPoint.Z}).Y : object.Position().Y;
}

}
