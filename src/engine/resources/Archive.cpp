/*
 * Turns a ZIP file or a folder into an asset store and keeps that store registered in the asset
 * library for the lifetime of an Archive. The synchronous and asynchronous ways of opening share
 * TryMakeStore, which turns any exception into a logged error and null. When opening
 * asynchronously, the store is built on the thread pool, but the Archive is created on the main
 * thread, because its constructor changes the library.
 */
#include "engine/resources/Archive.h"

#include "base/File.h"
#include "base/Json.h"
#include "base/Limits.h"
#include "base/Zip.h"
#include "engine/resources/AssetLibrary.h"
#include "engine/routine/MainThread.h"
#include "engine/routine/MainThreadWork.h"
#include "logging/Debug.h"

namespace engine {

namespace {
using std::filesystem::path;
using Files = std::vector<base::PackedFile>;
constexpr std::string_view ManifestName = "manifest.json";

Files ReadZipOrFolder(const path& archive) {
    return is_directory(archive) ? base::ReadFolder(archive) : base::ReadZip(base::ReadFile(archive));
}

base::Ref<AssetStore> MakeStore(Files content) {
    // The readers share ownership of the files and refer to elements of this constant vector, so
    // the content lives as long as any reader does.
    const auto files = std::make_shared<const Files>(std::move(content));
    const auto store = base::Make<AssetStore>();
    store->LimitMemory(base::Limits::ArchiveMemory);
    // A size above 0 also tells AssetStore::ReaderOf that the files are in memory.
    for (const base::PackedFile& file : *files) store->FileSize += file.Content.size();
    const auto add = [&](std::string_view name, const base::PackedFile& file) {
        store->Add(name, [files, &file] { return file.Content; });
    };
    std::unordered_map<std::string_view, const base::PackedFile*> byName;
    for (const base::PackedFile& file : *files) {
        byName.emplace(file.Name, &file);
        // Real files are added before the manifest's names. If both use a name, AssetStore::Add
        // keeps the file.
        if (file.Name != ManifestName) add(file.Name, file);
    }
    const auto manifest = byName.find(ManifestName);
    if (manifest == byName.end()) return store;
    const base::Json names = base::Json::Parse(base::AsText(manifest->second->Content), base::JsonSource::HandWritten);
    for (const auto& [name, value] : names.Members()) {
        // The value is a full file name with its extension, compared exactly.
        const auto file = byName.find(value.Get<std::string>());
        // A single wrong reference makes the whole archive fail to open.
        if (file == byName.end()) throw base::IOException("'" + name + "' refers to a missing file.");
        // The extension is needed to recognise the kind of asset: "attack_2" for "attack.json" is
        // added as "attack_2.json".
        add(name + path(file->first).extension().string(), *file->second);
    }
    return store;
}

/// Returns null if the files can't be read.
template <class ReadFiles> base::Ref<AssetStore> TryMakeStore(const ReadFiles& readFiles) {
    try {
        return MakeStore(readFiles());
    } catch (...) {
        Debug::LogError("An archive can't be opened. " + base::ErrorMessage(std::current_exception()));
        return nullptr;
    }
}
}

Archive::Archive(base::Ref<AssetStore> assets) : m_assets(std::move(assets)) { AssetLibrary::Current().Open(m_assets); }

// Uses the static Close, since an archive can outlive the library.
Archive::~Archive() { AssetLibrary::Close(*m_assets); }

template <class ReadFiles> static base::Ref<Archive> OpenNow(const ReadFiles& readFiles) {
    const auto store = TryMakeStore(readFiles);
    return store ? base::Make<Archive>(store) : nullptr;
}

base::Ref<Archive> Archive::Open(const path& path) {
    return OpenNow([&] { return ReadZipOrFolder(path); });
}

base::Ref<Archive> Archive::Open(const base::Bytes& content) {
    return OpenNow([&] { return base::ReadZip(content); });
}

template <class ReadFiles> base::Ref<Archive::OpenRequest> Archive::OpenRequest::Start(ReadFiles readFiles) {
    const auto request = base::Make<OpenRequest>();
    // The lambdas hold the request, so it survives even if the caller drops it.
    MainThreadWork::Prepare([request, readFiles = std::move(readFiles)] { // on the thread pool
        MainThread::Post([request, store = TryMakeStore(readFiles)] {
            if (store) request->m_openedArchive = base::Make<Archive>(store);
            // Completes after a failure too; the archive is set first, so that it is there once
            // the request is done.
            request->Complete();
        });
    });
    return request;
}

base::Ref<Archive::OpenRequest> Archive::OpenAsync(path path) {
    return OpenRequest::Start([path = std::move(path)] { return ReadZipOrFolder(path); });
}

base::Ref<Archive::OpenRequest> Archive::OpenAsync(base::Bytes content) {
    // The work continues after this call returns, so it takes over the content instead of
    // referring to it.
    return OpenRequest::Start([content = std::move(content)] { return base::ReadZip(content); });
}

size_t Archive::MemorySize() const { return m_assets->FileSize; }

BXList<std::string> Archive::Names() const { return m_assets->PathsIn(""); }

// Searches just this archive, whereas references inside its files are resolved through the whole
// library.
base::Ref<Object> Archive::Find(std::string_view name, const AssetClass& type) const {
    return m_assets->Find(name, type);
}

base::Ref<AnyLoadRequest> Archive::FindAsync(std::string_view name, const AssetClass& type) const {
    return m_assets->FindAsync(name, type);
}

}
