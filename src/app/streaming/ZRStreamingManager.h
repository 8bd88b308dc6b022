#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "app/streaming/StreamArchives.h"
#include "core/collections/BXDictionary.h"
#include "engine/animation/AnimationClip.h"
#include "engine/audio/AudioClip.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

/// Has all stream assets, so that everybody who asks for a path gets the same one. Where `autoCreate` is false, an
/// asset that nobody asked for yet is none. Asking loads nothing.
class ZRStreamingManager : public BX::Core::Engine::SingletonSceneObject<ZRStreamingManager>,
                           public ZR_Core::IStreaminManager {
public:
    template <class T> using Asset = base::Ref<StreamAsset<T>>;

    /// Archives come over the web, and not from files.
    bool UseWebBundles = false;
    /// Whether archives from the web leave no copy on the disk.
    static inline bool IsCreateAssetArchiveFromMemory = false;

    Asset<engine::Texture> GetTexture(const std::string& path, bool autoCreate);
    Asset<engine::Mesh> GetMesh(const std::string& path, bool autoCreate);
    Asset<engine::AudioClip> GetAudioClip(const std::string& path, bool autoCreate);
    Asset<engine::Material> GetMaterial(const std::string& path, bool autoCreate);
    /// Always a StreamAsset<SceneObject>.
    base::Ref<ZR_Core::IStreamAsset> GetTemplate(const std::string& path, bool autoCreate) override;
    /// The clip is in the archive of a kind of characters, which must be loaded before its clips.
    Asset<engine::AnimationClip> GetAnimationClip(const std::string& path, bool autoCreate,
                                                  const base::Ref<IStreamAssetBundle>& assetArchive);
    /// Always an IStreamAssetBundle.
    base::Ref<ZR_Core::IStreamAsset> GetAssetArchive(const std::string& name, bool autoCreate) override;
    /// The names of archives begin with "/".
    std::string GetAssetArchivePath(const std::string& bundleName) const;

    /// Unloads all on which nobody counts, or with force each of them, and gives their number. All that
    /// aren't loaded are forgotten: who asks for one again gets another.
    int32_t UnloadAllAssets(bool force);
    int32_t UnloadUnused() { return UnloadAllAssets(false); }
    /// Called before an archive is unloaded. Nothing has to be done: its clips outlive it.
    static void CheckDependentAssetsForUnloading(const ZR_Core::IStreamAsset& /*assetArchive*/) {}

    /// Reads the data of all characters, and so gets to know their archives.
    static void PreloadBundles();
    /// At once.
    void LoadAllAnimClips();

    // Lists for developers.
    std::string DumpAll() const { return Dump(false, false); }
    std::string DumpLoaded() const { return Dump(true, false); }
    std::string DumpLoadedUnused() const { return Dump(true, true); }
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
