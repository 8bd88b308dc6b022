#include "engine/render/TerrainPart.h"

#include "base/Describe.h"
#include "engine/render/DrawList.h"
#include "engine/render/Terrain.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(TerrainPart, Base<MeshRenderer>, Kind, Simple, Error)

float TerrainPart::Reach() const {
    const Terrain* const terrain = Terrain::Active();
    if (!terrain || Kind == TerrainPartKind::Ground) return MeshRenderer::Reach();
    if (Kind == TerrainPartKind::Trees) return terrain->TreeDistance;
    return terrain->HasDetails ? terrain->DetailDistance : -1;
}

void TerrainPart::Draw(DrawList& list) const {
    if (!Mesh) return;
    list.AddBone(GetObject().ToWorld());
    DrawWith(list, IsSimpleIn(list) ? *Simple : *Mesh, list.Bones().size() - 1);
}

/// What throws shadows has its full form.
bool TerrainPart::IsSimpleIn(const DrawList& list) const {
    const Terrain* const terrain = Terrain::Active();
    const DrawList::Pixels& pixels = list.PixelsOfPicture();
    if (!terrain || !Simple || pixels.Size == 0) return false;
    const Vector3f nearest = Box().ClosestPoint(pixels.Eye);
    if (Kind == TerrainPartKind::Trees) return Vector3f::Distance(nearest, pixels.Eye) > terrain->TreeBillboardDistance;
    return Error < terrain->PixelError * pixels.SizeAt(nearest);
}

}
