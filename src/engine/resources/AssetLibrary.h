#pragma once

#include "core/utils/Singleton.h"
#include "engine/resources/AssetStore.h"

#include <filesystem>

namespace engine {

/// Everything that the running program can load: resources, scenes, and the content of open archives. Owned by the
/// application. Game code uses the classes Resources, Archive and Scenes instead.
class AssetLibrary {
public:
    AssetLibrary();
    AssetLibrary(const AssetLibrary&) = delete;
    static AssetLibrary& Current() { return *BX::Core::SingletonManual<AssetLibrary>::Instance(); }

    void Open(base::Ref<AssetStore> archive);
    /// Does nothing if the application has already ended.
    static void Close(const AssetStore& archive) noexcept;

    const base::Ref<AssetStore> Resources;
    const base::Ref<AssetStore> Scenes;
    /// Includes the archives.
    std::vector<base::Ref<AssetStore>> GetStores() const;

    /// The most recently opened archive that contains the path, or else `defaultStore`.
    AssetStore& FindStore(std::string_view path, const base::Ref<AssetStore>& defaultStore) const;
    /// Finds an asset that a template or a settings file refers to. `type` only decides what the file is loaded as,
    /// for example a texture or a sprite. The caller checks the class.
    static base::Ref<Object> FindReferenced(std::string_view path, const std::type_info& type);

private:
    std::vector<base::Ref<AssetStore>> m_archives;
    BX::Core::Registered<AssetLibrary> m_registered{*this};
};

}
