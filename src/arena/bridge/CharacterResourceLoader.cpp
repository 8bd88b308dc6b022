/*
 * Loads what a character needs before it appears and tells the requester when it is ready.
 * PrepareResources stores an entry with the callback and starts Init, which waits for the
 * animation archive and the renderer template; once the template is loaded, a disabled copy of it
 * is made. When both parts are there, EventCompleted leads back to the loader, which calls the
 * callback once. An entry stays in the list until it is cleared, replaced or its renderer is
 * retrieved, and removing it gives back the reference counts. Respawn can skip the waiting by
 * loading the template synchronously.
 */
#include "arena/bridge/CharacterResourceLoader.h"

#include "app/assets/AssetProvider.h"
#include "app/streaming/ZRStreamingManager.h"
#include "arena/bridge/ICharacterRenderer.h"
#include "base/Errors.h"
#include "base/Format.h"
#include "core/diagnostics/Guards.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"
#include "game/battle/IMainManager.h"
#include "game/characters/Character.h"
#include "game/characters/animation/AnimationSystem.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "logging/Logger.h"

namespace Vevozu::Engine {

// ---- A character

std::string CharacterResources::GetCharacterTemplatePath(CharacterViewType viewType) {
    return "entity/renderers/characters/" + ::Character::GetTemplateName(viewType);
}

// Finds both assets before waiting for either, since Await may call its handler immediately.
// Completion can therefore happen inside this call, and on a host it always does, without any
// archive, template or renderer copy.
void CharacterResources::Init(const CharacterRespawnData& data) {
    RespawnData = data;
    SuccessfullyCompleted = false;
    if (GameProgram().IsHost()) return Complete(); // a host doesn't show characters
    FindArchive();
    FindTemplate();
    Await<&CharacterResources::OnArchiveLoaded>(*m_assetArchive, m_assetArchive->EventBundleLoaded);
    Await<&CharacterResources::OnTemplateLoaded>(*m_rendererResource, m_rendererResource->EventLoaded);
}

// The cast gives null for an archive of another type, which the guard reports together with the
// view type. The count taken here is given back in DeInit.
void CharacterResources::FindArchive() {
    const auto& body = CharacterLocomotionManager::Instance().GetLocomotionDesc(RespawnData.ViewType);
    m_assetArchive = base::Ref(dynamic_cast<IStreamAssetBundle*>(body.GetAssetArchive().Get()));
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(m_assetArchive, "AssetArchive", base::EnumText(RespawnData.ViewType));
    m_assetArchive->IncRefCount();
}

void CharacterResources::FindTemplate() {
    const std::string path = GetCharacterTemplatePath(RespawnData.ViewType);
    m_rendererResource =
        base::Ref(dynamic_cast<Template*>(ZRStreamingManager::Instance().GetTemplate(path, /*autoCreate*/ true).Get()));
    m_rendererResource->IncRefCount();
}

// Unsubscribes first, so that a later load of the same archive doesn't call this object again.
void CharacterResources::OnArchiveLoaded(IStreamAssetBundle&) {
    m_assetArchive->EventBundleLoaded -= Method<&CharacterResources::OnArchiveLoaded>(this);
    TryComplete();
}

// Reads the paths from the template's own renderer component and hands each to the given loader
// with its asset type. The callers thus share the lists but choose between background and
// immediate loading. Without the component, nothing is preloaded.
template <class Load> static void Preload(const engine::SceneObject& source, Load load) {
    const auto view = source.Get<ICharacterRenderer>();
    if (!view) return;
    const ICharacterRenderer::Resources resources = view->GetResourcesForPreload();
    for (const std::string& path : resources.Meshes) load.template operator()<engine::Mesh>(path);
    for (const std::string& path : resources.Materials) load.template operator()<engine::Material>(path);
}

// The copy must exist before TryComplete, which checks for it. The meshes and materials are only
// started here, and completion doesn't wait for them.
void CharacterResources::OnTemplateLoaded(Template&) {
    m_rendererResource->EventLoaded -= Method<&CharacterResources::OnTemplateLoaded>(this);
    MakeInstance();
    Preload(*m_rendererResource->GetData(), []<class T>(const std::string& path) {
        AssetProvider::Instance().StartAssetLoading<T>(path, LoadingParams::DefaultCached, Priority::Medium);
    });
    TryComplete();
}

void CharacterResources::LoadSync() {
    if (!m_rendererResource) FindTemplate();
    // Unsubscribed before loading, so that a load finishing here can't also run OnTemplateLoaded
    // and make a second copy.
    m_rendererResource->EventLoaded -= Method<&CharacterResources::OnTemplateLoaded>(this);
    if (!m_rendererResource->IsLoaded()) m_rendererResource->LoadImmediate();
    Preload(*m_rendererResource->GetData(), []<class T>(const std::string& path) {
        AssetProvider::Instance().LoadAsset<T>(path, LoadingParams::DefaultCached);
    });
    if (!m_rendererInstance) MakeInstance();
    TryComplete(/*isSync*/ true); // the archive's animations may follow later
}

// All characters share one inactive container, created on first use. The copy gets it as parent on
// creation, so it is never active in the scene before it is retrieved.
void CharacterResources::MakeInstance() {
    static engine::Handle<engine::SceneObject> container;
    if (!container) {
        container = engine::Scene::Create("PreparedCharacters");
        container->KeepAcrossScenes();
        container->SetActive(false); // so that nothing in it runs
    }
    m_rendererInstance = engine::Instantiate(*m_rendererResource->GetData(), {.Parent = container});
}

// Called after each part arrives, in either order. If the template comes first, the copy exists
// but the archive isn't loaded, so nothing happens; the archive's own call then completes. With
// isSync, the archive need only be found, and its later call stops at SuccessfullyCompleted.
void CharacterResources::TryComplete(bool isSync) {
    if (SuccessfullyCompleted || !m_assetArchive || !m_rendererInstance) return;
    if (isSync || m_assetArchive->IsLoaded()) Complete();
}

// Sets the flag before the event, because the loader passes it on to the callback. The event comes
// last, since its handlers may remove this character and call DeInit.
void CharacterResources::Complete() {
    SuccessfullyCompleted = true;
    Log("Completed");
    EventCompleted.SafeInvoke(*this);
}

// Clears the member so that DeInit won't destroy the copy, and detaches it from the inactive
// container. Returns null if no copy was made or it was already taken.
engine::Handle<engine::SceneObject> CharacterResources::RetrieveRendererInstance() {
    const auto instance = std::exchange(m_rendererInstance, nullptr);
    if (instance) instance->SetParent(nullptr);
    return instance;
}

// Also works in the middle of loading, as it unsubscribes from both events. Each member is cleared
// as it is released, so a second call does nothing.
void CharacterResources::DeInit() {
    if (const auto source = std::exchange(m_rendererResource, nullptr)) {
        source->EventLoaded -= Method<&CharacterResources::OnTemplateLoaded>(this);
        source->DecRefCount();
    }
    if (const auto archive = std::exchange(m_assetArchive, nullptr)) {
        archive->EventBundleLoaded -= Method<&CharacterResources::OnArchiveLoaded>(this);
        archive->DecRefCount();
    }
    if (m_rendererInstance) engine::DestroyNow(std::exchange(m_rendererInstance, nullptr));
}

void CharacterResources::Log(const std::string& message) const {
    BX::Core::Logger::Log(base::Format("Character resources debug: (ViewType = {0}, UID = {1}): {2}",
                                       RespawnData.ViewType, RespawnData.UID, message));
}

// ---- All characters

size_t CharacterResourceLoader::IndexOf(uint32_t characterUID) const {
    // A linear search. If the UID is unknown, the result equals the size of the list, which
    // callers must check before using it as an index.
    const auto found = std::ranges::find_if(m_preparedResources, [&](const PreparedCharacter& prepared) {
        return prepared.Resources->RespawnData.UID == characterUID;
    });
    return size_t(found - m_preparedResources.begin());
}

base::Ptr<CharacterResources> CharacterResourceLoader::GetCharacterResources(uint32_t characterUID) const {
    const size_t index = IndexOf(characterUID);
    return index < m_preparedResources.size() ? m_preparedResources[index].Resources : nullptr;
}

// Stores the entry and subscribes before Init, which may complete immediately. Otherwise the
// completion would find no entry and the callback would be lost.
void CharacterResourceLoader::PrepareResources(const CharacterRespawnData& data, Callback callback) {
    ClearResources(data.UID);
    const auto resources = base::Make<CharacterResources>();
    m_preparedResources.push_back({resources, std::move(callback)});
    resources->EventCompleted += Method<&CharacterResourceLoader::OnCharacterResourcesCompleted>(this);
    resources->Init(data);
    // In a battle, the host waits until the players have loaded a character. A replay doesn't wait.
    if (GameProgram().IsReplay()) resources->LoadSync();
}

void CharacterResourceLoader::OnCharacterResourcesCompleted(CharacterResources& resources) {
    resources.EventCompleted -= Method<&CharacterResourceLoader::OnCharacterResourcesCompleted>(this);
    const size_t index = IndexOf(resources.RespawnData.UID);
    if (index == m_preparedResources.size()) return;
    // Takes the callback out of the entry before calling it, so it can't run twice and may itself
    // change the list.
    if (const Callback pending = std::exchange(m_preparedResources[index].Pending, nullptr))
        pending(resources.RespawnData, resources.SuccessfullyCompleted);
}

/// Removes the entry before calling its callback, which may prepare other characters.
void CharacterResourceLoader::Remove(size_t index) {
    const PreparedCharacter removed = std::move(m_preparedResources[index]);
    m_preparedResources.erase(m_preparedResources.begin() + ptrdiff_t(index));
    removed.Resources->EventCompleted -= Method<&CharacterResourceLoader::OnCharacterResourcesCompleted>(this);
    if (removed.Pending) removed.Pending(removed.Resources->RespawnData, false);
    // Comes after the callback, so a new request made there for the same template takes its count
    // before this one is given back.
    removed.Resources->DeInit();
}

void CharacterResourceLoader::ClearResources(uint32_t characterUID) {
    if (const size_t index = IndexOf(characterUID); index < m_preparedResources.size()) Remove(index);
}

// Starts again at the front each time instead of iterating, because a callback may change the
// list. Entries added by a callback are removed too.
void CharacterResourceLoader::Dispose() {
    while (!m_preparedResources.empty()) Remove(0);
}

static CharacterResources& RequirePrepared(base::Ptr<CharacterResources> resources) {
    if (!resources) throw base::InvalidOperationException("The character's resources weren't prepared.");
    return *resources;
}

// Takes the copy out first, since Remove would destroy it. If loading hasn't finished, the pending
// callback gets false and the result may be null.
engine::Handle<engine::SceneObject> CharacterResourceLoader::RetrieveRendererInstance(uint32_t characterUID) {
    const auto instance = RequirePrepared(GetCharacterResources(characterUID)).RetrieveRendererInstance();
    Remove(IndexOf(characterUID));
    return instance;
}

void CharacterResourceLoader::Respawn(uint32_t characterUID, Vector3f position, Vector3f direction,
                                      ICharacterSpawner& spawner) {
    // Holds its own reference, as the spawner may retrieve the renderer and thereby remove the
    // entry while its data is still in use.
    const base::Ref<CharacterResources> resources(&RequirePrepared(GetCharacterResources(characterUID)));
    if (!resources->SuccessfullyCompleted) {
        m_preparedResources[IndexOf(characterUID)].Pending = nullptr; // not needed, since the character appears now
        resources->LoadSync();
    }
    resources->RespawnData.Position = position;
    resources->RespawnData.TargetDir = direction;
    spawner.Respawn(resources->RespawnData);
}

}
