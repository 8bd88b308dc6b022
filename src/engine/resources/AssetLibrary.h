#pragma once

#include "core/utils/Singleton.h"
#include "engine/resources/AssetStore.h"

#include <filesystem>

namespace engine {

/// Everything that the running program can load: its resources, its scenes, and what is in open archives. The
/// application makes it; game code uses Resources, Archive and Scenes.
class AssetLibrary {
public:
    AssetLibrary();
    AssetLibrary(const AssetLibrary&) = delete;
    static AssetLibrary& Current() { return *BX::Core::SingletonManual<AssetLibrary>::Instance(); }

    void Open(base::Ref<AssetStore> archive);
    /// Does nothing when the program has ended before the archive.
    static void Close(const AssetStore& archive) noexcept;

    const base::Ref<AssetStore> Resources;
    const base::Ref<AssetStore> Scenes;
    /// With the archives.
    std::vector<base::Ref<AssetStore>> All() const;

    /// The newest archive that has the path, or else `home`.
    AssetStore& HolderOf(std::string_view path, const base::Ref<AssetStore>& home) const;
    /// What design files refer to. Their reader compares the class.
    static base::Ref<Object> FindReferred(std::string_view path, const std::type_info& type);

private:
    std::vector<base::Ref<AssetStore>> m_archives;
    BX::Core::Registered<AssetLibrary> m_registered{*this};
};

}
