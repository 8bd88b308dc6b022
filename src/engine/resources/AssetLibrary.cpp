#include "engine/resources/AssetLibrary.h"

#include "base/File.h"
#include "engine/device/Folders.h"

namespace engine {

using BX::Core::SingletonManual;

namespace {
base::Ref<AssetStore> MakeStore(const std::filesystem::path& folder) {
    const auto store = base::Make<AssetStore>();
    if (!exists(folder)) return store;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file())
            store->Add(entry.path().lexically_relative(folder).generic_string(),
                       [path = entry.path()] { return base::ReadFile(path); });
    return store;
}
}

AssetLibrary::AssetLibrary()
    : Resources(MakeStore(Folders::Resources())), Scenes(MakeStore(Folders::Content / "scenes")) {
    Resources->GeneratesTemplates = true;
    SingletonManual<AssetLibrary>::SetInstance(this);
}

AssetLibrary::~AssetLibrary() { SingletonManual<AssetLibrary>::SetInstance(nullptr); }

void AssetLibrary::Open(base::Ref<AssetStore> archive) { m_archives.push_back(std::move(archive)); }

void AssetLibrary::Close(const AssetStore& archive) noexcept {
    if (const auto library = SingletonManual<AssetLibrary>::Instance())
        std::erase_if(library->m_archives, [&](const auto& open) { return open == &archive; });
}

std::vector<base::Ref<AssetStore>> AssetLibrary::All() const {
    auto all = m_archives;
    all.insert(all.end(), {Resources, Scenes});
    return all;
}

AssetStore& AssetLibrary::HolderOf(std::string_view path, const base::Ref<AssetStore>& home) const {
    const auto found = std::ranges::find_if(m_archives.rbegin(), m_archives.rend(),
                                            [&](const auto& archive) { return archive->Has(path); });
    return found == m_archives.rend() ? *home : **found;
}

base::Ref<Object> AssetLibrary::FindReferred(std::string_view path, const std::type_info& type) {
    const AssetClass any{type, [](Object& asset) -> void* { return &asset; }};
    return Current().HolderOf(path, Current().Resources).Find(path, any);
}

}
