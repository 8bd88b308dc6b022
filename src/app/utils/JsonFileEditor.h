#pragma once

#include "base/File.h"
#include "base/Json.h"

/// Opens a JSON file for changes and writes it back on destruction. Throws if the file doesn't exist.
class JsonFileEditor {
public:
    /// With `updateFileAttributes`, write-protected files are made writable.
    JsonFileEditor(std::filesystem::path path, bool updateFileAttributes)
        : Root(base::Json::Parse(base::ReadTextFile(path))), m_path(std::move(path)),
          m_updateFileAttributes(updateFileAttributes) {
        if (!Root.As<base::Json::Object>()) throw base::JsonException("'" + m_path.string() + "' isn't a JSON object.");
    }
    JsonFileEditor(const JsonFileEditor&) = delete;
    ~JsonFileEditor() { Dispose(); }

    void Dispose() {
        if (std::exchange(m_disposed, true)) return;
        if (m_updateFileAttributes) {
            using std::filesystem::perms;
            std::filesystem::permissions(m_path, perms::owner_write, std::filesystem::perm_options::add);
        }
        base::WriteFile(m_path, base::AsBytes(Root.ToString(base::JsonWriter::Layout::Indented)));
    }

    base::Json Root;

private:
    const std::filesystem::path m_path;
    const bool m_updateFileAttributes;
    bool m_disposed = false;
};
