#pragma once

#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

/// Copies meshes and materials between the parts of characters. A skinned mesh finds its bones by name in the skeleton
/// that it is put on. Missing objects are logged and skipped.
struct MeshUtils {
    using Object = engine::Handle<engine::SceneObject>;
    using Mesh = base::Ref<engine::Mesh>;
    using Material = base::Ref<engine::Material>;

    struct SkinnedMesh {
        Mesh m_mesh;
        BXList<std::string> m_bonesOrder;
    };
    /// The path of a mesh, set by designers.
    struct SkinnedMeshPath {
        std::string m_meshPath;
        BXList<std::string> m_bonesOrder;
        /// Null if there is no such mesh.
        Mesh GetMesh() const;
        SkinnedMesh Load() const { return {GetMesh(), m_bonesOrder}; }
        void Clear() { *this = {}; }
        RECORD(SkinnedMeshPath)
    };

    /// Finds the object for the other functions; logs a warning if there is none.
    static Object FindObject(const engine::SceneObject& root, std::string_view path);
    /// If there is no such mesh, returns null and logs a warning that names `forObject`.
    static Mesh LoadMesh(const std::string& path, const engine::SceneObject& forObject);

    static void CopyToMeshRenderer(const Mesh& srcMesh, const Material& srcMaterial, const Material& srcMaterial2,
                                   const Object& dest);
    static Mesh CopyFromMeshRenderer(const Object& src);
    static void ClearMeshRenderer(const Object& dest);

    /// Without `applyMesh`, only the material and the bones change.
    static void CopyToSkinnedMeshRenderer(engine::SceneObject& root, const SkinnedMesh& srcMesh,
                                          const Material& srcMaterial, const Object& dest, bool applyMesh = true);
    static std::optional<SkinnedMesh> CopyFromSkinnedMeshRenderer(const Object& src);
    static void CopySkinnedMeshFromTo(const Object& from, const Object& to);
    static void ClearSkinnedMeshRenderer(const Object& dest);
    /// Finds the bones below `root`.
    static void SetBonesOrder(engine::SceneObject& root, engine::SkinnedMeshRenderer& renderer,
                              const BXList<std::string>& bonesOrder);
};
