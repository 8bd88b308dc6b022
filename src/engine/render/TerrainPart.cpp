/*
 * Draws a piece of ground, trees or details, and decides how far it is visible, whether it casts a
 * shadow and when its simple mesh is good enough. The limits come from the active Terrain; without
 * one, the reach is that of a MeshRenderer and the full mesh is drawn. The costly test of all
 * triangles against the sun is cached for one sun direction.
 */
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
    return terrain->HasDetails ? terrain->DetailDistance : -1; // -1: never drawn
}

/// Ground that faces the sun everywhere casts no shadow on anything, and the shadows of grass are too small to notice.
/// Leaving them out keeps the shadow maps fast.
bool TerrainPart::CastsShadow(Vector3f toSun) const {
    // The base class decides first, so the triangles are only examined for ground that could cast
    // a shadow.
    if (!MeshRenderer::CastsShadow(toSun)) return false;
    return Kind == TerrainPartKind::Ground ? !FacesSun(toSun) : Kind == TerrainPartKind::Trees;
}

// One triangle that faces away or is merely grazed by the light is enough for false. Only the sign
// of the product matters, so the transformed normal needn't have length 1.
static bool IsLitEverywhere(const Mesh& mesh, const Affine& toWorld, Vector3f toSun) {
    for (const std::vector<uint32_t>& part : mesh.Parts)
        for (size_t last = 2; last < part.size(); last += 3) // the last vertex holds the normal
            if (Vector3f::Dot(toWorld.Direction(mesh.Vertices[part[last]].Normal), toSun) <= 0) return false;
    return true;
}

bool TerrainPart::FacesSun(Vector3f toSun) const {
    // The sun's direction is the only key, so the result relies on the ground keeping its mesh and
    // rotation.
    if (!m_sunExposure || m_sunExposure->ToSun != toSun)
        m_sunExposure = {toSun, IsLitEverywhere(*Mesh, GetObject().ToWorld(), toSun)};
    return m_sunExposure->FacesSun;
}

void TerrainPart::Draw(DrawList& list) const {
    if (!Mesh) return;
    // The bone must be added first, since the next line uses the index of the last one.
    list.AddBone(GetObject().ToWorld());
    DrawWith(list, UsesSimpleMeshIn(list) ? *Simple : *Mesh, list.Bones().size() - 1);
}

bool TerrainPart::UsesSimpleMeshIn(const DrawList& list) const {
    const Terrain* const terrain = Terrain::Active();
    const DrawList::Pixels& pixels = list.PixelScale();
    // DrawWith may dereference Simple only because this returns false without it.
    if (!terrain || !Simple || pixels.Size == 0) return false;
    // The nearest point of the box decides, so a large part keeps its full mesh while any corner
    // of it is close.
    const Vector3f nearest = Box().ClosestPoint(pixels.Eye);
    if (Kind == TerrainPartKind::Trees) return Vector3f::Distance(nearest, pixels.Eye) > terrain->TreeBillboardDistance;
    // Compares the error with the size of the allowed pixels at that point. With a PixelError of 5
    // and 0.2 units per pixel, the limit is 1, and an Error of 0.5 passes; closer up, at 0.05 per
    // pixel, the limit is 0.25 and the full mesh is used.
    return Error < terrain->PixelError * pixels.SizeAt(nearest);
}

}
