#pragma once

#include "TempFolder.h"
#include "base/File.h"
#include "engine/device/Folders.h"
#include "engine/input/InputAxes.h"
#include "engine/scene/Project.h"

/// While this object exists, the program's content consists of the files that the test adds.
class TestContent {
public:
    TestContent() {
        engine::Project::Current(); // these two must still be loaded from the game's own content
        engine::InputAxes();
        std::swap(engine::Folders::Content, m_gameContent);
    }
    TestContent(const TestContent&) = delete;
    ~TestContent() { std::swap(engine::Folders::Content, m_gameContent); }

    void Add(const std::string& path, base::ByteView content) const {
        const std::filesystem::path file = m_folder / path;
        create_directories(file.parent_path());
        base::WriteFile(file, content);
    }
    void Add(const std::string& path, std::string_view text) const { Add(path, base::AsBytes(text)); }
    /// Copies a file from the game's own content.
    void Copy(const std::string& path) const { Add(path, base::ReadFile(m_gameContent / path)); }

private:
    const TempFolder m_folder;
    std::filesystem::path m_gameContent = m_folder.Path; // the constructor swaps it with Folders::Content
};
