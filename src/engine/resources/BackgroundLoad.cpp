#include "engine/resources/BackgroundLoad.h"

#include "base/Json.h"
#include "base/ThreadPool.h"
#include "engine/app/MainThread.h"
#include "engine/app/MainThreadWork.h"
#include "engine/resources/AssetLibrary.h"

#include <future>

namespace engine {

namespace {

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

std::vector<std::string> BackgroundLoad::NamesIn(std::string_view design) {
    std::vector<std::string> names;
    try {
        CollectNames(base::Json::Parse(design, base::JsonSource::HandWritten), names);
    } catch (const base::JsonException&) {
        // Whoever makes the object says what is wrong with the text.
    }
    return names;
}

void BackgroundLoad::Add(const std::vector<std::string>& names) {
    const AssetLibrary& library = AssetLibrary::Current();
    for (const std::string& name : names)
        Add(library.HolderOf(name, library.Resources), name, AssetClass::Of<engine::Object>());
}

void BackgroundLoad::Add(AssetStore& store, std::string_view path, const AssetClass& type) {
    AssetStore::Entry* const entry = store.FindOrGenerate(path);
    if (!entry) return;
    const AssetStore::Form form = AssetStore::FormFor(*entry, type);
    if (entry->Made[size_t(form)].Known.IsAlive() || !m_known.emplace(entry, form).second) return;
    ++m_reading;
    base::ThreadPool::Post([self = base::Ref(this), kept = base::Ref(&store), entry, form, read = entry->Read] {
        std::vector<std::string> names;
        std::packaged_task<AssetStore::Content()> task([&] {
            AssetStore::Content content = AssetStore::ReadContent(read, form);
            if (form == AssetStore::Form::Design) names = NamesIn(base::AsText(content.Bytes));
            return content;
        });
        task();
        const auto content = std::make_shared<std::future<AssetStore::Content>>(task.get_future());
        MainThread::HandOver([=] {
            self->m_pieces.push_back({kept, entry, form, [content] { return content->get(); }});
            self->Add(names);
            self->EndReading();
        });
    });
}

/// The last one begins to make them: designs at the end, so that they find pictures and all else, and those that others
/// name before these.
void BackgroundLoad::EndReading() {
    if (--m_reading > 0) return;
    MainThread::HandOver([self = base::Ref(this)] {
        const auto designs = std::ranges::stable_partition(
            self->m_pieces, [](const Piece& piece) { return piece.Form != AssetStore::Form::Design; });
        std::ranges::reverse(designs);
        for (Piece& piece : self->m_pieces)
            MainThreadWork::AddPiece(
                [piece = std::move(piece)] { AssetStore::Obtain(*piece.Entry, piece.Form, piece.Content); });
        MainThreadWork::AddPiece([self] { self->m_done(); });
    });
}

}
