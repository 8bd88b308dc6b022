#include "engine/resources/BackgroundLoad.h"

#include "base/Json.h"
#include "base/ThreadPool.h"
#include "engine/app/MainThread.h"
#include "engine/app/MainThreadWork.h"
#include "engine/resources/AssetLibrary.h"

#include <future>
#include <ranges>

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

void BackgroundLoad::AddNamedIn(std::string_view design) {
    std::vector<std::string> names;
    try {
        CollectNames(base::Json::Parse(design, base::JsonSource::HandWritten), names);
    } catch (const base::JsonException&) {
        // Whoever makes the object says what is wrong with the text.
    }
    Add(names);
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
            CollectNames(content.Design, names);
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

void BackgroundLoad::EndReading() {
    if (--m_reading == 0) MainThread::HandOver([self = base::Ref(this)] { MainThreadWork::Add(self->MakeAll()); });
}

/// Designs at the end, so that they find pictures and all else, and those that others name before these.
Routine<> BackgroundLoad::MakeAll() {
    for (const bool areDesigns : {false, true}) {
        for (Piece& piece : m_pieces | std::views::reverse) {
            if ((piece.Form == AssetStore::Form::Design) != areDesigns) continue;
            const bool isKnown = piece.Entry->Made[size_t(piece.Form)].Known.IsAlive();
            if (areDesigns && piece.Entry->Read && !isKnown)
                piece.Content = co_await Build(piece.Content, piece.Entry->Path);
            AssetStore::Obtain(*piece.Entry, piece.Form, piece.Content);
            co_await NextFrame();
        }
    }
    m_done();
}

Routine<AssetStore::GetContent> BackgroundLoad::Build(AssetStore::GetContent design, std::string path) {
    try {
        const auto built = co_await AssetStore::BuildDesign(design().Design, path);
        co_return [built] { return AssetStore::Content{.Built = built}; };
    } catch (...) {
        co_return [error = std::current_exception()]() -> AssetStore::Content { std::rethrow_exception(error); };
    }
}

}
