#pragma once

#include "engine/assets/Sprite.h"
#include "engine/render/Mesh.h"
#include "engine/render/Renderer.h"
#include "engine/render/Triangle.h"

namespace engine {

/// Lays a picture on the solid things in a box around its object, as seen along the object's y axis from above: stains,
/// marks, ways. It is laid once, and again when its object has moved.
class Projector final : public Renderer {
public:
    /// It goes with somebody, and so is laid anew all the time. Players who want speed do without: see Quality.
    bool IsMoving = false;
    base::Ref<engine::Sprite> Sprite;
    engine::Color Color;
    Vector3f Size{1, 1, 1};
    float CullingAngle = 80; // what is steeper, in degrees, stays free
    float Offset = 0.02f;    // above the ground

    Bounds Box() const override;
    void Draw(DrawList& list) const override;
    RECORD(Projector)

private:
    /// From the box, which goes from -0.5 to 0.5, to the world.
    Affine BoxToWorld() const;
    void FindGround() const;
    void Lay(const Affine& boxToWorld) const;

    mutable base::Ref<Mesh> m_mesh; // in the world
    mutable std::optional<Affine> m_laidFor;
    mutable std::vector<Triangle> m_ground; // the triangles in a box
    mutable Bounds m_groundBox;
};

}
