/*
 * Turns requested assets, and the assets they refer to, into pieces that are first read and then
 * created. StartReading adds a piece to m_pieces and reads its file in the background; a task on
 * the main thread then stores the content and starts reading whatever the file refers to.
 * m_pendingReads counts the reads under way, plus one until Begin is called. When it reaches 0,
 * MakeAll creates the pieces one after another, dependencies first, and calls m_onDone.
 */
#include "engine/resources/BackgroundLoad.h"

#include "base/Json.h"
#include "engine/animation/AnimationClip.h"
#include "engine/render/Drawing.h"
#include "engine/resources/AssetLibrary.h"
#include "engine/routine/MainThread.h"
#include "engine/routine/MainThreadWork.h"

#include <future>

namespace engine {

namespace {

// Takes the value of a "template" key as it is, and cuts the prefix off texts like "res:ui/icon",
// which yields "ui/icon". Repeated names stay in the list; StartReading doesn't read them twice.
void CollectNames(const base::Json& json, std::vector<std::string>& names) {
    for (const base::Json& item : json.Items()) CollectNames(item, names);
    for (const auto& [key, value] : json.Members()) {
        const std::string* text = value.As<std::string>();
        if (text && key == "template") names.push_back(*text);
        CollectNames(value, names);
    }
    const std::string* text = json.As<std::string>();
    if (text && text->starts_with("res:")) names.push_back(text->substr(4));
}

}

std::vector<std::string> BackgroundLoad::NamesIn(const base::Json& design) {
    std::vector<std::string> names;
    CollectNames(design, names);
    return names;
}

void BackgroundLoad::Add(const std::vector<std::string>& names) {
    for (Piece* piece : StartReadingAll(names)) m_requestedPieces.push_back(piece);
}

void BackgroundLoad::Add(AssetStore& store, std::string_view path, const AssetClass& type) {
    if (Piece* const piece = StartReading(store, path, type)) m_requestedPieces.push_back(piece);
}

std::vector<BackgroundLoad::Piece*> BackgroundLoad::StartReadingAll(const std::vector<std::string>& names) {
    const AssetLibrary& library = AssetLibrary::Current();
    std::vector<Piece*> pieces;
    for (const std::string& name : names) {
        // Animations are loaded as clips. Loading them as models would be useless: their files would be read again for
        // the clips, in a single frame.
        const bool isAnimation = name.starts_with("animation/");
        const AssetClass& type = isAnimation ? AssetClass::Of<AnimationClip>() : AssetClass::Of<engine::Object>();
        if (Piece* piece = StartReading(library.FindStore(name, library.Resources), name, type))
            pieces.push_back(piece);
    }
    return pieces;
}

BackgroundLoad::Piece* BackgroundLoad::StartReading(AssetStore& store, std::string_view path, const AssetClass& type) {
    AssetStore::Entry* const entry = store.FindOrGenerate(path);
    if (!entry) return nullptr;
    const AssetStore::AssetKind kind = AssetStore::AssetKindFor(*entry, type);
    if (entry->Assets[size_t(kind)].Existing.IsAlive()) return nullptr;
    // Pointers to the elements of a std::map stay valid when others are added, so pieces can refer
    // to each other. A second request finds the existing piece, which also ends the reading of
    // circular references.
    const auto [found, isNew] = m_pieces.try_emplace({entry, kind}, Piece{base::Ref(&store), entry, kind, {}, {}});
    Piece* const piece = &found->second;
    if (!isNew) return piece;
    ++m_pendingReads;
    MainThreadWork::Prepare([self = base::Ref(this), piece, read = store.ReaderOf(*entry, kind)] {
        std::vector<std::string> names;
        // The task keeps an exception from read() in the future, so it is thrown when the content
        // is requested; the names stay empty then.
        std::packaged_task<AssetStore::Content()> task([&] {
            AssetStore::Content content = read();
            CollectNames(content.Design, names);
            for (const Model::Node& node : content.Model.Nodes)
                for (const std::string& material : node.Materials) names.push_back("materials/" + material);
            return content;
        });
        task();
        const auto content = std::make_shared<std::future<AssetStore::Content>>(task.get_future());
        MainThread::Post([=] {
            piece->Content = [content] { return content->get(); };
            // References are counted before this read is subtracted, or the count could reach 0
            // too early. With 1 pending read and 2 new references, it goes from 1 to 3 and then to
            // 2.
            piece->Dependencies = self->StartReadingAll(names);
            self->EndReading();
        });
    });
    return piece;
}

void BackgroundLoad::EndReading() {
    if (--m_pendingReads == 0) MainThread::Post([self = base::Ref(this)] { MainThreadWork::Add(self->MakeAll()); });
}

Routine<> BackgroundLoad::MakeAll() {
    for (Piece* piece : m_requestedPieces) {
        const auto asset = co_await Make(piece);
        // The optional counts as set even if it holds null, so a failed first asset isn't replaced
        // by the next one.
        if (!m_first) m_first = asset;
    }
    m_onDone(*this);
}

/// Creates the referenced assets first; otherwise, all of them would be created in the same step.
Routine<base::Ref<Object>> BackgroundLoad::Make(Piece* piece, int32_t depth) {
    constexpr int32_t MaxDepth = 100; // deeper references aren't loaded at all, see AssetStore::GetOrCreate
    // IsBegun is set before the dependencies are created. If A and B refer to each other, Make(A)
    // calls Make(B), whose call of Make(A) returns null at once, so B is created first.
    if (std::exchange(piece->IsBegun, true) || depth > MaxDepth) co_return nullptr;
    for (Piece* dependency : piece->Dependencies) co_await Make(dependency, depth + 1);
    AssetStore::Entry& entry = *piece->Entry;
    const bool isLoaded = entry.Assets[size_t(piece->Kind)].Existing.IsAlive();
    // Generated templates have no file, so their Read function is empty and there is no design to build.
    if (piece->Kind == AssetStore::AssetKind::Design && entry.Read && !isLoaded)
        piece->Content = co_await Build(piece->Content, entry.Path);
    const auto asset = AssetStore::GetOrCreate(entry, piece->Kind, piece->Content);
    co_await NextFrame();
    if (const auto model = piece->Kind == AssetStore::AssetKind::Model ? base::As<SceneObject>(asset) : nullptr) {
        Drawing::Current().Upload(*model);
        co_await NextFrame();
    }
    co_return asset;
}

Routine<AssetStore::GetContent> BackgroundLoad::Build(AssetStore::GetContent design, std::string path) {
    // An error is caught here and thrown again when the content is requested, so GetOrCreate meets
    // it in the same way as the read errors of other kinds.
    try {
        const auto built = co_await AssetStore::BuildDesign(design(), path);
        co_return [built] { return AssetStore::Content{.BuiltObject = built}; };
    } catch (...) {
        co_return [error = std::current_exception()]() -> AssetStore::Content { std::rethrow_exception(error); };
    }
}

}
