#pragma once

#include "base/Bytes.h"
#include "engine/resources/Resources.h"

#include <filesystem>

namespace engine {

class AssetStore;

/// Assets and scenes in a ZIP file, or in a folder during development. The name of each is its path in the archive,
/// without the extension. An optional "manifest.json" defines additional names for files:
///
///     { "attack_2": "attack.json" }
///
/// Scenes can be loaded while their archive is open. It is closed when its last Ref is released; assets loaded from it
/// remain usable.
class Archive final : public base::Object {
public:
    class OpenRequest;

    /// Logs an error and returns null if the archive can't be read.
    static base::Ref<Archive> Open(const std::filesystem::path& path);
    static base::Ref<Archive> Open(const base::Bytes& content);
    static base::Ref<OpenRequest> OpenAsync(std::filesystem::path path);
    /// Opens a ZIP file in memory. The file may be untrusted.
    static base::Ref<OpenRequest> OpenAsync(base::Bytes content);

    explicit Archive(base::Ref<AssetStore> assets);
    ~Archive() override;

    BXList<std::string> Names() const;
    template <class T> base::Ref<T> Load(std::string_view name) const {
        return Cast<T>(Find(name, AssetClass::Of<T>()));
    }
    template <class T> LoadRequest<T> LoadAsync(std::string_view name) const {
        return LoadRequest<T>(FindAsync(name, AssetClass::Of<T>()));
    }
    base::Ref<engine::Object> Find(std::string_view name, const AssetClass& type) const;
    base::Ref<AnyLoadRequest> FindAsync(std::string_view name, const AssetClass& type) const;
    /// The size of its files in memory, in bytes.
    size_t MemorySize() const;

private:
    const base::Ref<AssetStore> m_assets;
};

class Archive::OpenRequest final : public Request {
public:
    /// Null while the request isn't done, or if the archive can't be read.
    const base::Ref<Archive>& Opened() const noexcept { return m_openedArchive; }

private:
    friend class Archive;
    template <class ReadFiles> static base::Ref<OpenRequest> Start(ReadFiles readFiles);
    base::Ref<Archive> m_openedArchive;
};

}
