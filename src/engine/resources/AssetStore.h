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

/// The assets of a folder or an archive. Each is made when somebody first asks for it, and kept until ReleaseUnused.
class AssetStore final : public base::Object {
public:
    /// Runs on any thread, also after the store has gone.
    using ReadFile = std::function<base::Bytes()>;

    /// Whether a template that has no file is made of its class, see GenerateTemplate.
    bool GeneratesTemplates = false;
    /// What the files take that it keeps in memory, in bytes.
    size_t FileSize = 0;
    /// From now on, what is made of its files takes at most so many bytes together. What doesn't fit can't be loaded.
    void LimitMemory(int64_t bytes) { m_room = std::make_shared<std::atomic<int64_t>>(bytes); }

    /// The path's extension tells what is in the file. Of two paths that differ in letter case or extension alone, the
    /// second is reported and left out.
    void Add(std::string_view path, ReadFile read);

    bool Has(std::string_view path) { return FindEntry(path); }
    /// Without generated templates.
    BXList<std::string> PathsIn(std::string_view folder) const;
    base::Ref<engine::Object> Find(std::string_view path, const AssetClass& type);
    base::Ref<AnyLoadRequest> FindAsync(std::string_view path, const AssetClass& type);

    void CollectLoaded(BXList<base::Ref<engine::Object>>& loaded) const;
    void Unload(const engine::Object& asset);
    void ReleaseUnused();

private:
    friend class BackgroundLoad;
    /// What can be made of one file.
    enum class Form { Text, Texture, Sprite, Font, Sound, Model, Mesh, Clip, Design };
    struct Made {
        base::Weak<engine::Object> Known;
        base::Ref<engine::Object> Kept; // none after ReleaseUnused, until somebody asks again
        bool IsBeingMade = false;
        bool IsCounted = false; // it has its part of the store's memory
    };
    struct Entry {
        std::string Path;
        ReadFile Read;            // none for a generated template
        std::array<Made, 9> Made; // by form
    };
    /// What is read on any thread. The asset itself is made on the main thread.
    struct Content;
    using GetContent = std::function<Content()>;

    Entry* FindEntry(std::string_view path);
    Entry* FindOrGenerate(std::string_view path);
    static Form FormFor(const Entry& entry, const AssetClass& type);
    static Content ReadContent(const ReadFile& read, Form form);
    /// Runs on any thread.
    GetContent ReaderOf(const Entry& entry, Form form) const;
    static base::Ref<engine::Object> Obtain(Entry& entry, Form form, const GetContent& content);
    static base::Ref<engine::Object> Make(Entry& entry, Form form, const GetContent& content);
    static Routine<base::Ref<engine::Object>> BuildDesign(Content design, std::string path);

    std::map<std::string, Entry, std::less<>> m_entries; // by path in small letters, without extension
    std::shared_ptr<std::atomic<int64_t>> m_room;        // none: as much as it takes
};

}
