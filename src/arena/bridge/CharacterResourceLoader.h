#pragma once

#include "app/streaming/StreamArchives.h"
#include "core/collections/BXDictionary.h"
#include "engine/resources/Resources.h"
#include "game/battle/session/SceneServices.h"
#include "game/characters/respawn/CharacterRespawnData.h"
#include "game/data/util/EngineServices.h"

namespace Vevozu::Engine {

using ZR_Core::CharacterRespawnData;

/// Brings a character into the battle.
struct ICharacterSpawner {
    virtual ~ICharacterSpawner() = default;
    virtual void Respawn(const CharacterRespawnData& data) = 0;
};

/// What has to be in memory before a character can appear: his clips and a copy of his renderer, which waits switched
/// off. Loading throws when there is no archive or no template for him.
class CharacterResources final : public base::Object {
public:
    ActionNative<CharacterResources&> EventCompleted;
    CharacterRespawnData RespawnData;
    bool SuccessfullyCompleted = false;

    void Init(const CharacterRespawnData& data);
    /// Waits for nothing; his clips may come later.
    void LoadSync();
    /// The caller's from now on.
    engine::Handle<engine::SceneObject> RetrieveRendererInstance();
    void DeInit();

    static std::string GetCharacterTemplatePath(CharacterViewType viewType);

private:
    using Template = StreamAsset<engine::SceneObject>;

    void TakeArchive();
    void TakeTemplate();
    /// Calls the handler when the asset is there, which may be now.
    template <auto OnLoaded> void Await(auto& asset, auto& loaded) {
        loaded += Method<OnLoaded>(this);
        if (asset.IsLoaded())
            (this->*OnLoaded)(asset);
        else if (!asset.IsLoading())
            asset.LoadAsync();
    }
    void OnArchiveLoaded(IStreamAssetBundle&);
    void OnTemplateLoaded(Template&);
    void MakeInstance();
    void TryComplete(bool isSync = false);
    void Complete();
    void Log(const std::string& message) const;

    base::Ref<IStreamAssetBundle> m_assetArchive;
    base::Ref<Template> m_rendererResource;
    engine::Handle<engine::SceneObject> m_rendererInstance;
};

class CharacterResourceLoader final : public ZR_Core::Interfaces::ICharacterResourceLoader {
public:
    /// Asked for again, the first request ends without success.
    void PrepareResources(const CharacterRespawnData& data, Callback callback) override;
    void ClearResources(uint32_t characterUID) override;
    /// Throws when nothing was prepared for him.
    engine::Handle<engine::SceneObject> RetrieveRendererInstance(uint32_t characterUID);
    /// At once, whatever is still missing.
    void Respawn(uint32_t characterUID, Vector3f position, Vector3f direction, ICharacterSpawner& spawner);
    void SyncRespawn(const CharacterRespawnData& data, ICharacterSpawner& spawner) { spawner.Respawn(data); }
    base::Ptr<CharacterResources> GetCharacterResources(uint32_t characterUID) const;
    /// All requests that still wait end without success.
    void Dispose();

private:
    struct Prepared {
        base::Ref<CharacterResources> Resources;
        Callback Pending; // empty once it was called
    };
    void OnCharacterResourcesCompleted(CharacterResources& resources);
    void Remove(size_t index);
    size_t IndexOf(uint32_t characterUID) const;

    std::vector<Prepared> m_preparedResources;
};

}
