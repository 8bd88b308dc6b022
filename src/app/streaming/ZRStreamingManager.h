#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "app/streaming/StreamArchives.h"
#include "core/collections/BXDictionary.h"
#include "engine/animation/AnimationClip.h"
#include "engine/audio/AudioClip.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

/// Owns all stream assets, so that each path has only one. If an asset wasn't requested before, the Get functions
/// create it if `autoCreate` is set, and otherwise return null. They don't load anything.
class ZRStreamingManager : public BX::Core::Engine::SingletonSceneObject<ZRStreamingManager>,
                           public ZR_Core::IStreaminManager {
public:
    template <class T> using Asset = base::Ref<StreamAsset<T>>;

    /// If set, archives are loaded with web requests, whose URLs lead to local files.
    bool UseWebBundles = false;
    /// If set, archives that web requests have loaded aren't cached on disk.
    static inline bool IsCreateAssetArchiveFromMemory = false;

    Asset<engine::Texture> GetTexture(const std::string& path, bool autoCreate);
    Asset<engine::Mesh> GetMesh(const std::string& path, bool autoCreate);
    Asset<engine::AudioClip> GetAudioClip(const std::string& path, bool autoCreate);
    Asset<engine::Material> GetMaterial(const std::string& path, bool autoCreate);
    /// Returns a StreamAsset<SceneObject>.
    base::Ref<ZR_Core::IStreamAsset> GetTemplate(const std::string& path, bool autoCreate) override;
    /// `assetArchive` is the archive of the character type. It must be loaded before its clips.
    Asset<engine::AnimationClip> GetAnimationClip(const std::string& path, bool autoCreate,
                                                  const base::Ref<IStreamAssetBundle>& assetArchive);
    /// Returns an IStreamAssetBundle.
    base::Ref<ZR_Core::IStreamAsset> GetAssetArchive(const std::string& name, bool autoCreate) override;
    /// `bundleName` must begin with "/".
    std::string GetAssetArchivePath(const std::string& bundleName) const;

    /// Unloads all assets without references, or with `force` all assets, and returns their number. Also removes assets
    /// that aren't loaded: the next request creates new ones.
    int32_t UnloadAllAssets(bool force);
    int32_t UnloadUnused() { return UnloadAllAssets(/*force*/ false); }
    /// Does nothing, since clips remain valid after their archive has been unloaded.
    static void CheckDependentAssetsForUnloading(const ZR_Core::IStreamAsset& /*assetArchive*/) {}

    /// Loads the data of all characters, which also registers their archives.
    static void PreloadBundles();
    /// Loads all animation clips that were requested, synchronously.
    void LoadAllAnimClips();

    // Lists of assets, for developers.
    std::string DumpAll() const { return Dump(/*requireLoaded*/ false, /*requireZeroRefCount*/ false); }
    std::string DumpLoaded() const { return Dump(/*requireLoaded*/ true, /*requireZeroRefCount*/ false); }
    std::string DumpLoadedUnused() const { return Dump(/*requireLoaded*/ true, /*requireZeroRefCount*/ true); }
    RECORD(ZRStreamingManager)

private:
    void Init() override;
    void DeInit() override;

    using Registry = BXDictionary<std::string, base::Ref<AnyStreamAsset>>; // by path
    template <class T, class Make>
    static base::Ref<T> Get(Registry& registry, const std::string& path, bool autoCreate, Make make);
    template <class T> static Asset<T> GetResource(Registry& registry, const std::string& path, bool autoCreate);
    static int32_t Unload(Registry& registry, bool force);
    std::string Dump(bool requireLoaded, bool requireZeroRefCount) const;

    Registry m_textures, m_meshes, m_audioClips, m_animClips, m_assetBundles, m_materials, m_templates;
};
