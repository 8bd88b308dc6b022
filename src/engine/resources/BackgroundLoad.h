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
    base::Ref<engine::Object> Built;            // of the design, if that is done already
    ReadFile ReadAgain;                         // none for what lies in memory
    std::shared_ptr<std::atomic<int64_t>> Room; // that all assets of the store have left; none: as much as they take

    /// Throws IOException when there is too little.
    void TakeRoom(size_t bytes) const {
        if (Room && (*Room -= int64_t(bytes)) < 0)
            throw base::IOException("Its archive is too large when it is unpacked.");
    }
};

/// Reads assets in the thread pool, with all that they name, and what that names in turn. Then they are made on the
/// main thread, piece by piece, so that no frame waits for them.
class BackgroundLoad final : public base::Object {
public:
    using Done = std::function<void(const BackgroundLoad& load)>;
    explicit BackgroundLoad(Done done) : m_done(std::move(done)) {}

    /// Before Begin. Nothing happens for what is missing or known.
    void Add(AssetStore& store, std::string_view path, const AssetClass& type);
    /// Adds assets of the resources and open archives, by their paths.
    void Add(const std::vector<std::string>& names);
    /// What a design names. Any thread.
    static std::vector<std::string> NamesIn(const base::Json& design);
    /// `done` runs in a later frame, when everything is there.
    void Begin() { EndReading(); }
    /// What has become of the first that was added: null when it can't be read. None: it was missing or known.
    const std::optional<base::Ref<engine::Object>>& First() const { return m_first; }

private:
    struct Piece {
        base::Ref<AssetStore> Store;
        AssetStore::Entry* Entry;
        AssetStore::Form Form;
        AssetStore::GetContent Content; // once, since it may be large; throws what reading has thrown
        std::vector<Piece*> Named;      // made before it
        bool IsBegun = false;
    };
    /// Begins to read it, unless somebody else has named it too.
    Piece* Find(AssetStore& store, std::string_view path, const AssetClass& type);
    std::vector<Piece*> FindAll(const std::vector<std::string>& names);
    void EndReading();
    Routine<> MakeAll();
    Routine<base::Ref<engine::Object>> Make(Piece* piece, int32_t depth = 0);
    /// What its asset can be made of at once.
    static Routine<AssetStore::GetContent> Build(AssetStore::GetContent design, std::string path);

    Done m_done;
    std::optional<base::Ref<engine::Object>> m_first;
    std::map<std::pair<const AssetStore::Entry*, AssetStore::Form>, Piece> m_pieces;
    std::vector<Piece*> m_wanted; // all others are named by these
    int32_t m_reading = 1;        // until Begin
};

}
