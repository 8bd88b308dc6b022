#include "client/presentation/characters/StreamedMeshes.h"

#include "app/assets/AssetProvider.h"
#include "app/launch/ZRApplication.h"
#include "app/streaming/ZRStreamingManager.h"
#include "base/Describe.h"
#include "client/presentation/utils/ShaderUtils.h"
#include "core/diagnostics/Assert.h"

DESCRIBE(StreamedCharacterRenderer, Base<engine::Component>, m_targetRenderer, m_meshPath, m_materialPath, m_teamColor)

template <class T> static base::Ref<T> LoadCached(const std::string& path) {
    return BX::Core::Engine::AssetProvider::Instance().LoadAsset<T>(path, LoadingParams::DefaultCached);
}

static void RemoveMesh(const engine::Handle<engine::MeshRenderer>& renderer) {
    if (!renderer) return;
    renderer->Materials.Clear();
    renderer->Mesh = nullptr;
}

// ---- Skinned meshes

void StreamSkinnedMeshRenderer::SetData(engine::SceneObject& rootBone, const MeshUtils::SkinnedMeshPath& mesh,
                                        const std::string& materialPath) {
    MeshUtils::SetBonesOrder(rootBone, *SkinnedMeshRenderer, mesh.m_bonesOrder);
    m_mesh = mesh;
    m_materialPath = materialPath;
}

void StreamSkinnedMeshRenderer::Load(const OnLoaded& onLoaded) {
    if (std::exchange(m_isLoaded, true)) return;
    const auto mesh = LoadCached<engine::Mesh>(m_mesh.m_meshPath);
    const auto material = LoadCached<engine::Material>(m_materialPath);
    SkinnedMeshRenderer->Materials = {material};
    SkinnedMeshRenderer->Mesh = mesh;
    if (onLoaded) onLoaded(mesh, material);
}

void StreamSkinnedMeshRenderer::Unload() {
    RemoveMesh(SkinnedMeshRenderer);
    if (SkinnedMeshRenderer) SkinnedMeshRenderer->SimpleMesh = nullptr;
    m_isLoaded = false;
}

// ---- Rigid meshes

void StreamMeshRenderer::SetData(std::string meshPath, std::string materialPath, std::string material2Path) {
    m_meshPath = std::move(meshPath);
    m_materialPath = std::move(materialPath);
    m_material2Path = std::move(material2Path);
}

void StreamMeshRenderer::Load() {
    if (std::exchange(m_isLoaded, true)) return;
    const auto mesh = LoadCached<engine::Mesh>(m_meshPath);
    MeshRenderer->Materials = {LoadCached<engine::Material>(m_materialPath)};
    if (!m_material2Path.empty()) MeshRenderer->Materials.Add(LoadCached<engine::Material>(m_material2Path));
    MeshRenderer->Mesh = mesh;
}

void StreamMeshRenderer::Unload() {
    RemoveMesh(MeshRenderer);
    m_isLoaded = false;
}

// ---- Whole characters

void StreamedCharacterRenderer::Load() {
    if (IsLoaded) return;
    if (m_targetRenderer->Mesh) {
        BX::Core::Assert::Throw(
            "Mesh is already set! StreamedCharacterRenderer must be unloaded before saving template."); // only logs
        m_targetRenderer->Mesh = nullptr;
    }
    m_streamSkinnedMeshRenderer = StreamSkinnedMeshRenderer(m_targetRenderer);
    m_streamSkinnedMeshRenderer.SetData(*m_targetRenderer->RootBone, m_meshPath, m_materialPath);
    m_streamSkinnedMeshRenderer.Load([this](const auto&, const auto&) {
        m_targetRenderer->Block().Clear();
        m_targetRenderer->Block().SetColor(ShaderUtils::TeamColorID, m_teamColor);
    });
    IsLoaded = true;
}

void StreamedCharacterRenderer::Unload() {
    if (std::exchange(IsLoaded, false)) m_streamSkinnedMeshRenderer.Unload();
}

/// Does nothing when the game ends, because everything is freed then anyway.
void StreamedCharacterRenderer::OnDestroyed() {
    if (!ZRApplication::IsQuitting() && ZRStreamingManager::TryInstance()) Unload();
}
