#include "engine/render/Occlusion.h"

#include "engine/render/Mesh.h"

namespace engine {

static OcclusionRole CharacterOcclusionRole(Vector3f chest, Vector3f eye, Vector3f focus) {
    // Characters also fade if a part of them is closer than 1.6 m to the camera, see sight.glsl.
    constexpr float BodyRadius = 1.2f, TooNear = 1.6f + BodyRadius; // in metres, from the chest
    if (Vector3f::Distance(chest, eye) < TooNear) return OcclusionRole::Faded;
    const Vector3f offset = focus - eye, toChest = chest - eye;
    const float fraction = Vector3f::Dot(toChest, offset) / offset.sqrMagnitude();
    return fraction > 0 && fraction < 1 && Vector3f::Distance(toChest, offset * fraction) < 2 * BodyRadius
               ? OcclusionRole::Occluder
               : OcclusionRole::Unaffected;
}

/// True if the box reaches into the cone from the camera to the space around the focus.
static bool LiesBetween(const Bounds& box, Vector3f eye, Vector3f focus) {
    const Vector3f offset = focus - eye, middle = (eye + focus) * 0.5f;
    if (Vector3f::Distance(box.ClosestPoint(middle), middle) > offset.magnitude() / 2 + FocusRadius) return false;
    const int steps = std::max(10, int(std::ceil(offset.magnitude()))); // of at most a metre each
    for (int i = 0; i < steps; ++i) {
        const float fraction = float(i) / float(steps);
        const Vector3f point = eye + offset * fraction;
        if (Vector3f::Distance(box.ClosestPoint(point), point) < std::max(FocusRadius * fraction, 0.5f)) return true;
    }
    return false;
}

OcclusionRole OcclusionRoleOf(const Mesh& mesh, size_t part, std::span<const Affine> bones, Vector3f eye,
                              Vector3f focus) {
    // Only characters have several bones. The origin of their mesh is between their feet.
    if (bones.size() > 1) return CharacterOcclusionRole(bones[0].Origin + Vector3f::up, eye, focus);
    constexpr float MinFadingArea = 1; // in square metres; smaller meshes, such as weapons and campfires, never fade
    const Vector3f size = mesh.Box().Size();
    const float x = (bones[0].X * size.X).magnitude(), y = (bones[0].Y * size.Y).magnitude(),
                z = (bones[0].Z * size.Z).magnitude();
    if (std::max({x * y, y * z, z * x}) < MinFadingArea) return OcclusionRole::Unaffected;
    const auto liesBetween = [&](const Bounds& box) { return LiesBetween(Transformed(box, bones[0]), eye, focus); };
    // The bounding boxes of mountains surround everything, so their groups of triangles are checked too.
    return liesBetween(mesh.Box()) && std::ranges::any_of(mesh.GroupBoxes(part), liesBetween)
               ? OcclusionRole::Occluder
               : OcclusionRole::Unaffected;
}

}
