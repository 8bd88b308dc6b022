#pragma once

#include "engine/render/Mesh.h"
#include "engine/render/Occlusion.h"
#include "engine/render/Renderer.h"

namespace engine {

/// Draws a mesh. Each part uses the material with the same index; further parts use the last one.
class MeshRenderer : public Renderer {
public:
    base::Ref<engine::Mesh> Mesh;

    Bounds Box() const override;
    bool IsTransparent() const override;
    /// True if it is opaque and lit by the scene.
    bool IsSolid() const;
    bool CastsShadow(Vector3f /*toSun*/) const override { return IsSolid(); }
    void Draw(DrawList& list) const override;
    RECORD(MeshRenderer)

protected:
    /// Adds all parts of a mesh to the list. Its bones start at `firstBone` in the list, and transform to
    /// world space; a single bone moves the mesh as a whole.
    void DrawWith(DrawList& list, const engine::Mesh& mesh, size_t firstBone) const;
    /// Empty if it depends on the position.
    virtual std::optional<OcclusionRole> KnownOcclusionRole() const {
        return IsFocus ? std::optional(OcclusionRole::Focus) : std::nullopt;
    }

private:
    void DrawFlat(DrawList& list, const engine::Mesh& mesh, size_t part, const Material& material) const;
};

/// Draws a mesh with bones. The position of the renderer's own object doesn't matter.
class SkinnedMeshRenderer : public MeshRenderer {
public:
    /// As many as the mesh has bind poses.
    BXList<Handle<SceneObject>> Bones;
    Handle<SceneObject> RootBone; // not needed for drawing
    /// An optional simplified mesh with the same bones, drawn where the difference is invisible. The PixelError of the
    /// Terrain defines the distance.
    base::Ref<engine::Mesh> SimpleMesh;

    /// Follows the bones, even while the renderer is disabled.
    Bounds Box() const override;
    void Draw(DrawList& list) const override;
    RECORD(SkinnedMeshRenderer)

private:
    bool HasBones() const { return Mesh && !Bones.empty() && Bones.size() == Mesh->BindPoses.size(); }
    const engine::Mesh& MeshFor(const DrawList& list) const;
    /// `height` is the renderer's height, `pixel` the size of a pixel at its distance.
    bool UsesSimpleMeshAt(float height, float pixel) const;
};

}
