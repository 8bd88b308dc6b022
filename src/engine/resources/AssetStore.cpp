/*
 * Maps paths to files and loads them as assets on request. A request finds an entry, derives the
 * kind of asset from the extension and the requested class, and passes a reader to GetOrCreate,
 * which returns the existing asset or lets Make decode a new one. An entry has one slot for each
 * kind, so a file can be loaded in several forms. A slot holds its asset strongly in Kept and
 * weakly in Existing, so assets can be released without losing track of those still in use.
 */
#include "engine/resources/AssetStore.h"

#include "base/Text.h"
#include "engine/animation/Animation.h"
#include "engine/assets/Sprite.h"
#include "engine/assets/TextAsset.h"
#include "engine/audio/AudioClip.h"
#include "engine/render/Font.h"
#include "engine/render/Material.h"
#include "engine/resources/AssetLibrary.h"
#include "engine/resources/BackgroundLoad.h"
#include "engine/resources/Model.h"
#include "engine/template/DesignFile.h"
#include "engine/template/GeneratedTemplate.h"
#include "logging/AotLog.h"
#include "logging/Debug.h"

namespace engine {

namespace {
size_t ExtensionAt(std::string_view path) {
    // A dot in a folder name doesn't count: "v1.2/tree" has no extension, while for "a/tree.png"
    // the result is 6.
    const size_t dot = path.rfind('.');
    return dot == path.npos || path.find('/', dot) != path.npos ? path.size() : dot;
}
std::string_view WithoutExtension(std::string_view path) { return path.substr(0, ExtensionAt(path)); }
// Without a slash, rfind returns npos, and npos + 1 wraps to 0, which gives the whole path.
std::string_view LastPart(std::string_view path) { return path.substr(path.rfind('/') + 1); }

class Load final : public AnyLoadRequest {
public:
    void End(base::Ref<engine::Object> found) {
        // Set before Complete, so that the asset is there once the request is done. It is null if
        // nothing was found.
        m_foundAsset = std::move(found);
        Complete();
    }
};
}

void AssetStore::Add(std::string_view path, ReadFile read) {
    // "Textures/Tree.PNG" gets the key "textures/tree", so "tree.png" and "tree.json" in one
    // folder collide and the first stays. Path keeps the extension, which AssetKindFor needs.
    const auto [entry, isNew] =
        m_entries.try_emplace(base::ToLower(WithoutExtension(path)), Entry{std::string(path), std::move(read), {}});
    if (!isNew)
        Debug::LogError("'" + std::string(path) + "' has the same name as '" + entry->second.Path +
                        "' and is ignored.");
}

AssetStore::Entry* AssetStore::FindEntry(std::string_view path) {
    const std::string key = base::ToLower(path);
    // Tries the full path first, because a name may contain a dot: "level1.5" would otherwise be
    // cut to "level1".
    auto found = m_entries.find(key);
    if (found == m_entries.end()) found = m_entries.find(WithoutExtension(key));
    return found == m_entries.end() ? nullptr : &found->second;
}

AssetStore::Entry* AssetStore::FindOrGenerate(std::string_view path) {
    Entry* const found = FindEntry(path);
    if (found || !GeneratesTemplates || !CanGenerateTemplate(path)) return found;
    Aldermoor::Logging::AotLog::Debug("Template '{Path}' has no file, so it is generated from its class.",
                                      std::string(path));
    // The missing reader marks the entry as generated: PathsIn leaves it out, and Make builds it
    // from the class. The ".json" makes it a design.
    return &m_entries.emplace(base::ToLower(path), Entry{std::string(path) + ".json", nullptr, {}}).first->second;
}

BXList<std::string> AssetStore::PathsIn(std::string_view folder) const {
    // The slash keeps "enemy" from matching "enemy2/boss". Keys are sorted, so the matches are
    // adjacent and the loop can stop at the first other key.
    const std::string beginning = folder.empty() ? "" : base::ToLower(folder) + "/";
    BXList<std::string> paths;
    for (auto entry = m_entries.lower_bound(beginning); entry != m_entries.end() && entry->first.starts_with(beginning);
         ++entry)
        if (entry->second.Read) paths.Add(std::string(WithoutExtension(entry->second.Path)));
    return paths;
}

// ---- Loading

base::Ref<Object> AssetStore::Find(std::string_view path, const AssetClass& type) {
    Entry* const entry = FindOrGenerate(path);
    if (!entry) return nullptr;
    const AssetKind kind = AssetKindFor(*entry, type);
    return GetOrCreate(*entry, kind, ReaderOf(*entry, kind));
}

base::Ref<AnyLoadRequest> AssetStore::FindAsync(std::string_view path, const AssetClass& type) {
    const auto request = base::Make<Load>();
    // The callback holds the store and a copy of the path, but refers to `type`, which must
    // outlive the load.
    const auto load = base::Make<BackgroundLoad>(
        [self = base::Ref(this), request, path = std::string(path), &type](const BackgroundLoad& load) {
            // First is nullopt if nothing had to be loaded.
            request->End(load.First() ? *load.First() : self->Find(path, type));
        });
    load->Add(*this, path, type);
    load->Begin();
    return request;
}

AssetStore::AssetKind AssetStore::AssetKindFor(const Entry& entry, const AssetClass& type) {
    const std::string extension = base::ToLower(std::string_view(entry.Path).substr(ExtensionAt(entry.Path)));
    // Comes before the extensions, so that any file can be read as text, even a design.
    if (type.Info == typeid(TextAsset)) return AssetKind::Text;
    if (extension == ".json") return AssetKind::Design;
    if (extension == ".ttf") return AssetKind::Font;
    if (extension == ".ogg" || extension == ".wav" || extension == ".flac") return AssetKind::Sound;
    if (extension == ".glb")
        return type.Info == typeid(AnimationClip) ? AssetKind::Clip
               : type.Info == typeid(Mesh)        ? AssetKind::Mesh
                                                  : AssetKind::Model;
    // Unknown extensions are read as text. A picture becomes a sprite unless a Texture is asked
    // for.
    if (extension != ".png" && extension != ".jpg") return AssetKind::Text;
    return type.Info == typeid(Texture) ? AssetKind::Texture : AssetKind::Sprite;
}

AssetStore::Content AssetStore::ReadContent(const ReadFile& read, AssetKind kind) {
    // Generated entries have no reader and give empty content.
    const base::Bytes bytes = read ? read() : base::Bytes();
    if (kind == AssetKind::Texture || kind == AssetKind::Sprite) return {.Picture = Picture::FromFile(bytes)};
    if (kind == AssetKind::Model || kind == AssetKind::Mesh || kind == AssetKind::Clip)
        return {.Model = Model::Read(bytes)};
    if (kind == AssetKind::Sound) return {.Sound = base::Make<AudioClip>(bytes)};
    if (kind == AssetKind::Design)
        return {.Design = base::Json::Parse(base::AsText(bytes), base::JsonSource::HandWritten)};
    // Text and fonts keep the raw bytes.
    return {.Bytes = bytes};
}

/// The size of the decoded data, which can be much larger than the file. A function template, because
/// AssetStore::Content is private.
template <class Content> static size_t SizeOf(const Content& content) {
    // A picture of 1024 x 1024 counts as 4 MiB, at 4 bytes per pixel. Designs count as 0 here,
    // because BuildDesign reserves their memory once the objects exist.
    size_t size = content.Picture.Pixels.size() * sizeof(Picture::Pixel);
    if (content.Sound) size += content.Sound->MemorySize();
    for (const Model::Node& node : content.Model.Nodes) size += node.Mesh ? node.Mesh->MemorySize() : 0;
    for (const Model::Clip& clip : content.Model.Clips)
        for (const BoneTrack& track : clip.Tracks) size += track.Values.size() * sizeof track.Values[0];
    return size;
}

AssetStore::GetContent AssetStore::ReaderOf(const Entry& entry, AssetKind kind) const {
    // Copies what it needs from the entry and the store, so the reader doesn't depend on either of
    // them later.
    return [read = entry.Read, kind, isInMemory = FileSize > 0, // FileSize only counts files in memory
            memoryLeft = entry.Assets[size_t(kind)].IsCounted ? nullptr : m_memoryLeft] {
        Content{.MemoryLeft = memoryLeft}.ReserveMemory(0); // don't even read the file if the limit is reached
        Content content = ReadContent(read, kind);
        // The reader of a file in memory would keep all files of its archive alive inside the
        // asset, so it isn't passed on.
        if (!isInMemory) content.ReadFileAgain = read;
        content.MemoryLeft = memoryLeft;
        content.ReserveMemory(SizeOf(content));
        return content;
    };
}

base::Ref<Object> AssetStore::GetOrCreate(Entry& entry, AssetKind kind, const GetContent& content) {
    LoadedAsset& loadedAsset = entry.Assets[size_t(kind)];
    // Also makes the store hold an asset again that ReleaseUnused had let go but that is still in
    // use elsewhere.
    loadedAsset.Kept = loadedAsset.Existing.Lock();
    if (loadedAsset.Kept) return loadedAsset.Kept;
    // Reached when making the asset leads back to it, as when A refers to B and B to A. The inner
    // request gets null instead of recursing forever.
    if (loadedAsset.IsBeingCreated) {
        Debug::LogError("'" + entry.Path + "' refers to itself.");
        return nullptr;
    }
    constexpr int32_t MaxDepth = 100;
    // Static because references can lead from one store to another. It is a plain counter, so
    // assets must be created on one thread at a time.
    static int32_t depth = 0; // of nested references between files
    loadedAsset.IsBeingCreated = true;
    ++depth;
    try {
        // Thrown inside the try block, so that the depth and the flag are still reset below. 100
        // levels work; the 101st fails.
        if (depth > MaxDepth) throw base::IOException("The references between files are nested too deeply.");
        loadedAsset.Kept = Make(entry, kind, content);
        loadedAsset.IsCounted = true;
    } catch (...) {
        // The slot stays empty after a failure, so the next request tries again.
        Debug::LogError("'" + entry.Path + "' can't be loaded. " + base::ErrorMessage(std::current_exception()));
    }
    --depth;
    loadedAsset.IsBeingCreated = false;
    // This weak reference finds the asset again after Kept has been cleared.
    loadedAsset.Existing = loadedAsset.Kept;
    return loadedAsset.Kept;
}

static base::Ref<Object> RunToEnd(Routine<base::Ref<Object>> building) {
    // Takes the steps without a pause, because a synchronous Find needs the finished object.
    while (building.Step()) {
    }
    return building.Value();
}

base::Ref<Object> AssetStore::Make(Entry& entry, AssetKind kind, const GetContent& content) {
    const auto withName = [&](const auto& asset) {
        asset->SetName(std::string(LastPart(WithoutExtension(entry.Path))));
        return asset;
    };
    switch (kind) {
    case AssetKind::Text: return withName(base::Make<TextAsset>(content().Bytes));
    case AssetKind::Texture: {
        Content read = content();
        const auto texture = base::Make<Texture>(std::move(read.Picture));
        if (read.ReadFileAgain) texture->SetReader([again = read.ReadFileAgain] { return Picture::FromFile(again()); });
        return withName(texture);
    }
    case AssetKind::Sprite: {
        // Uses the texture slot of the same entry, so a sprite and a direct request for the
        // texture share one Texture. The reader fits, because ReadContent treats both kinds alike.
        const auto texture = base::As<Texture>(GetOrCreate(entry, AssetKind::Texture, content));
        return texture ? withName(base::Make<Sprite>(texture)) : nullptr;
    }
    case AssetKind::Model:
        return content().Model.MakeTemplate(
            [](const std::string& name) { return Resources::Load<Material>("materials/" + name); });
    case AssetKind::Mesh: {
        const Model model = content().Model;
        // Takes the first node that has a mesh; a model without any gives null.
        const auto node = std::ranges::find_if(model.Nodes, [](const Model::Node& node) { return bool(node.Mesh); });
        return node == model.Nodes.end() ? nullptr : withName(node->Mesh);
    }
    case AssetKind::Clip: {
        Model model = content().Model;
        // Further clips in the file are ignored.
        return model.Clips.empty() ? nullptr : withName(Model::MakeClip(std::move(model.Clips[0])));
    }
    case AssetKind::Sound: {
        const Content read = content();
        if (read.ReadFileAgain) read.Sound->SetReader(read.ReadFileAgain);
        return withName(read.Sound);
    }
    case AssetKind::Font: return withName(base::Make<Font>(content().Bytes));
    case AssetKind::Design: {
        if (!entry.Read) return GenerateTemplate(WithoutExtension(entry.Path));
        Content read = content();
        // The object may have been built already; otherwise it is built here in one go.
        const auto built = read.BuiltObject ? read.BuiltObject : RunToEnd(BuildDesign(std::move(read), entry.Path));
        const auto asset = base::As<Asset>(built);
        // An object that isn't an Asset is returned without setting a name.
        return asset ? withName(asset) : built;
    }
    }
    return nullptr;
}

/// An estimate: some kilobytes for each object, and one for each component.
static size_t MemoryOf(const SceneObject& object) {
    // An object with 3 components counts as (4 + 3) * 1024 = 7168 bytes, plus its children.
    size_t size = (4 + object.Components().size()) << 10;
    for (int32_t i = 0; i < object.ChildCount(); ++i) size += MemoryOf(object.Child(i));
    return size;
}

// Takes its parameters by value, because a coroutine can outlast the caller's variables.
Routine<base::Ref<Object>> AssetStore::BuildDesign(Content design, std::string path) {
    const auto built = co_await ReadInSteps(std::move(design.Design),
                                            {.Path = std::move(path), .FindAsset = AssetLibrary::FindReferenced});
    // The size is known only after building, so a template beyond the limit is noticed here. Other
    // objects aren't counted.
    if (const auto object = base::As<SceneObject>(built)) design.ReserveMemory(MemoryOf(*object));
    co_return built;
}

// ---- Loaded assets

void AssetStore::CollectLoaded(BXList<base::Ref<engine::Object>>& loaded) const {
    // Goes by the weak references, so it includes assets that the store no longer holds but others
    // still use.
    for (const auto& [path, entry] : m_entries)
        for (const LoadedAsset& loadedAsset : entry.Assets)
            if (auto asset = loadedAsset.Existing.Lock()) loaded.Add(std::move(asset));
}

void AssetStore::Unload(const engine::Object& asset) {
    // Clears the whole slot, so the next request loads the file anew, while current users keep the
    // old object.
    for (auto& [path, entry] : m_entries)
        for (LoadedAsset& loadedAsset : entry.Assets)
            if (loadedAsset.Existing == &asset) loadedAsset = {};
}

void AssetStore::ReleaseUnused() {
    // Drops just the strong references. Assets in use elsewhere survive and are found again
    // through Existing, so no second copy is loaded.
    for (auto& [path, entry] : m_entries)
        for (LoadedAsset& loadedAsset : entry.Assets) loadedAsset.Kept = nullptr;
}

}
