#pragma once

#include "client/presentation/utils/MeshUtils.h"

#include <functional>

// Renderers whose meshes and materials are loaded only while they are shown.

/// A body part that follows the joints.
class StreamSkinnedMeshRenderer {
public:
    using OnLoaded = std::function<void(const base::Ref<engine::Mesh>&, const base::Ref<engine::Material>&)>;

    StreamSkinnedMeshRenderer() = default;
    explicit StreamSkinnedMeshRenderer(engine::Handle<engine::SkinnedMeshRenderer> renderer)
        : SkinnedMeshRenderer(std::move(renderer)) {}

    engine::Handle<engine::SkinnedMeshRenderer> SkinnedMeshRenderer;
    engine::SceneObject& SceneObject() const { return SkinnedMeshRenderer->GetObject(); }
    bool IsPathsCorrect() const { return !m_mesh.m_meshPath.empty() && !m_materialPath.empty(); }

    /// The joints of the mesh are below `rootBone`.
    void SetData(engine::SceneObject& rootBone, const MeshUtils::SkinnedMeshPath& mesh,
                 const std::string& materialPath);
    /// Does nothing if the mesh is already loaded.
    void Load(const OnLoaded& onLoaded = {});
    void Unload();

private:
    MeshUtils::SkinnedMeshPath m_mesh;
    std::string m_materialPath;
    bool m_isLoaded = false;
};

/// A rigid part.
class StreamMeshRenderer {
public:
    StreamMeshRenderer() = default;
    explicit StreamMeshRenderer(engine::Handle<engine::MeshRenderer> renderer) : MeshRenderer(std::move(renderer)) {}

    engine::Handle<engine::MeshRenderer> MeshRenderer;
    engine::SceneObject& SceneObject() const { return MeshRenderer->GetObject(); }
    bool IsPathsCorrect() const { return !m_meshPath.empty() && !m_materialPath.empty(); }

    /// The second material may be empty.
    void SetData(std::string meshPath, std::string materialPath, std::string material2Path);
    void Load();
    void Unload();

private:
    std::string m_meshPath, m_materialPath, m_material2Path;
    bool m_isLoaded = false;
};

/// Renders a whole character outside of battles. Loads the mesh and material by itself when its object is created.
class StreamedCharacterRenderer final : public engine::Component {
public:
    bool IsLoaded = false;

    const engine::Handle<engine::SkinnedMeshRenderer>& TargetRenderer() const noexcept { return m_targetRenderer; }
    // To apply changes, call Unload and then Load.
    MeshUtils::SkinnedMeshPath& MeshPath() noexcept { return m_meshPath; }
    std::string& MaterialPath() noexcept { return m_materialPath; }
    engine::Color& TeamColor() noexcept { return m_teamColor; }
    void Load();
    void Unload();
    RECORD(StreamedCharacterRenderer)

private:
    void OnCreated() override { Load(); }
    void OnDestroyed() override;
    void OnQuit() override { Unload(); }

    engine::Handle<engine::SkinnedMeshRenderer> m_targetRenderer;
    MeshUtils::SkinnedMeshPath m_meshPath;
    std::string m_materialPath;
    engine::Color m_teamColor{0.5f, 0.5f, 0.5f, 1};
    StreamSkinnedMeshRenderer m_streamSkinnedMeshRenderer;
};
