#pragma once

#include "base/Errors.h"
#include "engine/assets/Picture.h"
#include "engine/audio/AudioClip.h"
#include "engine/resources/AssetStore.h"
#include "engine/resources/Model.h"

#include <map>

namespace engine {

struct AssetStore::Content {
    base::Bytes Bytes;
    engine::Picture Picture;
    engine::Model Model;
    base::Ref<AudioClip> Sound;
    base::Json Design;
    base::Ref<engine::Object> BuiltObject;            // the design's object, if it has already been created
    ReadFile ReadFileAgain;                           // to reload textures and sounds; not set if the file is in memory
    std::shared_ptr<std::atomic<int64_t>> MemoryLeft; // the remaining memory of the store; null: unlimited

    /// Throws IOException if the limit is exceeded.
    void ReserveMemory(size_t bytes) const {
        if (MemoryLeft && (*MemoryLeft -= int64_t(bytes)) < 0)
            throw base::IOException("The unpacked archive is too large.");
    }
};

/// Loads assets with everything they refer to, directly or indirectly. The files are read on the thread pool; then the
/// assets are created on the main thread in small steps, so that they don't delay any frame.
class BackgroundLoad final : public base::Object {
public:
    using Done = std::function<void(const BackgroundLoad& load)>;
    explicit BackgroundLoad(Done done) : m_onDone(std::move(done)) {}

    /// Call it before Begin. Does nothing if the asset doesn't exist or is already loaded.
    void Add(AssetStore& store, std::string_view path, const AssetClass& type);
    /// Adds assets of the resources and open archives, by their paths.
    void Add(const std::vector<std::string>& names);
    /// Returns the paths of the assets that a design refers to. Thread-safe.
    static std::vector<std::string> NamesIn(const base::Json& design);
    /// Call it after the last Add. `done` is called in a later frame, when everything is loaded.
    void Begin() { EndReading(); }
    /// The first asset that was added, or null if it can't be read. Nullopt if it doesn't exist or was already loaded.
    const std::optional<base::Ref<engine::Object>>& First() const { return m_first; }

private:
    struct Piece {
        base::Ref<AssetStore> Store;
        AssetStore::Entry* Entry;
        AssetStore::AssetKind Kind;
        AssetStore::GetContent Content;   // only call it once, since the content isn't kept; rethrows read errors
        std::vector<Piece*> Dependencies; // referenced assets, which are created first
        bool IsBegun = false;
    };
    /// Starts reading the asset, unless that has already happened.
    Piece* StartReading(AssetStore& store, std::string_view path, const AssetClass& type);
    std::vector<Piece*> StartReadingAll(const std::vector<std::string>& names);
    void EndReading();
    Routine<> MakeAll();
    Routine<base::Ref<engine::Object>> Make(Piece* piece, int32_t depth = 0);
    /// Builds a design in steps, and returns content from which the asset can be created immediately.
    static Routine<AssetStore::GetContent> Build(AssetStore::GetContent design, std::string path);

    Done m_onDone;
    std::optional<base::Ref<engine::Object>> m_first;
    std::map<std::pair<const AssetStore::Entry*, AssetStore::AssetKind>, Piece> m_pieces;
    std::vector<Piece*> m_requestedPieces; // the requested assets; they refer to all others
    int32_t m_pendingReads = 1;            // includes 1 until Begin is called
};

}
