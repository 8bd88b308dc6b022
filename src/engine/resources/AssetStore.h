#pragma once

#include "base/Bytes.h"
#include "base/Json.h"
#include "engine/resources/Resources.h"
#include "engine/routine/Routine.h"

#include <array>
#include <atomic>
#include <functional>
#include <map>

namespace engine {

/// The assets of a folder or archive. Each asset is loaded on first use and kept until ReleaseUnused.
class AssetStore final : public base::Object {
public:
    /// Called on any thread, possibly after the store was destroyed.
    using ReadFile = std::function<base::Bytes()>;

    /// Whether a template without a file is generated from its class, see GenerateTemplate.
    bool GeneratesTemplates = false;
    /// The size of the files that are kept in memory, in bytes.
    size_t FileSize = 0;
    /// Limits the total memory of all assets that are loaded from now on. Loading an asset beyond the limit fails.
    void LimitMemory(int64_t bytes) { m_memoryLeft = std::make_shared<std::atomic<int64_t>>(bytes); }

    /// The path's extension determines the file type. If two paths only differ in case or extension, the second one is
    /// reported and ignored.
    void Add(std::string_view path, ReadFile read);

    bool Has(std::string_view path) { return FindEntry(path); }
    /// Doesn't include generated templates.
    BXList<std::string> PathsIn(std::string_view folder) const;
    base::Ref<engine::Object> Find(std::string_view path, const AssetClass& type);
    base::Ref<AnyLoadRequest> FindAsync(std::string_view path, const AssetClass& type);

    void CollectLoaded(BXList<base::Ref<engine::Object>>& loaded) const;
    void Unload(const engine::Object& asset);
    void ReleaseUnused();

private:
    friend class BackgroundLoad;
    /// The types of assets that a file can be loaded as. A design is a template or a data asset, see DesignFile.h.
    enum class AssetKind { Text, Texture, Sprite, Font, Sound, Model, Mesh, Clip, Design };
    struct LoadedAsset {
        base::Weak<engine::Object> Existing; // null once nothing uses the asset any more
        base::Ref<engine::Object> Kept;      // null after ReleaseUnused, until it is requested again
        bool IsBeingCreated = false;
        bool IsCounted = false; // its size is included in the memory limit
    };
    struct Entry {
        std::string Path;
        ReadFile Read;                     // empty for a generated template
        std::array<LoadedAsset, 9> Assets; // by AssetKind
    };
    /// The data that can be read on any thread. The asset itself is created on the main thread.
    struct Content;
    using GetContent = std::function<Content()>;

    Entry* FindEntry(std::string_view path);
    Entry* FindOrGenerate(std::string_view path);
    static AssetKind AssetKindFor(const Entry& entry, const AssetClass& type);
    static Content ReadContent(const ReadFile& read, AssetKind kind);
    /// The returned function can be called on any thread.
    GetContent ReaderOf(const Entry& entry, AssetKind kind) const;
    static base::Ref<engine::Object> GetOrCreate(Entry& entry, AssetKind kind, const GetContent& content);
    static base::Ref<engine::Object> Make(Entry& entry, AssetKind kind, const GetContent& content);
    static Routine<base::Ref<engine::Object>> BuildDesign(Content design, std::string path);

    std::map<std::string, Entry, std::less<>> m_entries; // by lowercase path, without extension
    std::shared_ptr<std::atomic<int64_t>> m_memoryLeft;  // the remaining memory; null: unlimited
};

}
