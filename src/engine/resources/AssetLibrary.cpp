/*
 * Keeps the stores for resources and scenes together with those of open archives, and decides
 * which store serves a path. The two fixed stores are filled from folders at the start, while
 * archives come and go through Open and Close. Archives are searched from newest to oldest, ahead
 * of the default store.
 */
#include "engine/resources/AssetLibrary.h"

#include "base/File.h"
#include "engine/device/Folders.h"

namespace engine {

using BX::Core::SingletonManual;

namespace {
void AddFiles(AssetStore& store, const std::filesystem::path& folder,
              const std::function<bool(std::string_view)>& isWanted) {
    // A folder that doesn't exist simply adds nothing.
    if (!exists(folder)) return;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        // Forward slashes on every platform, as the store's paths expect.
        const std::string path = entry.path().lexically_relative(folder).generic_string();
        // Remembers just the file's path; the content is read when the asset is loaded.
        if (entry.is_regular_file() && isWanted(path))
            store.Add(path, [file = entry.path()] { return base::ReadFile(file); });
    }
}

/// Hand-made files take precedence over generated ones.
base::Ref<AssetStore> MakeStore(std::string_view folder) {
    const auto store = base::Make<AssetStore>();
    AddFiles(*store, Folders::Content / folder, [](std::string_view) { return true; });
    AddFiles(*store, Folders::Generated() / folder, [&](std::string_view path) { return !store->Has(path); });
    return store;
}
}

AssetLibrary::AssetLibrary() : Resources(MakeStore("resources")), Scenes(MakeStore("scenes")) {
    Resources->GeneratesTemplates = true;
}

void AssetLibrary::Open(base::Ref<AssetStore> archive) { m_archives.push_back(std::move(archive)); }

void AssetLibrary::Close(const AssetStore& archive) noexcept {
    // Compares addresses, so it removes this very store and not one with equal content.
    if (const auto library = SingletonManual<AssetLibrary>::Instance())
        std::erase_if(library->m_archives, [&](const auto& open) { return open == &archive; });
}

std::vector<base::Ref<AssetStore>> AssetLibrary::GetStores() const {
    auto stores = m_archives;
    stores.insert(stores.end(), {Resources, Scenes});
    return stores;
}

AssetStore& AssetLibrary::FindStore(std::string_view path, const base::Ref<AssetStore>& defaultStore) const {
    // Backwards, so that if archives A and then B contain the same path, B is used.
    const auto found = std::ranges::find_if(m_archives.rbegin(), m_archives.rend(),
                                            [&](const auto& archive) { return archive->Has(path); });
    // The default store is returned without checking that it has the path; its Find then returns
    // null.
    return found == m_archives.rend() ? *defaultStore : **found;
}

base::Ref<Object> AssetLibrary::FindReferenced(std::string_view path, const std::type_info& type) {
    // The cast passes the object on unchanged. `any` ends with this call, which suffices because
    // Find is synchronous.
    const AssetClass any{type, [](Object& asset) -> void* { return &asset; }};
    return Current().FindStore(path, Current().Resources).Find(path, any);
}

}
