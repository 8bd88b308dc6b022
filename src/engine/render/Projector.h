#pragma once

#include "engine/assets/Sprite.h"
#include "engine/render/Mesh.h"
#include "engine/render/Renderer.h"
#include "engine/render/Triangle.h"

namespace engine {

/// A decal: projects a sprite along the object's y axis, from above, onto the opaque meshes in a box around the object.
/// Used for stains, marks and paths. Its mesh is rebuilt only after the object has moved.
class Projector final : public Renderer {
public:
    /// True if it follows a moving object, so that its mesh is rebuilt all the time. Quality settings can hide these,
    /// see Quality.
    bool IsMoving = false;
    base::Ref<engine::Sprite> Sprite;
    engine::Color Color;
    Vector3f Size{1, 1, 1};
    float CullingAngle = 80; // steeper surfaces are left out, in degrees
    float Offset = 0.02f;    // above the ground, in metres

    Bounds Box() const override;
    void Draw(DrawList& list) const override;
    RECORD(Projector)

private:
    /// From the unit box, which goes from -0.5 to 0.5, to world space.
    Affine BoxToWorld() const;
    void FindGround() const;
    void BuildMesh(const Affine& boxToWorld) const;

    mutable base::Ref<Mesh> m_mesh;                // in world space
    mutable std::optional<Affine> m_meshTransform; // BoxToWorld when the mesh was built
    mutable std::vector<Triangle> m_ground;        // the triangles in m_groundBox
    mutable Bounds m_groundBox;
};

}
