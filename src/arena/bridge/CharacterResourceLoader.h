#pragma once

#include "app/streaming/StreamArchives.h"
#include "core/collections/BXDictionary.h"
#include "engine/resources/Resources.h"
#include "game/battle/session/SceneServices.h"
#include "game/characters/respawn/CharacterRespawnData.h"
#include "game/data/util/EngineServices.h"

namespace Vevozu::Engine {

using ZR_Core::CharacterRespawnData;

/// Spawns a character in the battle.
struct ICharacterSpawner {
    virtual ~ICharacterSpawner() = default;
    virtual void Respawn(const CharacterRespawnData& data) = 0;
};

/// The resources with which a character appears: its animations, and a disabled copy of its renderer. Loading throws if
/// the character has no archive or no template.
class CharacterResources final : public base::Object {
public:
    ActionNative<CharacterResources&> EventCompleted;
    CharacterRespawnData RespawnData;
    bool SuccessfullyCompleted = false;

    void Init(const CharacterRespawnData& data);
    /// For characters that must appear now: loads everything but the animations, which may follow later.
    void LoadSync();
    /// Passes the ownership to the caller.
    engine::Handle<engine::SceneObject> RetrieveRendererInstance();
    void DeInit();

    static std::string GetCharacterTemplatePath(CharacterViewType viewType);

private:
    using Template = StreamAsset<engine::SceneObject>;

    void FindArchive();
    void FindTemplate();
    /// Calls the handler when the asset is loaded, possibly immediately.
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
    /// If a character is requested again, the first request fails.
    void PrepareResources(const CharacterRespawnData& data, Callback callback) override;
    void ClearResources(uint32_t characterUID) override;
    /// Throws if nothing was prepared for the character.
    engine::Handle<engine::SceneObject> RetrieveRendererInstance(uint32_t characterUID);
    /// Respawns the character immediately, even if its animations aren't loaded yet.
    void Respawn(uint32_t characterUID, Vector3f position, Vector3f direction, ICharacterSpawner& spawner);
    /// For characters that were already in the battle when the player joined.
    void SyncRespawn(const CharacterRespawnData& data, ICharacterSpawner& spawner) { spawner.Respawn(data); }
    base::Ptr<CharacterResources> GetCharacterResources(uint32_t characterUID) const;
    /// All pending requests fail.
    void Dispose();

private:
    struct PreparedCharacter {
        base::Ref<CharacterResources> Resources;
        Callback Pending; // empty once it has been called or isn't needed any more
    };
    void OnCharacterResourcesCompleted(CharacterResources& resources);
    void Remove(size_t index);
    size_t IndexOf(uint32_t characterUID) const;

    std::vector<PreparedCharacter> m_preparedResources;
};

}
