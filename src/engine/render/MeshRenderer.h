#pragma once

#include "engine/render/Mesh.h"
#include "engine/render/Renderer.h"
#include "engine/render/Sight.h"

namespace engine {

/// Shows a mesh. Each part has the material of its number; further parts have the last.
class MeshRenderer : public Renderer {
public:
    base::Ref<engine::Mesh> Mesh;

    Bounds Box() const override;
    bool IsClear() const override;
    /// And lies in the light of the world.
    bool IsSolid() const;
    bool CastsShadow(Vector3f /*toSun*/) const override { return IsSolid(); }
    void Draw(DrawList& list) const override;
    RECORD(MeshRenderer)

protected:
    /// Adds all parts of a mesh to the list. Its bones from the given one on lead from the mesh to the world; one moves
    /// it as a whole.
    void DrawWith(DrawList& list, const engine::Mesh& mesh, size_t firstBone) const;
    /// None: its place decides.
    virtual std::optional<Sight> KnownSight() const { return IsWatched ? std::optional(Sight::Watched) : std::nullopt; }

private:
    void DrawFlat(DrawList& list, const engine::Mesh& mesh, size_t part, const Material& material) const;
};

/// Shows a mesh that bends with its bones, wherever the renderer's own object is.
class SkinnedMeshRenderer : public MeshRenderer {
public:
    /// As many as the mesh has bind poses.
    BXList<Handle<SceneObject>> Bones;
    Handle<SceneObject> RootBone;
    /// None, or what is drawn where nobody sees the difference, with the same bones. How soon that is the Terrain's
    /// PixelError says.
    base::Ref<engine::Mesh> SimpleMesh;

    /// Follows the bones, also while it is switched off.
    Bounds Box() const override;
    void Draw(DrawList& list) const override;
    RECORD(SkinnedMeshRenderer)

private:
    bool HasBones() const { return Mesh && !Bones.empty() && Bones.size() == Mesh->BindPoses.size(); }
    const engine::Mesh& MeshFor(const DrawList& list) const;
    /// When it is so high, and so is a pixel there.
    bool IsSimpleAt(float height, float pixel) const;
};

}
