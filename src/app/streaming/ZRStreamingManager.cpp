/*
 * Keeps one registry per kind of asset: the first request with autoCreate adds an asset, and later
 * requests for the same path find it. Creating an asset doesn't load it; that is left to its
 * users, whose background loads run as routines of this manager. Unloading goes through all
 * registries, asks the loaded assets to unload, and removes the entries that did so or weren't
 * loaded. UseWebBundles decides both the class of a new archive and the form of its path.
 */
#include "app/streaming/ZRStreamingManager.h"

#include "base/Describe.h"
#include "engine/device/Folders.h"
#include "game/balance/BalanceManager.h"
#include "game/characters/animation/CharacterLocomotionManager.h"

using engine::AnimationClip;
using engine::AudioClip;
using engine::Material;
using engine::Mesh;
using engine::SceneObject;
using engine::Texture;
using ZR_Core::IStreamAsset;

DESCRIBE(ZRStreamingManager, Base<engine::Component>, UseWebBundles)

void ZRStreamingManager::Init() {
    SingletonSceneObject::Init();
    const auto& settings = Balance().GeneralSettings; // null before the first login
    // Without settings the flag is false, and archives are opened as files.
    UseWebBundles = settings && settings->UseLegacyLoadTypeForCharacterAnimationBundles;
}

void ZRStreamingManager::DeInit() {
    // Routines are stopped first, so that no background load stores data after the assets were
    // unloaded.
    StopAllRoutines();
    UnloadAllAssets(/*force*/ true);
    SingletonSceneObject::DeInit();
}

// ---- Access to assets

template <class T, class Make>
base::Ref<T> ZRStreamingManager::Get(Registry& registry, const std::string& path, bool autoCreate, Make make) {
    // The cast is unchecked. It holds because each registry is filled with a single T, so a
    // registry must not be shared between asset types.
    if (const auto* existing = registry.Find(path)) return base::Ref<T>(static_cast<T*>(existing->Get()));
    if (!autoCreate) return nullptr;
    base::Ref<T> asset = make();
    registry.Add(path, asset);
    return asset;
}

template <class T>
ZRStreamingManager::Asset<T> ZRStreamingManager::GetResource(Registry& registry, const std::string& path,
                                                             bool autoCreate) {
    return Get<StreamAsset<T>>(registry, path, autoCreate,
                               [&] { return base::Make<StreamAssetFromResources<T>>(path); });
}

ZRStreamingManager::Asset<Texture> ZRStreamingManager::GetTexture(const std::string& path, bool autoCreate) {
    return GetResource<Texture>(m_textures, path, autoCreate);
}
ZRStreamingManager::Asset<Mesh> ZRStreamingManager::GetMesh(const std::string& path, bool autoCreate) {
    return GetResource<Mesh>(m_meshes, path, autoCreate);
}
ZRStreamingManager::Asset<AudioClip> ZRStreamingManager::GetAudioClip(const std::string& path, bool autoCreate) {
    return GetResource<AudioClip>(m_audioClips, path, autoCreate);
}
ZRStreamingManager::Asset<Material> ZRStreamingManager::GetMaterial(const std::string& path, bool autoCreate) {
    return GetResource<Material>(m_materials, path, autoCreate);
}
base::Ref<IStreamAsset> ZRStreamingManager::GetTemplate(const std::string& path, bool autoCreate) {
    return GetResource<SceneObject>(m_templates, path, autoCreate);
}

/// The path in the registry includes the archive, since clips in different archives may have the same name.
ZRStreamingManager::Asset<AnimationClip>
ZRStreamingManager::GetAnimationClip(const std::string& path, bool autoCreate,
                                     const base::Ref<IStreamAssetBundle>& assetArchive) {
    const std::string fullPath = "Animation/" + path;
    // For the path "wolf/run" and an archive named "/wolf", the key is "/wolf:Animation/wolf/run",
    // but the asset looks for "run" in the archive, since its name is only the last part of the
    // path. The archive must not be null even without autoCreate, because the key needs its name.
    return Get<StreamAsset<AnimationClip>>(m_animClips, assetArchive->GetName() + ":" + fullPath, autoCreate, [&] {
        return base::Make<StreamAssetFromBundle<AnimationClip>>(fullPath, assetArchive);
    });
}

base::Ref<IStreamAsset> ZRStreamingManager::GetAssetArchive(const std::string& name, bool autoCreate) {
    return Get<IStreamAssetBundle>(m_assetBundles, name, autoCreate, [&]() -> base::Ref<IStreamAssetBundle> {
        // A registered archive keeps its class if the flag changes later, but a StreamAssetBundle
        // asks for its path again at each request. So the flag must stay the same while archives
        // are registered.
        if (UseWebBundles) return base::Make<StreamAssetBundle>(name, IsCreateAssetArchiveFromMemory);
        return base::Make<StreamAssetBundleFromFile>(name);
    });
}

std::string ZRStreamingManager::GetAssetArchivePath(const std::string& bundleName) const {
    // "Android" is for all systems, despite its name.
    const std::filesystem::path folder = engine::Folders::StreamingAssets() / "assetBundles" / "Android";
    // The parts are joined as strings because the path operator / would drop the folder before a
    // name with a leading slash. "/wolf" gives a path that ends in "assetBundles/Android/wolf".
    return (UseWebBundles ? "file://" : "") + folder.string() + bundleName; // the name starts with a slash
}

// ---- All assets

int32_t ZRStreamingManager::Unload(Registry& registry, bool force) {
    int32_t unloaded = 0;
    std::vector<std::string> removedPaths;
    for (const auto& [path, asset] : registry) {
        const bool wasLoaded = asset->IsLoaded();
        // An asset that isn't loaded skips TryUnload and is removed without being counted. Without
        // force, a registry with an unused loaded asset, a loaded asset with 2 users and one that
        // isn't loaded returns 1 and keeps only the second.
        if (wasLoaded && !asset->TryUnload(force)) continue;
        unloaded += wasLoaded;
        removedPaths.push_back(path);
    }
    // Removal waits until here, so that the registry doesn't change while the loop above walks
    // through it.
    for (const std::string& path : removedPaths) registry.Remove(path);
    return unloaded;
}

int32_t ZRStreamingManager::UnloadAllAssets(bool force) {
    // These arrows describe how animations move a character.
    if (const auto arrows = BX::Core::SingletonManual<ICharacterArrowManager>::Instance()) arrows->Unload();
    int32_t unloaded = 0;
    // Materials come before textures: if a material holds the last reference to a texture, as a
    // StreamAssetMaterial can, unloading it lowers the texture's count from 1 to 0 in time for the
    // same pass.
    for (Registry* registry :
         {&m_materials, &m_textures, &m_meshes, &m_audioClips, &m_animClips, &m_assetBundles, &m_templates})
        unloaded += Unload(*registry, force);
    return unloaded;
}

void ZRStreamingManager::PreloadBundles() {
    auto& characters = CharacterLocomotionManager::Instance();
    for (const CharacterViewType type : base::EnumValues<CharacterViewType>()) {
        if (IsDisabled(type)) continue;
        // These functions load the data and keep it.
        characters.GetAttacksInfo(type);
        characters.GetLocomotionDesc(type);
        characters.GetComboControllerDesc(type);
        characters.GetPunchToHitInfo(type);
    }
}

void ZRStreamingManager::LoadAllAnimClips() {
    // The archives of these clips must be loaded. If a clip isn't found, LoadImmediate throws and
    // the remaining clips aren't tried.
    for (const auto& [path, clip] : m_animClips)
        if (!clip->IsLoaded()) clip->LoadImmediate();
}

std::string ZRStreamingManager::Dump(bool requireLoaded, bool requireZeroRefCount) const {
    const std::pair<const char*, const Registry&> registries[] = {
        {"Meshes", m_meshes},         {"Textures", m_textures},
        {"Materials", m_materials},   {"AssetBundles", m_assetBundles},
        {"AudioClips", m_audioClips}, {"AnimationClips", m_animClips},
        {"Templates", m_templates}};
    std::string text;
    for (const auto& [title, registry] : registries) {
        text += std::string(title) + "\n";
        // If both filters are set, both must hold, so DumpLoadedUnused() leaves out a loaded clip
        // with 1 user. A title is printed even if no asset follows it.
        for (const auto& [path, asset] : registry)
            if ((!requireLoaded || asset->IsLoaded()) && (!requireZeroRefCount || asset->GetRefCount() == 0))
                text += base::Format("    {0}: {1} bytes, {2} users\n", path, asset->GetSize(), asset->GetRefCount());
    }
    return text;
}
