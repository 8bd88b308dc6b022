/*
 * Moves meshes, materials and bone lists between the renderers of scene objects. A skinned mesh is
 * carried as the mesh plus the names of its bones in order, which lets SetBonesOrder bind it to a
 * different skeleton by looking up the same names there. Lookups that fail are logged as warnings,
 * and the copy and clear functions then leave the destination alone.
 */
#include "client/presentation/utils/MeshUtils.h"

#include "base/Describe.h"
#include "base/Format.h"
#include "engine/resources/Resources.h"
#include "logging/Logger.h"

using engine::MeshRenderer;
using engine::SceneObject;
using engine::SkinnedMeshRenderer;

DESCRIBE(MeshUtils::SkinnedMeshPath, m_meshPath, m_bonesOrder)

template <class... A> static void Warn(std::string_view text, const A&... arguments) {
    BX::Core::Logger::LogWarning(base::Format(text, arguments...));
}

/// The renderer on the object. Logs a warning if there is none, unless the object itself is missing.
template <class R> static engine::Handle<R> RendererOf(const MeshUtils::Object& object) {
    // A missing object is accepted silently, so callers can pass the result of FindObject, which
    // has already logged its own warning.
    if (!object) return nullptr;
    const auto renderer = object->Get<R>();
    if (!renderer) Warn("Component '{0}' is not found in '{1}'!", base::RecordTypeOf<R>().SimpleName(), object->Name());
    return renderer;
}

template <class R> static void WarnWithoutMesh(const R& renderer) {
    if (!renderer.Mesh)
        Warn("Mesh is not set in '{0}.{1}'!", renderer.GetObject().Name(), base::RecordTypeOf<R>().SimpleName());
}

MeshUtils::Object MeshUtils::FindObject(const SceneObject& root, std::string_view path) {
    auto object = root.Find(path);
    if (!object) Warn("Sceneobject '{0}' is not found in '{1}'!", path, root.Name());
    return object;
}

MeshUtils::Mesh MeshUtils::SkinnedMeshPath::GetMesh() const {
    return engine::Resources::Load<engine::Mesh>(m_meshPath);
}

MeshUtils::Mesh MeshUtils::LoadMesh(const std::string& path, const SceneObject& forObject) {
    auto mesh = engine::Resources::Load<engine::Mesh>(path);
    if (!mesh) Warn("Mesh '{0}' is not found for '{1}'!", path, forObject.Name());
    return mesh;
}

// ---- Rigid meshes

void MeshUtils::CopyToMeshRenderer(const Mesh& srcMesh, const Material& srcMaterial, const Material& srcMaterial2,
                                   const Object& dest) {
    const auto renderer = RendererOf<MeshRenderer>(dest);
    if (!renderer) return;
    renderer->Mesh = srcMesh;
    renderer->Materials = {srcMaterial};
    // The second material is optional; a null one isn't added, so the list has one entry or two.
    if (srcMaterial2) renderer->Materials.Add(srcMaterial2);
}

MeshUtils::Mesh MeshUtils::CopyFromMeshRenderer(const Object& src) {
    const auto renderer = RendererOf<MeshRenderer>(src);
    if (!renderer) return nullptr;
    WarnWithoutMesh(*renderer);
    return renderer->Mesh;
}

void MeshUtils::ClearMeshRenderer(const Object& dest) {
    if (const auto renderer = RendererOf<MeshRenderer>(dest)) {
        renderer->Mesh = nullptr;
        renderer->Materials.Clear();
    }
}

// ---- Skinned meshes

void MeshUtils::CopyToSkinnedMeshRenderer(SceneObject& root, const SkinnedMesh& srcMesh, const Material& srcMaterial,
                                          const Object& dest, bool applyMesh) {
    const auto renderer = RendererOf<SkinnedMeshRenderer>(dest);
    if (!renderer) return;
    renderer->Materials = {srcMaterial};
    // Without applyMesh, the material and bones are still set, and the renderer keeps the mesh it
    // has.
    if (applyMesh) renderer->Mesh = srcMesh.m_mesh;
    SetBonesOrder(root, *renderer, srcMesh.m_bonesOrder);
}

std::optional<MeshUtils::SkinnedMesh> MeshUtils::CopyFromSkinnedMeshRenderer(const Object& src) {
    const auto renderer = RendererOf<SkinnedMeshRenderer>(src);
    if (!renderer) return std::nullopt;
    WarnWithoutMesh(*renderer);
    // Unlike CopyFromMeshRenderer, which returns a null mesh, this gives no result at all, so
    // CopySkinnedMeshFromTo stops before it changes the destination.
    if (!renderer->Mesh) return std::nullopt;
    SkinnedMesh mesh{renderer->Mesh, {}};
    for (const auto& bone : renderer->Bones) {
        if (!bone) Warn("Bone order is corrupted in '{0}.{1}'!", src->Name(), "SkinnedMeshRenderer");
        // A missing bone still adds an entry. The mesh refers to bones by index, so leaving one
        // out would shift all those after it.
        mesh.m_bonesOrder.Add(bone ? bone->Name() : "");
    }
    return mesh;
}

void MeshUtils::CopySkinnedMeshFromTo(const Object& from, const Object& to) {
    const auto mesh = CopyFromSkinnedMeshRenderer(from);
    const auto renderer = RendererOf<SkinnedMeshRenderer>(to);
    if (!mesh || !renderer) return;
    // The bones are searched for from the parent, because a skeleton is normally a sibling of the
    // skinned object and not below it. An object without a parent is searched itself.
    const Object parent = to->Parent();
    // The destination keeps its own first material; only the mesh and bone order come from the
    // source. Further materials are dropped.
    const Material material = renderer->Materials.empty() ? nullptr : renderer->Materials[0];
    CopyToSkinnedMeshRenderer(parent ? *parent : *to, *mesh, material, to);
}

void MeshUtils::ClearSkinnedMeshRenderer(const Object& dest) {
    if (const auto renderer = RendererOf<SkinnedMeshRenderer>(dest)) {
        renderer->Mesh = nullptr;
        renderer->Materials.Clear();
        renderer->Bones.Clear();
    }
}

/// Finds the root of the skeleton by the names that modelling tools give it.
static SceneObject& SkeletonOf(SceneObject& root) {
    // Matches the word anywhere in the name, so a root called "Bob:Hips" is taken as the skeleton
    // itself.
    if (root.Name().find("Hips") != std::string::npos) return root;
    // The first path that exists wins. For a root named "Bob", the third one tried is "Bob:Hips".
    // If none exists, the root stands in for the skeleton, and the bones are searched for in
    // everything below it.
    for (const std::string& path :
         {std::string("Hips"), std::string("Dummy01"), root.Name() + ":Hips", std::string("Root"), std::string("root")})
        if (const auto skeleton = root.Find(path)) return *skeleton;
    Warn("Root bone 'Hips' is not found in '{0}'!", root.Name());
    return root;
}

void MeshUtils::SetBonesOrder(SceneObject& root, SkinnedMeshRenderer& renderer, const BXList<std::string>& bonesOrder) {
    SceneObject& skeleton = SkeletonOf(root);
    renderer.Bones.Clear();
    for (const std::string& name : bonesOrder) {
        // The top of the skeleton can be a bone too, so its own name is compared before its
        // children are searched.
        Object bone = skeleton.Name() == name ? Object(skeleton) : skeleton.FindInChildren(name);
        // Skeletons without this bone may have another one in its place.
        if (!bone && name == "Bone_Upper_Lip") bone = skeleton.FindInChildren("Bip001 Ponytail1Nub");
        // Added even when null, to keep each bone at the index the mesh expects. If the second of
        // three names isn't found, the third still lands at index 2.
        renderer.Bones.Add(bone);
    }
}
