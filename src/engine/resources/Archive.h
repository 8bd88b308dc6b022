#pragma once

#include "base/Bytes.h"
#include "engine/resources/Resources.h"

#include <filesystem>

namespace engine {

class AssetStore;

/// Assets and scenes that are packed into one ZIP file, or lie in a folder while they are worked on. The name of each
/// is its path in there without extension. "manifest.json", where there is one, gives further names to some files: {
/// "attack_2": "attack.json" }. Scenes can be loaded while their archive is open. It closes with its last Ref; assets
/// that were taken from it stay usable.
class Archive final : public base::Object {
public:
    class OpenRequest;

    /// Null when it can't be read, which is logged.
    static base::Ref<Archive> Open(const std::filesystem::path& path);
    static base::Ref<Archive> Open(const base::Bytes& content);
    static base::Ref<OpenRequest> OpenAsync(std::filesystem::path path);
    /// The bytes of a ZIP file, which may come from anybody.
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
    /// What its files take, in bytes.
    size_t MemorySize() const;

private:
    const base::Ref<AssetStore> m_assets;
};

class Archive::OpenRequest final : public Request {
public:
    /// Null while it isn't done, and when the archive can't be read.
    const base::Ref<Archive>& Opened() const noexcept { return m_opened; }

private:
    friend class Archive;
    template <class ReadFiles> static base::Ref<OpenRequest> Start(ReadFiles readFiles);
    base::Ref<Archive> m_opened;
};

}
